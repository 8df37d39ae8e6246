#include "analysis/AnalysisJob.h"

#include "analysis/Ids.h"
#include "common/FindBy.h"
#include "platform/Resources.h"
#include "profile/ProfileAccess.h"
#include "profile/ProfileLimits.h"
#include "xraydata/Symbols.h"

// In the order of the results.
static constexpr int32_t USUAL_ELEMENTS[] = {19, 20, 22, 23, 24, 25, 26, 27, 28, 29, 30, 31, 32, 33, 34, 35, 37,
                                             38, 39, 40, 41, 42, 44, 45, 46, 47, 48, 49, 50, 51, 52, 53, 55, 56,
                                             57, 72, 73, 74, 75, 76, 77, 78, 79, 80, 82, 83, 60, 62, 64, 90, 92};

TElementList DefaultProcessingElements(ETaskType task) {
    TElementList elements = task == TASK_MAIN ? TElementList{LIGHT_BALANCE} : TElementList{12, 13, 14, 15, 16, 17};
    elements.insert(elements.end(), std::begin(USUAL_ELEMENTS), std::end(USUAL_ELEMENTS));
    return elements;
}

TElementList ProcessingElementList(const TProcessingSettings& settings, ETaskType task) {
    return settings.automaticElements.empty() ? DefaultProcessingElements(task) : settings.automaticElements;
}

TElementList ElementsFromIndices(std::span<const TElementIndex> indices) {
    TElementList elements;
    for (const TElementIndex index : indices)
        elements.push_back(index.AtomicNumber());
    return elements;
}

TSpectrum FillSpectrumFromDocument(const CAnalysisDocument& document) {
    TSpectrum spectrum = document.GetSpectrum();
    spectrum.task = document.IsLight() ? SPECTRUM_TASK_LIGHT : SPECTRUM_TASK_MAIN;
    return spectrum;
}

// Only spectra measured without a filter have a direct escape zone. When the profile does not describe the filter
// position, a low voltage is taken as the sign of such a spectrum.
static bool HasDirectEscapeZone(const TSpectrum& spectrum, const THardwareProfile& profile) {
    const TProfileFilter* filter = GetProfileFilter(profile, spectrum.filter);
    return filter ? IsProfileFilterEmpty(*filter) : spectrum.voltage < 20;
}

static TFpaPathAbsorber GetPathAbsorber(const TSpectrum& spectrum, const TBaroCorrection& correction,
                                        const THardwareProfile& profile) {
    const TProfileTask* task = GetProfileTask(profile, spectrum.task);
    if (!correction.Apply || !task)
        return {};
    TAtmosphere atmosphere = spectrum.atmosphere;
    if (correction.Pressure) {
        atmosphere.pressure = *correction.Pressure;
        atmosphere.flags |= ATMOSPHERE_PRESSURE;
    }
    if (!ApplyAtmosphereDefaults(atmosphere))
        return {};
    const TGas gas = GetAtmosphereComposition(task->atmo, atmosphere);
    return {gas.composition, gas.density, GetAtmosphereDensity(task->atmo), profile.geo.t2s, profile.geo.s2d};
}

static void SetUpFpaSpectrum(TFpaSpectrum& target, ECondition condition, const TProcessingSettings& settings,
                             const TAnalysisTask& task) {
    const TProcessingConditionSettings& block = settings.For(condition);
    const TSpectrum& spectrum = *target.Spectrum;
    target.CalibrationElements = block.calibrationElements;
    if (const TDirectEscapeZone& zone = settings.directEscapeZone;
        zone.on && HasDirectEscapeZone(spectrum, *task.profile))
        target.MeasuredRegion = {zone.start, zone.end, target.StripFactor};
    target.CustomBackground = {task.For(condition).customBackground.get(), task.For(condition).backgroundNorm};
    if (const TAltBackground& background = block.altBackground; background.Use)
        target.BackgroundRegions.push_back({background.Start, background.End, background.Param});
    target.PathAbsorber = GetPathAbsorber(spectrum, settings.baroCorrection, *task.profile);
}

TStatus AddPlainAnalysisSpectrum(TAnalysisJob& job, const TSpectrum& spectrum, ECondition condition,
                                 const TProcessingSettings& settings, const TAnalysisTask& task) {
    const TAnalysisConditionTask& block = task.For(condition);
    if (!block.dataSet)
        return MakeError(condition == ECondition::Main ? IDS_NO_XRAY_DATA_FOR_MAIN : IDS_NO_XRAY_DATA_FOR_LIGHT);
    TAnalysisSpectrum& part =
        *job.spectra.emplace_back(std::make_unique<TAnalysisSpectrum>(spectrum, *block.dataSet, condition));
    ApplyElementParameters(block.elementParameters, part.dataSet);
    part.dataSet.Voltage = spectrum.voltage;

    TFpaSpectrum& target = job.input.Spectra.emplace_back();
    target.Spectrum = &part.spectrum;
    target.DataSet = &part.dataSet;
    target.EscapeSum = block.escapeSum;
    target.StripFactor = settings.For(condition).backgroundDetection;
    return {};
}

TStatus AddAnalysisSpectrum(TAnalysisJob& job, const TSpectrum& spectrum, ECondition condition,
                            const TProcessingSettings& settings, const TAnalysisTask& task) {
    TStatus added = AddPlainAnalysisSpectrum(job, spectrum, condition, settings, task);
    if (added)
        SetUpFpaSpectrum(job.input.Spectra.back(), condition, settings, task);
    return added;
}

// In a pair the light spectrum measures the elements with low lines.
static int32_t AnalyteSpectrumIndex(const TAnalysisJob& job, const TProcessingSettings& settings, int32_t element) {
    if (job.spectra.size() < 2)
        return 0;
    const TXRayDataSet& dataSet = job.spectra.front()->dataSet;
    const TCharacterLine* line = dataSet.FindLine(element, MainLineOfSeries(dataSet.GetAnalyticalSeries(element)));
    return line && line->Energy < settings.separationEnergy ? 1 : 0;
}

static void SetBalance(TAnalysisJob& job, const TProcessingSettings& settings, const TAnalysisTask& task) {
    if (job.spectra.empty())
        return;
    const TAnalysisSpectrum& spectrum = *job.spectra.front();
    const TXRayElement* balance = spectrum.dataSet.FindElement(LIGHT_BALANCE);
    const TXRayElement* stranger = FindElementEntry(task.strangers, LIGHT_BALANCE);
    if (!balance || !stranger || stranger->ConcCoef == 0)
        return;
    job.input.Balance = {.SpectrumIndex = 0,
                         .EffectiveAtomicNumber = stranger->ConcCoef,
                         .Coefficient = balance->ConcCoef,
                         .Threshold = settings.leMinFraction >= 0
                                          ? settings.leMinFraction
                                          : DefaultBalanceThreshold(*task.profile, spectrum.spectrum.filter)};
}

// Elements that show in both spectra of a pair bring them to one scale.
static void LinkDualSpectra(TAnalysisJob& job, const TElementParameters& strangers) {
    if (job.spectra.size() != 2)
        return;
    for (const TXRayElement& stranger : strangers) {
        const TFpaElement* element = FindBy(job.input.Elements, &TFpaElement::AtomicNumber, stranger.Atomic);
        if (!element || stranger.ConcCoef == 0)
            continue;
        job.input.Spectra[1].LinkElements.push_back(stranger.Atomic);
        if (TXRayElement* inOther = job.spectra[1 - element->SpectrumIndex]->dataSet.FindElement(stranger.Atomic))
            inOther->ConcCoef = stranger.ConcCoef;
    }
}

void AddAnalysisElements(TAnalysisJob& job, const TElementList& elements, const TProcessingSettings& settings,
                         const TAnalysisTask& task) {
    for (const int32_t element : elements)
        if (element == LIGHT_BALANCE)
            SetBalance(job, settings, task);
        else
            job.input.Elements.push_back({element, AnalyteSpectrumIndex(job, settings, element)});
    if (settings.associations.Involve)
        job.input.Associations = task.associations;
    job.input.SpuriousIntensities = task.spuriousIntensities;
    LinkDualSpectra(job, task.strangers);
}

TFpaSettings FpaSettingsFromProcessing(const TProcessingSettings& settings) {
    const TPeakSearchParams& search = settings.peakSearch;
    TFpaSettings result = DefaultFpaSettings(search.preciseComputing ? EFpaPrecision::Thorough : EFpaPrecision::Fast);
    result.MinimumAmplitude = search.minPeakIntensity;
    result.AmplitudeNoiseFraction = search.peakVsBackground / 3;
    result.MisfitExcessLimit = search.maxPeakUnfit;
    result.MisfitDeficitLimit = search.maxPeakUnfit;
    result.WeakGroupFraction = search.peakBetaRemove;
    result.LinkSignificance = search.minLinkIntensity;
    if (search.fullArtefacts)
        ClearArtefactThresholds(result);
    return result;
}

TRecalibrationOptions RecalibrationFromProcessing(const TProcessingSettings& settings) {
    return {.Enabled = settings.adjustCalibration, .Limits = RecalibrationLimitsWithWidths()};
}
