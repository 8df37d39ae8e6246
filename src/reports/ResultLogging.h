#pragma once

#include "reports/ReportData.h"
#include "reports/ReportRun.h"

// From results to lines of the measurement log, with the stored settings of the log. Results that are marked as logged
// are left out; the others get the mark once their lines are on the disk. After a failure nothing is written or marked,
// and the error is the whole message for the user.

// `results` are some of the run's, in its order. When the log was begun in a code page that lacks letters of theirs,
// the user may begin a new one, in which those stand too that were logged with "?" before.
TStatus LogResultToMeasurementLog(const std::vector<TExarResult*>& results, const TReportRun& run,
                                  const TReportSources& sources);

// For a run that is logged without its window: a failure is told in a balloon at the main window's report button, and
// what the log's code page lacks becomes "?" until the report asks.
bool LogAllResults(const TReportRun& run, const TReportSources& sources);
