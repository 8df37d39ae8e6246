#pragma once

#include "results/AnalysisResult.h"
#include "series/RunOptions.h"

#include <span>

// A hallmarking centre gets its jobs from an outside service, and posts its readings there.

// One article of a job.
struct TBisJobSample {
    std::string tagId;
    std::string declarePurity;     // as the service wrote it
    std::vector<int32_t> elements; // atomic numbers, in the order in which they are reported

    bool IsComplete() const { return !tagId.empty() && !elements.empty(); }
    bool operator==(const TBisJobSample&) const = default;
};

struct TBisJobIdentity {
    std::string userName;
    std::string requestNo;
    std::string jobNo;
    bool operator==(const TBisJobIdentity&) const = default;
};

struct TBisJob {
    TBisJobIdentity identity;
    std::vector<TBisJobSample> samples;
};

// One row of a post.
struct TBisReading {
    struct TValue {
        int32_t element;
        double fraction; // by mass
    };

    std::string tagId;
    int number = 0;
    double declaredPurity = 0; // per mille; 0: unknown
    std::vector<TValue> values;
};

struct TBisPostBatch {
    std::vector<TBisReading> readings;
    size_t resultCount = 0;
};

// A job whose samples are measured. It remembers which results have been posted, so that none is posted twice, however
// often their report is opened.
struct TBisJobRun {
    // Two equal readings, numbers 1 and 99, for each result that is due: it is valid, no average, not yet posted, and
    // its sample name is exactly a tag of the job. An error when none is due or one is no mass fraction.
    TResult<TBisPostBatch> BuildPostBatch(std::span<const TExarResult> results) const;
    // What the user should know before the due results are posted: articles below their declared purity, and elements
    // of the job for which nobody has looked. Mostly empty.
    std::string DescribeDoubts(std::span<const TExarResult> results) const;
    void MarkPosted(std::span<const TExarResult> results);
    bool IsAnyDue(std::span<const TExarResult> results) const;
    bool IsPosted(std::span<const TExarResult> results) const { return !m_posted.empty() && !IsAnyDue(results); }

    TBisJob job;

  private:
    // Document, running number and time of a measurement. Nothing that the user can edit in a report.
    using TResultKey = std::tuple<int32_t, int32_t, decltype(TResultDocumentInfo::time)>;

    static TResultKey KeyOf(const TExarResult& result);
    const TBisJobSample* SampleIfDue(const TExarResult& result) const;

    std::set<TResultKey> m_posted;
};

struct TBisSamplesToMeasureOptions : TSamplesToMeasureOptions {
    void Load(const CSettings& settings);
    TStatus Save(const CSettings& settings) const;

    TBisJobIdentity Job;
};
