#include "quantification/FpaSolver.h"
#include "quantification/PeakShift.h"
#include "spectrum/SpectrumOperations.h"

#include <algorithm>

static bool MayRecalibrate(const TFpaSpectrum& spectrum, const TFpaElementResult& element) {
    const std::vector<int32_t>& allowed = spectrum.CalibrationElements;
    if (!element.Line ||
        (!allowed.empty() && std::count(allowed.begin(), allowed.end(), element.Element.AtomicNumber) == 0))
        return false;
    const double energy = element.Line->Energy;
    const TFpaRegion& region = spectrum.MeasuredRegion;
    return energy <= spectrum.Spectrum->voltage && !(region.High != 0 && region.Low <= energy && energy <= region.High);
}

// Compares the fitted lines of one spectrum with the measured ones.
static ERecalibrationClass RecalibrateFromFit(const TFpaSpectrum& spectrum,
                                              const std::vector<TFpaElementResult>& elements,
                                              const TFpaFitRecord& record, const TRecalibrationOptions& options,
                                              TRecalibrationCorrection& correction) {
    std::vector<TLineIntensity> lines;
    for (const TFpaElementResult& element : elements) {
        if (!MayRecalibrate(spectrum, element))
            continue;
        const double energy = element.Line->Energy;
        const double halfWidth = 3 * FwhmToSigma(WidthFromEnergy(energy, record.Lines.calibration.width));
        const auto counts =
            static_cast<double>(SumCountsInEnergyRange(record.Lines, energy - halfWidth, energy + halfWidth));
        if (counts >= options.Threshold * record.Sums.Net)
            lines.push_back({energy, counts});
    }
    if (lines.empty())
        return ERecalibrationClass::NoPeaks;
    return FitRecalibrationGroup(SubtractArtefacts(record.Net, record.Artefacts), record.Lines, lines, options.Limits,
                                 correction);
}

EFpaError RunFpaWithRecalibration(const TFpaInput& job, const TFpaRunOptions& options, const TFpaSettings& settings,
                                  TFpaResults& results, TRecalibrationOptions* recalibration) {
    const EFpaError error = RunFpa(job, options, settings, results);
    if (error != EFpaError::None || !recalibration || !recalibration->Enabled)
        return error;

    recalibration->Status = ERecalibrationClass::Unknown;
    bool anyCorrected = false;
    for (size_t i = 0; i < results.FitRecords.size(); ++i) {
        TRecalibrationCorrection correction;
        const ERecalibrationClass found =
            RecalibrateFromFit(job.Spectra[i], results.Elements, results.FitRecords[i], *recalibration, correction);
        if (found == ERecalibrationClass::Insignificant)
            continue;
        recalibration->Status = CombineRecalibrationClass(recalibration->Status, found);
        if (found == ERecalibrationClass::Normal || found == ERecalibrationClass::Large) {
            ApplyCalibrationCorrection(job.Spectra[i].Spectrum->calibration, correction);
            anyCorrected = true;
        }
    }
    if (!anyCorrected)
        return EFpaError::None;
    return RunFpa(job, options, settings, results);
}
