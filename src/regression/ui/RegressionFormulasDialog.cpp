#include "regression/ui/RegressionFormulasDialog.h"

#include "regression/FormulasText.h"
#include "regression/Ids.h"

CRegressionFormulasDialog::CRegressionFormulasDialog(QWidget* parent, const TEceRegression& regression,
                                                     const TElementFlags& acUse, const TElementValues& acCoeffs)
    : CDialog(IDD_REGRESSION_FORMULAS, parent) {
    SetText(IDC_FORMULAS_LEGEND, ExplainFormulaLetters(regression.UsesFpaOutput()));
    SetText(IDC_FORMULAS_TEXT, BuildRegressionFormulasText(regression, acUse, acCoeffs));
}
