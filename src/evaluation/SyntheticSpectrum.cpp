#include "evaluation/SyntheticSpectrum.h"

#include "common/Ids.h"
#include "common/Paths.h"
#include "document/WyvDoc.h"
#include "evaluation/Ids.h"
#include "periodic/SelectionFile.h"
#include "platform/Resources.h"
#include "products/ProductSession.h"
#include "products/TaskPlan.h"

static constexpr double MEASURING_TIME = 60; // s

std::string SyntheticSpectrumTitle(const CProductSettings& product) {
    const ECondition condition = GetFirstCondition(product);
    return SafeFormat(LoadText(IDS_SYNTHETIC_SPECTRUM_TITLE),
                      LoadText(condition == ECondition::Light ? IDS_CONDITION_LIGHT : IDS_CONDITION_MAIN),
                      product.GetReal(ESetting::Voltage, condition));
}

TResult<TSpectrum> ModelSpectraFromComposition(const TSyntheticSample& sample, const TSpectrum& pattern,
                                               const CProductSettings& product, const TActiveTask& active) {
    const ECondition condition = GetFirstCondition(product);
    TSpectrum spectrum{.task = condition == ECondition::Light ? SPECTRUM_TASK_LIGHT : SPECTRUM_TASK_MAIN,
                       .filter = static_cast<uint8_t>(GetTaskFilters(product).front() + 1),
                       .current = product.GetReal(ESetting::Current, condition),
                       .voltage = product.GetReal(ESetting::Voltage, condition),
                       .realTime = MEASURING_TIME,
                       .liveTime = MEASURING_TIME,
                       .calibration = pattern.calibration,
                       .channelCount = pattern.channelCount};
    TAnalysisJob job;
    if (const TStatus added = AddAnalysisSpectrum(job, spectrum, condition, active.settings, active.task); !added)
        return added.Error();
    for (const TElementValuePair& part : sample.composition)
        job.input.Elements.push_back({.AtomicNumber = part.number, .Concentration = part.value});
    job.input.SpuriousIntensities = active.task.spuriousIntensities;

    TFpaResults results;
    const TFpaRunOptions options{.Mode = EFpaRunMode::ModelSpectra, .KeepFitRecords = true, .Factor = sample.factor};
    if (const EFpaError error = RunFpa(job.input, options, FpaSettingsFromProcessing(active.settings), results);
        error != EFpaError::None)
        return MakeError(error);
    spectrum.counts = results.FitRecords.front().Fit.counts;
    return spectrum;
}

bool GenerateSyntheticSpectrum(CWyvDoc& document, const TSyntheticSample& sample) {
    const TServices& services = document.Services();
    if (!document.OfferToSave())
        return false;
    // A series of measurements may have taken the document while the user was being asked.
    if (document.IsAcquiring()) {
        services.questions.Tell({IDS_SYNTHETIC_SPECTRUM_FAILED, {LoadText(IDS_SPECTRUM_BEING_MEASURED)}});
        return false;
    }
    const auto wait = services.questions.ShowWait();
    const std::optional<TActiveTask> active = PrepareActiveTask(services);
    if (!active)
        return false;
    const CProductSettings& product = services.products.Registry().ActiveSettings();
    const TResult<TSpectrum> spectrum = ModelSpectraFromComposition(sample, document.GetSpectrum(), product, *active);
    if (!spectrum) {
        services.questions.Tell({IDS_SYNTHETIC_SPECTRUM_FAILED, {spectrum.Error().text}});
        return false;
    }
    document.HoldComputed(*spectrum, ReplaceInvalidFileNameChars(SyntheticSpectrumTitle(product)),
                          TableElementsOf(ElementsOfList(sample.composition)));
    return true;
}
