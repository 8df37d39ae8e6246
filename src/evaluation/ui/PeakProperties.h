#pragma once

#include "evaluation/PeakAnalysis.h"
#include "platform/ui/Dialog.h"
#include "services/DisplayColors.h"

// Shows one fitted peak. It changes nothing.
class CPeakProperties : public CDialog {
  public:
    CPeakProperties(QWidget* parent, const TPeakProperties& peak, const TDisplayColors& colors);

  protected:
    bool OnInitDialog() override;
};
