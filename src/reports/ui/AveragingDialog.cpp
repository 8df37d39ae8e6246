#include "reports/ui/AveragingDialog.h"

#include "common/ui/BalloonMsg.h"
#include "reports/Averaging.h"
#include "reports/Ids.h"

CAvergaingNDialog::CAvergaingNDialog(QWidget* parent, int32_t& count)
    : CDialog(IDD_AVERAGING_COUNT, parent), m_count(count) {
    SetText(IDC_AVERAGING_COUNT, std::to_string(count));
}

void CAvergaingNDialog::OnOK() {
    const std::optional<int32_t> count = ParseInt(GetText(IDC_AVERAGING_COUNT));
    if (!count || *count < 1 || *count > MAX_AVERAGING_COUNT) {
        ShowControlError(*Control(IDC_AVERAGING_COUNT), {IDS_NEED_WHOLE_NUMBER_BETWEEN, {1, MAX_AVERAGING_COUNT}});
        return;
    }
    m_count = *count;
    CDialog::OnOK();
}

bool RunAveragingCountDialog(QWidget* parent, int32_t& count) {
    return CAvergaingNDialog(parent, count).DoModal() == IDOK;
}
