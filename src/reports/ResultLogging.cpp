#include "reports/ResultLogging.h"

#include "common/Numbers.h"
#include "common/Paths.h"
#include "common/TextLists.h"
#include "document/TimeTexts.h"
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
                    .DateTime = FormatSpectrumTimeStamp(result.documentInfo.time),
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

static std::vector<TExarResult*> Unlogged(std::vector<TExarResult*> results) {
    std::erase_if(results, [](const TExarResult* result) { return result->documentInfo.logged; });
    return results;
}

namespace {

enum class ELostLetters { Refuse, Accept };

} // namespace

// False when nothing is written because the log's code page lacks letters.
static TResult<bool> WriteLines(const std::vector<TExarResult*>& results, const TReportRun& run,
                                const TReportSources& sources, ELostLetters lostLetters) {
    if (results.empty())
        return true;
    const auto wait = sources.services.questions.ShowWait();
    const TMeasurementLogSettings settings = LoadMeasurementLogSettings(sources.services.settings);
    CMeasurementLog log(sources.services.settings, settings);

    // Before the log is locked: a database of alloys that cannot be loaded stops here with a message.
    std::vector<TLogEntry> entries;
    for (TExarResult* result : results)
        entries.push_back(MakeEntry(*result, log.Lines(), settings.ConcFormat, sources));
    const int32_t blockId = results.back() == run.average ? AcquisitionIdRange(run.IndividualResults()).first : 0;

    TStatus status = log.OpenMeasurementLog();
    if (status && lostLetters == ELostLetters::Refuse && !log.HasLettersOf(entries))
        return false;
    if (status)
        status = log.WriteLogEntries(entries, blockId);
    if (!status)
        return TError{status.Error().code, LoadText(IDS_MEASUREMENT_LOG) + "\n" + status.Error().text};
    for (size_t i = 0; i < results.size(); i++) {
        results[i]->documentInfo.logged = true;
        results[i]->documentInfo.isLogIncomplete = !log.HasLettersOf({&entries[i], 1});
    }
    return true;
}

// Beside the former one, which stays.
static TStatus BeginNewLog(CSettings settings) {
    TMeasurementLogSettings log = LoadMeasurementLogSettings(settings);
    const auto file = [&](const std::string& name) {
        return log.Path.parent_path() / (name + log.Path.extension().string());
    };
    log.Path = file(FirstFreeName(log.Path.stem().string(), [&](const auto& name) { return !FileExists(file(name)); }));
    return SaveMeasurementLogSettings(settings, log);
}

TStatus LogResultToMeasurementLog(const std::vector<TExarResult*>& results, const TReportRun& run,
                                  const TReportSources& sources) {
    std::vector<TExarResult*> toLog = results;
    std::erase_if(toLog, [](const TExarResult* result) {
        return result->documentInfo.logged && !result->documentInfo.isLogIncomplete;
    });
    TResult<bool> written = WriteLines(toLog, run, sources, ELostLetters::Refuse);
    if (written && !*written) {
        const std::string log = LoadMeasurementLogSettings(sources.services.settings).Path.string();
        if (sources.services.questions.Confirm(Harmless({IDS_ASK_NEW_LOG, {log}, EIcon::Question}))) {
            if (const TStatus begun = BeginNewLog(sources.services.settings); !begun)
                return begun;
            written = WriteLines(toLog, run, sources, ELostLetters::Refuse);
        } else {
            written = WriteLines(Unlogged(toLog), run, sources, ELostLetters::Accept);
            for (TExarResult* result : toLog)
                result->documentInfo.isLogIncomplete = false; // the user wants it so
        }
    }
    return written ? TStatus() : written.Error();
}

bool LogAllResults(const TReportRun& run, const TReportSources& sources) {
    const TResult<bool> logged = WriteLines(Unlogged(run.All()), run, sources, ELostLetters::Accept);
    if (!logged)
        sources.services.notices.ShowBalloon(ID_REPORT, {0, {logged.Error().text}});
    return logged.IsOk();
}
