#include "reports/LogColumns.h"

#include "common/FindBy.h"
#include "common/Numbers.h"
#include "common/TextLists.h"
#include "document/TimeTexts.h"
#include "reports/Ids.h"

// A column of its own for the doubts would make every log refuse its former file.
static std::string CommentWithDoubts(const TLogEntry& entry) {
    const TReportData& data = entry.data;
    TDoubts doubts = data.table.doubts;
    // Who marks elements knows it, and would find it in every line. Whoever reads a conclusion may not.
    if (data.finenessText.empty() && data.alloyGradesText.empty() && data.complianceRows.empty())
        std::erase_if(doubts, [](const TDoubt& doubt) { return doubt.kind == EDoubt::OnlyMarked; });
    const std::string text = DoubtText(doubts);
    if (text.empty())
        return data.comment;
    std::string comment(TrimText(data.comment));
    const bool isSentence = comment.find_last_of(".!?") == comment.size() - 1;
    AppendToList(comment, isSentence ? " " : ". ", text);
    return comment;
}

CLogColumnSet MeasurementLogColumns() {
    using enum ELogCell;
    using E = const TLogEntry&;
    constexpr bool hidden = true;
    return {
        {IDS_LOG_ACQUISITION, "AcqId", Number, [](E entry) { return std::to_string(entry.data.acquisitionId); }},
        {IDS_LOG_DATE_TIME, "DateTime", Number,
         [](E entry) { return FormatSpectrumTimeStamp(entry.result.documentInfo.time); }},
        {IDS_LOG_SAMPLE_NAME, "SampleName", Text, [](E entry) { return entry.data.sampleName; }},
        {IDS_LOG_USER_FIELDS, "UserFields"},
        {IDS_LOG_COMMENT, "Comment", Text, CommentWithDoubts},
        {IDS_LOG_SLOT, "Slot", Text, [](E entry) { return entry.data.sampleNumberText; }},
        {IDS_LOG_REAL_TIME, "RealTime", Number,
         [](E entry) { return FormatDoubleFixed(entry.result.spectra.GetRealTimeSum(), 1); }, hidden},
        {IDS_LOG_LIVE_TIME, "LiveTime", Number,
         [](E entry) { return FormatDoubleFixed(entry.result.spectra.GetLiveTimeSum(), 1); }},
        {IDS_LOG_PRODUCT, "Product", Text, [](E entry) { return entry.data.productName; }},
        {IDS_LOG_ALLOY, "Alloy", Text, [](E entry) { return entry.data.alloyGradesText; }, hidden},
        {IDS_LOG_ALLOY_MATCH, "AlloyMatch", Text, [](E entry) { return entry.data.alloyMatchText; }, hidden},
        {IDS_LOG_STANDARD, "PfxStandard", Text, [](E entry) { return entry.data.standardName; }, hidden},
        {IDS_LOG_VERDICT, "PfxJudgement", Text, [](E entry) { return entry.data.overallVerdictText; }, hidden},
        {IDS_LOG_FINENESS, "PrecFineness", Text, [](E entry) { return entry.data.finenessText; }, hidden},
        {IDS_LOG_PLATING, "PrecPlating", Text, [](E entry) { return entry.data.platingText; }, hidden},
        {IDS_LOG_UNIT, "Unit", Text, [](E entry) { return entry.data.UnitTitle(); }},
        {IDS_LOG_ELEMENTS, "Elements"},
    };
}

std::span<const TLogConcFormat> MeasurementLogConcFormats() {
    using enum ELogConcFormat;
    using TRow = TReportDisplayRow;
    static const TLogConcFormat formats[] = {
        {Number, IDS_LOG_NUMBER, IDS_LOG_NUMBER_NOTE, {{IDS_LOG_CONCENTRATION_OF, &TRow::concentrationText}}},
        {NumberOrLimit,
         IDS_LOG_NUMBER_OR_LIMIT,
         IDS_LOG_NUMBER_OR_LIMIT_NOTE,
         {{IDS_LOG_CONCENTRATION_OF, &TRow::concentrationPlain}}},
        {WithUncertainty,
         IDS_LOG_WITH_UNCERTAINTY,
         IDS_LOG_WITH_UNCERTAINTY_NOTE,
         {{IDS_LOG_CONCENTRATION_OF, &TRow::concentrationWithSecond}}},
        {NumberAndUncertainty,
         IDS_LOG_NUMBER_AND_UNCERTAINTY,
         IDS_LOG_NUMBER_AND_UNCERTAINTY_NOTE,
         {{IDS_LOG_CONCENTRATION_OF, &TRow::concentrationText}, {IDS_LOG_UNCERTAINTY_OF, &TRow::secondText}}},
        {IntensityAndNumber,
         IDS_LOG_INTENSITY_AND_NUMBER,
         IDS_LOG_INTENSITY_AND_NUMBER_NOTE,
         {{IDS_LOG_INTENSITY_OF, &TRow::intensityText}, {IDS_LOG_CONCENTRATION_OF, &TRow::concentrationText}}},
    };
    return formats;
}

const TLogConcFormat* FindLogConcFormat(ELogConcFormat key) {
    const std::span<const TLogConcFormat> formats = MeasurementLogConcFormats();
    return FindBy(formats, &TLogConcFormat::key, key);
}
