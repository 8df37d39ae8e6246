#include "evaluation/LineShares.h"

#include "analysis/Ids.h"
#include "common/Numbers.h"
#include "evaluation/Ids.h"
#include "platform/Resources.h"
#include "products/ProductSession.h"
#include "services/Changes.h"
#include "xraydata/Ids.h"
#include "xraydata/Symbols.h"
#include "xraydata/TableRows.h"

static constexpr double STEP = 1e-6;
static constexpr double PERCENT_OF_NOTHING = 999.99;

double TLineShare::Percent() const {
    if (line.NewProbability != 0)
        return weight / line.NewProbability * 100;
    return weight != 0 ? PERCENT_OF_NOTHING : 100;
}

// The results point into the job.
static TStatus RunFpaOnDocument(const CAnalysisDocument& document, const TActiveTask& active, TAnalysisJob& job,
                                TFpaResults& results) {
    const ECondition condition = document.IsLight() ? ECondition::Light : ECondition::Main;
    if (TStatus added =
            AddPlainAnalysisSpectrum(job, FillSpectrumFromDocument(document), condition, active.settings, active.task);
        !added)
        return added;
    if (const TElementList& marked = document.GetMarkedElements(); !marked.empty())
        job.input.Elements.push_back({.AtomicNumber = marked.front(), .Concentration = 1});
    const EFpaError error =
        RunFpa(job.input, {EFpaRunMode::LineWeights, true}, FpaSettingsFromProcessing(active.settings), results);
    if (error != EFpaError::None)
        return MakeError(error);
    return {};
}

static const TFpaLineResult* FindLineIntensity(std::span<const TFpaLineResult> results, const TXrayRecord& record) {
    for (const TFpaLineResult& result : results)
        if (result.Line->Name() == record.Line && result.Line->Energy == record.Energy &&
            result.Line->Probability == record.NewProbability)
            return &result;
    return nullptr;
}

TResult<std::vector<TLineShare>> MeasureLineShares(const CAnalysisDocument& document, const TActiveTask& active,
                                                   const CDatabase& database) {
    TAnalysisJob job;
    TFpaResults results;
    if (const TStatus run = RunFpaOnDocument(document, active, job, results); !run)
        return MakeError(IDS_PROCESSING_FAILED, run.Error().text);
    const int32_t number = job.input.Elements.front().AtomicNumber;
    const auto lines = SelectRecords<TXrayRecord>(database, "ANumb = ?", {number}, "Energy");
    if (!lines)
        return MakeError(IDS_PROCESSING_FAILED, lines.Error().text);

    std::vector<TLineShare> shares;
    for (const TXrayRecord& line : *lines) {
        const TFpaLineResult* fit = FindLineIntensity(results.Lines, line);
        if (fit && std::isfinite(fit->Weight) && std::isfinite(fit->Ratio))
            shares.push_back({line, true, RoundToStep(fit->Weight, STEP), RoundToStep(fit->Ratio, STEP)});
        else
            shares.push_back({line});
    }
    if (std::ranges::none_of(shares, &TLineShare::isFitted))
        return MakeError(IDS_PROCESSING_FAILED, SafeFormat(LoadText(IDS_NO_LINE_FITTED), ElementSymbol(number)));
    return shares;
}

static TStatus MarkAsPureElement(CDatabase& database, int32_t number) {
    auto elements = SelectRecords<TChemicalProperties>(database, "AtNumb = ?", {number});
    if (!elements)
        return elements.Error();
    if (elements->empty())
        return TableError(TChemicalProperties::TABLE);
    elements->front().I_from_P = IFromPName(I_FROM_P_MODEL);
    return UpdateRecord(database, elements->front());
}

TStatus StoreLineShares(CDatabase& database, std::span<const TLineShare> shares) {
    return Transact(database, [&]() -> TStatus {
        for (auto [line, isFitted, weight, ratio] : shares) {
            if (!isFitted)
                continue;
            line.Intensity = static_cast<float>(weight * 100);
            line.NewProbability = weight;
            line.NewIntensityUsual = line.NewIntensityLight = ratio;
            if (TStatus written = UpdateRecord(database, line); !written)
                return written;
        }
        return shares.empty() ? TStatus() : MarkAsPureElement(database, shares.front().line.ANumb);
    });
}

static std::optional<std::vector<TLineShare>> FindShares(const TServices& services, const CAnalysisDocument& document) {
    const auto wait = services.questions.ShowWait();
    const std::optional<TActiveTask> active = PrepareActiveTask(services);
    const CDatabase* database = services.products.Database().Get();
    if (!active || !database)
        return std::nullopt;
    TResult<std::vector<TLineShare>> shares = MeasureLineShares(document, *active, *database);
    if (shares)
        return std::move(*shares);
    services.questions.Tell(shares.Error());
    return std::nullopt;
}

void ShowLineIntensityShares(const TServices& services, const CAnalysisDocument& document) {
    const std::optional<std::vector<TLineShare>> shares = FindShares(services, document);
    if (!shares)
        return;
    std::string table;
    for (const TLineShare& share : *shares)
        table += SafeFormat("* %s \t %s-%s\n", share.isFitted ? SafeFormat("%7.2f%%", share.Percent()) : "",
                            ElementSymbol(share.line.ANumb), share.line.Line);
    if (services.questions.Ask({IDS_ASK_STORE_LINE_SHARES, {table}, EIcon::Information}, EButtons::OkCancel) !=
        EAnswer::Ok)
        return;

    CDatabase* database = services.products.Database().GetToChange();
    if (!database)
        return;
    if (const TStatus stored = StoreLineShares(*database, *shares); !stored)
        return services.questions.Tell({IDS_XRAY_DB_NOT_CHANGED, {stored.Error().text}});
    services.products.OpenXrayDatabase(true);
    Q_EMIT services.changes.Products();
    Q_EMIT services.changes.Processing();
}
