#pragma once

#include "reports/ReportRun.h"
#include "series/SampleRun.h"

// What measurements need of windows. The module's ui implements it, and tests.
class CMeasurementDialogs {
  public:
    virtual ~CMeasurementDialogs() = default;

    // Any modal window or wait, whoever has opened it. When it has closed, CMeasurement::Proceed is due.
    virtual bool IsDialogOpen() const = 0;

    // None when the user cancels.
    virtual std::optional<TSampleRun> SetUpChanger() = 0;
    virtual ENextSample ChooseNextSample(const TSampleRun& run, size_t& index) = 0;
    // `job` is the one that the results may be posted to, or null.
    virtual void ShowReport(const TReportRun& run, TBisJobRun* job) = 0;
    // Those that are not logged yet, without a window.
    virtual void LogResults(const TReportRun& run) = 0;
};
