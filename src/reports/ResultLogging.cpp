#include "reports/ResultLogging.h"

#include "common/Numbers.h"
#include "common/TextLists.h"
#include "platform/Resources.h"
#include "products/ProductSession.h"
#include "reports/Ids.h"
#include "reports/MeasurementLog.h"
#include "reports/ReportVerdicts.h"
#include "services/CommandIds.h"
#include "services/Notices.h"

static TLogElementValue ElementValue(const TReportDisplayRow& row, ELogConcFormat format) {
    switch (format) {
    case ELogConcFormat::Number:
        break;
    case ELogConcFormat::NumberOrLimit:
        return {row.atomicNumber, row.concentrationPlain};
    case ELogConcFormat::WithUncertainty:
        return {row.atomicNumber, row.concentrationWithSecond};
    case ELogConcFormat::NumberAndUncertainty:
        return {row.atomicNumber, row.concentrationText, row.secondText};
    case ELogConcFormat::IntensityAndNumber:
        return {row.atomicNumber, row.intensityText, row.concentrationText};
    }
    return {row.atomicNumber, row.concentrationText};
}

static TLogEntry MakeEntry(TExarResult& result, const CLogLines& lines, ELogConcFormat format,
                           const TReportSources& sources) {
    // No cell of the log shows the individual results of an average.
    TReportData data = CreateReportData(result, {}, sources.services);
    if (lines.HasCells(ELogColumn::Alloy) || lines.HasCells(ELogColumn::AlloyMatch))
        BuildAlloyResult(data, result, sources);
    BuildFinenessTexts(data, result.fineness, sources.services);
    BuildCompliance(data, result, sources);

    // A column of its own would make every log refuse its former file.
    std::string comment = data.comment;
    if (!data.warningText.empty())
        AppendToList(comment, " ", data.warningText);
    TLogEntry entry{.AcqId = data.acquisitionId,
                    .DateTime = data.dateText + " " + data.timeText,
                    .SampleName = data.sampleName,
                    .UserFieldValues = result.documentInfo.userFieldValues,
                    .UserFields = sources.services.products.Registry().ActiveSettings().GetUserFields(),
                    .Comment = comment,
                    .Slot = data.sampleNumberText,
                    .RealTime = FormatDoubleFixed(result.spectra.GetRealTimeSum(), 1),
                    .LiveTime = FormatDoubleFixed(result.spectra.GetLiveTimeSum(), 1),
                    .Product = data.productName,
                    .Unit = data.UnitTitle(),
                    .Alloy = data.alloyGradesText,
                    .AlloyMatch = data.alloyMatchText,
                    .PfxStandard = data.standardName,
                    .PfxJudgement = data.overallVerdictText,
                    .PrecFineness = data.finenessText,
                    .PrecPlating = data.platingText,
                    .ElementValues = {}};
    for (const TReportDisplayRow& row : data.displayRows)
        entry.ElementValues.push_back(ElementValue(row, format));
    return entry;
}

TStatus LogResultToMeasurementLog(std::vector<TExarResult*> results, const TReportRun& run,
                                  const TReportSources& sources) {
    std::erase_if(results, [](const TExarResult* result) { return result->documentInfo.logged; });
    if (results.empty())
        return {};
    const auto wait = sources.services.questions.ShowWait();
    const TMeasurementLogSettings settings = LoadMeasurementLogSettings(sources.services.settings);
    CMeasurementLog log(sources.services.settings, settings);

    // Before the log is locked: a database of alloys that cannot be loaded stops here with a message.
    std::vector<TLogEntry> entries;
    for (TExarResult* result : results)
        entries.push_back(MakeEntry(*result, log.Lines(), settings.ConcFormat, sources));
    const int32_t blockId = results.back() == run.average ? AcquisitionIdRange(run.IndividualResults()).first : 0;

    TStatus status = log.OpenMeasurementLog();
    if (status)
        status = log.WriteLogEntries(entries, blockId);
    if (!status)
        return TError{status.Error().code, LoadText(IDS_MEASUREMENT_LOG) + "\n" + status.Error().text};
    for (TExarResult* result : results)
        result->documentInfo.logged = true;
    return {};
}

bool LogAllResults(const TReportRun& run, const TReportSources& sources) {
    const TStatus logged = LogResultToMeasurementLog(run.All(), run, sources);
    if (!logged)
        sources.services.notices.ShowBalloon(ID_REPORT, {0, {logged.Error().text}});
    return logged.IsOk();
}
