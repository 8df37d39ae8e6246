#pragma once

#include "common/ElementIndex.h"
#include "platform/ui/Dialog.h"

struct TEceRegression;

// Shows an imported regression model, which cannot be edited, as formulas.
class CRegressionFormulasDialog : public CDialog {
  public:
    CRegressionFormulasDialog(QWidget* parent, const TEceRegression& regression, const TElementFlags& acUse,
                              const TElementValues& acCoeffs);
};
