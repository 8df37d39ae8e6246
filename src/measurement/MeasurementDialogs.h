#pragma once

#include "reports/ReportRun.h"
#include "series/SamplesToMeasure.h"

// What measurements need of windows. The module's ui implements it, and tests.
class CMeasurementDialogs {
  public:
    virtual ~CMeasurementDialogs() = default;

    // Any modal window or wait, whoever has opened it. When it has closed, CMeasurement::Proceed is due.
    virtual bool IsDialogOpen() const = 0;

    // True when the user has confirmed the set-up, which is then in the settings.
    virtual bool SetUpChanger() = 0;
    virtual ENextSample ChooseNextSample(const TSamplesToMeasure& list, size_t& index) = 0;
    // `series` is the list that the results come from, or null.
    virtual void ShowReport(const TReportRun& run, TSamplesToMeasure* series) = 0;
    // Those that are not logged yet, without a window.
    virtual void LogResults(const TReportRun& run) = 0;
};
