#pragma once

#include "results/AnalysisResult.h"

#include <span>
#include <string>

class QWidget;

// An extra button of the report window, for a run that hands its results on. `results` are those of the run, without
// their average, with all that the user has edited so far.
class CReportDialogCustomLogButtonHandler {
  public:
    virtual ~CReportDialogCustomLogButtonHandler() = default;

    virtual std::string GetCaption() const = 0;
    // Asked whenever the window shows a result, and after each click.
    virtual bool IsEnabled(std::span<const TExarResult> results) const = 0;
    virtual void OnClick(QWidget& dialog, QWidget& button, std::span<const TExarResult> results) = 0;
};
