#include "regression/ui/MethodWindow.h"

#include "regression/ui/RegressionMethodDlg.h"

TMethodWindowResult ShowMethodWindow(QWidget* parent, const TServices& services, CMethodSolver& solver, bool isNew) {
    CRegressionMethodDlg dialog(parent, services, solver, isNew);
    const bool accepted = dialog.DoModal() == IDOK;
    return {accepted, dialog.WasMethodSwitched()};
}
