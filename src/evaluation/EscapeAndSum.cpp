#include "evaluation/EscapeAndSum.h"

#include "common/Numbers.h"
#include "evaluation/Ids.h"
#include "platform/Resources.h"
#include "products/ProcessingEdit.h"
#include "products/ProductSession.h"
#include "quantification/EscapeSumFit.h"
#include "services/Changes.h"

static constexpr double STEP = 0.001;
static constexpr double TIME_STEP = 1e-9; // s

TResult<TEscapeSumParams> DetermineEscapeAndSumCoefficients(const CAnalysisDocument& document,
                                                            const TActiveTask& active) {
    TAnalysisJob job;
    const ECondition condition = document.IsLight() ? ECondition::Light : ECondition::Main;
    if (const TStatus added =
            AddPlainAnalysisSpectrum(job, FillSpectrumFromDocument(document), condition, active.settings, active.task);
        !added)
        return added.Error();
    TAnalysisSpectrum& steel = *job.spectra.front();
    const double stripFactor = active.settings.For(condition).backgroundDetection;

    if (CalibrateFromFeMoLines(steel.spectrum, stripFactor, steel.dataSet).status != ECalibrationStatus::Succeeded)
        return MakeError(IDS_STEEL_NOT_CALIBRATED);
    TEscapeSumFit fit = FitEscapeAndSumForIron(steel.spectrum, stripFactor, steel.dataSet);
    if (fit.status != ECalibrationStatus::Succeeded)
        return MakeError(IDS_STEEL_NOT_FITTED);
    if (!fit.hasSumPeaks)
        fit.params.sumOffset = active.settings.For(condition).escapeSum.sumOffset;
    return fit.params;
}

static std::optional<TEscapeSumParams> FindRoundedParams(const TServices& services, const CAnalysisDocument& document) {
    const auto wait = services.questions.ShowWait();
    const std::optional<TActiveTask> active = PrepareActiveTask(services);
    if (!active)
        return std::nullopt;
    const TResult<TEscapeSumParams> found = DetermineEscapeAndSumCoefficients(document, *active);
    if (!found) {
        services.questions.Tell({IDS_ESCAPE_AND_SUM_FAILED, {found.Error().text}});
        return std::nullopt;
    }
    return TEscapeSumParams{.escapeFactor = RoundToStep(found->escapeFactor, STEP),
                            .escapeOffset = RoundToStep(found->escapeOffset, STEP),
                            .sumTime = RoundToStep(found->sumTime, TIME_STEP),
                            .sumOffset = RoundToStep(found->sumOffset, STEP)};
}

void AdjustEscapeAndSumCoefficients(const TServices& services, const CAnalysisDocument& document) {
    const std::optional<TEscapeSumParams> params = FindRoundedParams(services, document);
    if (!params)
        return;
    const TEscapeSumParams shown = EscapeSumParamsToDisplayUnits(*params);
    const TMessageText question{IDS_ASK_STORE_ESCAPE_AND_SUM,
                                {shown.escapeFactor, shown.sumTime, shown.escapeOffset, shown.sumOffset},
                                EIcon::Information};
    CProduct* product = services.products.Registry().ActiveProduct();
    const auto store = [&](CProductSettings& settings) {
        for (const ECondition condition : {ECondition::Main, ECondition::Light})
            WriteSettings(settings, *params, condition);
    };
    if (!product || services.questions.Ask(question, EButtons::OkCancel) != EAnswer::Ok ||
        !ConfirmProcessingEdit(*product, store, services.questions))
        return;
    product->EditProcessing(store);
    Q_EMIT services.changes.Processing();
}
