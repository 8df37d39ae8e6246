#include "series/HallmarkingJob.h"

#include "common/FindBy.h"
#include "common/TextLists.h"
#include "common/UserSettings.h"
#include "platform/Resources.h"
#include "reports/ReportData.h"
#include "results/UnitTable.h"
#include "series/Ids.h"
#include "xraydata/ElementSelection.h"

#include <algorithm>

TBisJobRun::TResultKey TBisJobRun::KeyOf(const TExarResult& result) {
    return {result.documentInfo.documentNumber, result.documentInfo.acquisitionId, result.documentInfo.time};
}

const TBisJobSample* TBisJobRun::SampleIfDue(const TExarResult& result) const {
    if (result.documentInfo.seriesNumber == SERIES_AVERAGE || !result.concentrations.IsValid() ||
        m_posted.contains(KeyOf(result)))
        return nullptr;
    const auto sample = std::ranges::find(job.samples, result.documentInfo.sampleName, &TBisJobSample::tagId);
    return sample != job.samples.end() ? &*sample : nullptr;
}

TResult<TBisPostBatch> TBisJobRun::BuildPostBatch(std::span<const TExarResult> results) const {
    constexpr int READING_NUMBERS[] = {1, 99};
    TBisPostBatch batch;
    for (const TExarResult& result : results) {
        const TBisJobSample* sample = SampleIfDue(result);
        if (!sample)
            continue;
        const std::optional<double> factor = GetUnitTable().GetConversionFactor(result.concentrations.unit, "1");
        if (!factor)
            return MakeError(IDS_JOB_UNIT_NOT_CONVERTIBLE);
        TBisReading reading{.tagId = sample->tagId,
                            .declaredPurity = result.fineness.IsValid() ? result.fineness.standard : 0};
        for (const int32_t element : sample->elements)
            reading.values.push_back({element, result.concentrations.GetConcentration(element) * *factor});
        for (const int number : READING_NUMBERS) {
            reading.number = number;
            batch.readings.push_back(reading);
        }
        ++batch.resultCount;
    }
    if (batch.resultCount == 0)
        return MakeError(IDS_JOB_NO_MATCHING_RESULT);
    return batch;
}

std::string TBisJobRun::DescribeDoubts(std::span<const TExarResult> results) const {
    std::string doubts;
    TElementList missing;
    for (const TExarResult& result : results) {
        const TBisJobSample* sample = SampleIfDue(result);
        if (!sample)
            continue;
        if (const std::string doubt = DoubtText(result.doubts); !doubt.empty())
            AppendToList(doubts, "\n", sample->tagId + ": " + doubt);
        const double standard = result.fineness.IsValid() ? result.fineness.standard : 0;
        if (ParseDouble(TrimText(sample->declarePurity)).value_or(0) > standard)
            AppendToList(doubts, "\n",
                         SafeFormat(LoadText(IDS_JOB_BELOW_DECLARED), sample->tagId, sample->declarePurity, standard));
        for (const int32_t element : sample->elements)
            if (!FindBy(result.concentrations.rows, &TResultConcentration::number, element))
                AddElementToList(missing, element);
    }
    if (!missing.empty())
        AppendToList(doubts, "\n", SafeFormat(LoadText(IDS_JOB_ELEMENTS_NOT_SOUGHT), FormatElementList(missing)));
    return doubts;
}

void TBisJobRun::MarkPosted(std::span<const TExarResult> results) {
    for (const TExarResult& result : results)
        if (SampleIfDue(result))
            m_posted.insert(KeyOf(result));
}

bool TBisJobRun::IsAnyDue(std::span<const TExarResult> results) const {
    return std::ranges::any_of(results, [this](const TExarResult& result) { return SampleIfDue(result) != nullptr; });
}

constexpr std::string_view JOB_SECTION = "SamplesToMeasureBis";

void TBisSamplesToMeasureOptions::Load(const CSettings& settings) {
    const CSettings own = settings.Section(JOB_SECTION);
    TSamplesToMeasureOptions::Load(settings, JOB_SECTION);
    LastFileName.clear();
    Job = {Get(own, JOB_USER), Get(own, JOB_REQUEST), Get(own, JOB_NUMBER)};
}

TStatus TBisSamplesToMeasureOptions::Save(const CSettings& settings) const {
    CSettings own = settings.Section(JOB_SECTION);
    CSettings::CGroup group(own);
    (void)TSamplesToMeasureOptions::Save(settings, JOB_SECTION);
    (void)Set(own, JOB_USER, Job.userName);
    (void)Set(own, JOB_REQUEST, Job.requestNo);
    (void)Set(own, JOB_NUMBER, Job.jobNo);
    return group.End();
}
