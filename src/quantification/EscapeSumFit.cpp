#include "quantification/EscapeSumFit.h"

#include "common/Numbers.h"
#include "quantification/Artefacts.h"
#include "quantification/FpaSolver.h"
#include "quantification/PeakShift.h"
#include "spectrum/SpectrumOperations.h"
#include "spectrum/Statistics.h"
#include "xraydata/Symbols.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

// The energies at which an element's strong lines cause escape and sum peaks, in keV.
struct TArtefactWindows {
    double escapeLow;
    double escapeHigh;
    double sumLow;
    double sumHigh;
};

static std::optional<TArtefactWindows> FindArtefactWindows(const TXRayDataSet& dataSet, int32_t element) {
    const int32_t series = dataSet.GetAnalyticalSeries(element);
    const TCharacterLine* main = dataSet.FindLine(element, MainLineOfSeries(series));
    if (series == SERIES_NONE || !main)
        return std::nullopt;

    double lowestAlpha = std::numeric_limits<double>::infinity();
    double highestAlpha = 0;
    double highestBeta = 0;
    for (const TCharacterLine& line : dataSet.GetElementLines(element)) {
        if (SeriesOfLine(line.Line) != series || line.Probability < 0.05 * main->Probability)
            continue;
        const ELineFamily family = LineFamilyOfLine(line.Line);
        if (family == FAMILY_ALPHA && line.Line != LINE_LL && line.Line != LINE_LN) {
            lowestAlpha = std::min(lowestAlpha, line.Energy);
            highestAlpha = std::max(highestAlpha, line.Energy);
        }
        if (family == FAMILY_BETA)
            highestBeta = std::max(highestBeta, line.Energy);
    }
    if (highestAlpha == 0 || highestBeta == 0)
        return std::nullopt;
    return TArtefactWindows{lowestAlpha - ESCAPE_ENERGY, highestAlpha - ESCAPE_ENERGY, 2 * lowestAlpha,
                            series == SERIES_K ? highestAlpha + highestBeta : 2 * highestBeta};
}

// How the modelled artefacts must change to match the measured ones.
struct TArtefactCorrection {
    double scale = 1;
    double energyOffset = 0; // keV
    bool hasPeaks = false;   // that stand out of the noise; else the offset is fitted to that
};

constexpr double LEAST_PEAK_TO_NOISE = 10;

// Scale and position are found in turn, twice: a peak in the wrong place looks too small.
static std::optional<TArtefactCorrection> FitArtefactComponent(const TFpaFitRecord& record, double low, double high,
                                                               const TRecalibrationLimits& limits) {
    const TSpectrum& net = record.Net;
    const TSpectrum& artefacts = record.Artefacts;
    const TSpectrumCalibration& calibration = net.calibration;
    const auto reach = [&](double energy) {
        return FwhmToSigma(WidthFromEnergy(energy, calibration.width)) * limits.windowWidth / 2;
    };
    const TChannelRange window =
        EnergyRangeToChannels(low - reach(low), high + reach(high), calibration.energy, net.ChannelCount());
    if (window.IsEmpty())
        return std::nullopt;

    const int margin = RoundToNearestInt(6 * limits.maxShift);
    const TChannelRange widened{std::max(window.from - margin, 0),
                                std::min(window.to + margin, artefacts.ChannelCount())};
    const TMeasuredLines measured = WithoutArtefacts(net);
    TSpectrum scaled;
    CopySpectrumHeader(scaled, artefacts);
    double scale = 1;
    double shift = 0;
    double peaks = 0;
    double total = 0;
    for (int channel = window.from; channel < window.to; ++channel) {
        peaks += artefacts.counts[channel];
        total += net.counts[channel] + record.Background.counts[channel];
    }
    for (int pass = 0; pass < 2; ++pass) {
        double product = 0;
        double square = 0;
        for (int channel = window.from; channel < window.to; ++channel) {
            const double modelled = InterpolateCounts(artefacts, channel - shift);
            product += modelled * net.counts[channel];
            square += modelled * modelled;
        }
        scale = SafeDivide(product, square);
        for (int channel = widened.from; channel < widened.to; ++channel)
            scaled.counts[channel] = RoundCount(artefacts.counts[channel] * scale);
        shift = FitPeakShift(limits, measured, scaled, low).shift;
    }
    const double shifted = CalibChannelFromEnergy(low, calibration.energy) + shift;
    return TArtefactCorrection{scale, EnergyFromChannel(shifted, calibration.energy) - low,
                               peaks * scale > LEAST_PEAK_TO_NOISE * std::sqrt(total)};
}

TEscapeSumFit FitEscapeAndSumCoefficients(const TSpectrum& spectrum, double stripFactor, const TXRayDataSet& dataSet,
                                          std::span<const TElementValue> composition, int32_t referenceElement) {
    const std::optional<TArtefactWindows> windows = FindArtefactWindows(dataSet, referenceElement);
    if (!windows)
        return {ECalibrationStatus::ElementsNotFound};

    TSpectrum measured = spectrum;
    TFpaInput job;
    job.Spectra.push_back({.Spectrum = &measured, .DataSet = &dataSet, .StripFactor = stripFactor});
    for (const TElementValue& part : composition)
        job.Elements.push_back({part.number, 0, part.value});
    TFpaSettings settings;
    ClearArtefactThresholds(settings);

    // The second pass models the artefacts with what the first one found.
    TEscapeSumParams& params = job.Spectra[0].EscapeSum;
    bool hasSumPeaks = false;
    for (int pass = 0; pass < 2; ++pass) {
        TFpaResults results;
        if (RunFpa(job, {EFpaRunMode::Concentrations, true}, settings, results) != EFpaError::None)
            return {ECalibrationStatus::QuantificationFailed};
        const TFpaFitRecord& record = results.FitRecords[0];
        const auto escape = FitArtefactComponent(record, windows->escapeLow, windows->escapeHigh, {});
        const auto sum = FitArtefactComponent(record, windows->sumLow, windows->sumHigh, {});
        if (!escape || !sum)
            return {ECalibrationStatus::PeaksNotLocated};
        params.escapeFactor *= escape->scale;
        params.escapeOffset += escape->energyOffset;
        params.sumTime *= sum->scale;
        hasSumPeaks = sum->hasPeaks;
        params.sumOffset = hasSumPeaks ? params.sumOffset + sum->energyOffset : 0;
    }
    return {CheckEscapeSumParams(params), params, hasSumPeaks};
}

TEscapeSumFit FitEscapeAndSumForIron(const TSpectrum& spectrum, double stripFactor, const TXRayDataSet& dataSet) {
    constexpr TElementValue STEEL[] = {{24, 0.17}, {25, 0.016}, {26, 0.686}, {28, 0.102}, {29, 0.003}, {42, 0.022}};
    return FitEscapeAndSumCoefficients(spectrum, stripFactor, dataSet, STEEL, 26);
}

static bool IsWithin(double value, double lowest, double highest) {
    return value >= lowest && value <= highest;
}

ECalibrationStatus CheckEscapeSumParams(const TEscapeSumParams& params) {
    if (!IsWithin(params.escapeFactor, 0.1, 10))
        return ECalibrationStatus::EscapeFactorOutOfRange;
    if (!IsWithin(params.escapeOffset, -0.1, 0.1))
        return ECalibrationStatus::EscapeOffsetTooHigh;
    if (!IsWithin(params.sumTime, 0, 0.001))
        return ECalibrationStatus::SumTimeOutOfRange;
    if (!IsWithin(params.sumOffset, -0.1, 0.1))
        return ECalibrationStatus::SumOffsetTooHigh;
    return ECalibrationStatus::Succeeded;
}
