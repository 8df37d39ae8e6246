#pragma once

#include "reports/ReportData.h"
#include "reports/ReportRun.h"

// From results to lines of the measurement log, with the stored settings of the log. Results that are marked as logged
// are left out; the others get the mark once their lines are on the disk. After a failure nothing is written or marked,
// and the error is the whole message for the user.

// `results` are some of the run's, in its order.
TStatus LogResultToMeasurementLog(std::vector<TExarResult*> results, const TReportRun& run,
                                  const TReportSources& sources);

// For a run that is logged without its window: a failure is told in a balloon at the main window's report button.
bool LogAllResults(const TReportRun& run, const TReportSources& sources);
