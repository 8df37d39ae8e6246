#include "regression/SummaryTexts.h"

#include "common/TextLists.h"
#include "platform/Resources.h"
#include "products/ReferenceDatabase.h"
#include "products/RegressionData.h"
#include "regression/Ids.h"
#include "regression/MethodTexts.h"
#include "results/Ids.h"
#include "results/UnitTable.h"

#include <algorithm>

static constexpr size_t MOST_LISTED_ANALYTES = 10;

static std::string DescribeNormalization(std::optional<EMethodNorm> norm) {
    if (!norm)
        return LoadText(IDS_NORM_MIXED);
    switch (*norm) {
    case NORM_LIVE_TIME:
        return LoadText(IDS_NORM_LIVE_TIME);
    case NORM_BACKGROUND:
        return LoadText(IDS_NORM_BACKGROUND);
    case NORM_NET:
        return LoadText(IDS_NORM_NET);
    case NORM_GROSS:
        return LoadText(IDS_NORM_GROSS);
    }
    return {};
}

static std::string DescribeIntensity(std::optional<EEceIntensityKind> kind) {
    if (!kind)
        return LoadText(IDS_INTENSITY_MIXED);
    switch (*kind) {
    case EEceIntensityKind::Model:
        return LoadText(IDS_INTENSITY_MODEL);
    case EEceIntensityKind::Window:
        return LoadText(IDS_INTENSITY_WINDOW);
    case EEceIntensityKind::NetWindow:
        return LoadText(IDS_INTENSITY_NET_WINDOW);
    case EEceIntensityKind::None:
        break;
    }
    return {};
}

static TFitTexts MakeFitTexts(const CProduct& product, const TFitStatistics& statistics, CReferenceDatabase& database) {
    const auto format = [&](double error) { return FormatFitError(error, product.GetMeasurementUnit()); };
    const auto symbolOf = [&](TElementIndex element) { return database.GetElementLabel(element.AtomicNumber(), true); };

    TFitTexts texts{format(statistics.MeanFitError)};
    std::vector<TElementIndex> analytes = product.GetCertifiedElements();
    for (const TElementIndex element : product.GetElements())
        if (std::ranges::find(analytes, element) == analytes.end())
            AppendToList(texts.uncertified, ", ", symbolOf(element));

    const TElementValues means = AverageCertifiedConcentrations(product);
    std::ranges::stable_sort(analytes, std::greater(), [&](TElementIndex element) { return means[element]; });
    analytes.resize(std::min(analytes.size(), MOST_LISTED_ANALYTES));
    for (const TElementIndex element : analytes)
        texts.errors.push_back({symbolOf(element), format(statistics.TotalError[element])});
    return texts;
}

TSummaryTexts MakeSummaryTexts(const CProduct& product, const CProductMethod& method, CReferenceDatabase& database) {
    const TMethodSummary summary = SummarizeMethod(product, method);
    TSummaryTexts texts{
        .terms = summary.fewestTerms == summary.mostTerms
                     ? std::to_string(summary.mostTerms)
                     : SafeFormat(LoadText(IDS_TERM_COUNT_RANGE), summary.fewestTerms, summary.mostTerms),
        .intensity =
            method.BaseModelOnFpaResults ? LoadText(IDS_INTENSITY_FPA_RESULTS) : DescribeIntensity(summary.inputKind),
        .normalization = DescribeNormalization(summary.normKind),
    };
    if (method.Fit && !method.UsesEceRegression())
        texts.fit = MakeFitTexts(product, method.FitStatistics, database);
    return texts;
}

std::string UnitHeading(const CProduct& product) {
    const TUnit* unit = GetUnitTable().FindUnit(product.GetMeasurementUnit());
    return unit ? unit->valueCaption : LoadText(IDS_CAPTION_CONCENTRATION);
}
