#include "periodic/ui/ExtraElementDialog.h"

#include "periodic/Ids.h"
#include "periodic/ui/PeriodicTable.h"

#include <QTreeWidget>

CExtraElementDialog::CExtraElementDialog(QWidget* parent, const TServices& services, TTemplate ids,
                                         TElementValueColumns columns, TCheck check, TElementValuePairs& list)
    : CDialog(ids.dialog, parent), m_services(services), m_grid(*Control<QTreeWidget>(ids.list), std::move(columns)),
      m_check(std::move(check)), m_list(list) {
    m_grid.Fill(list);
    OnCommand(ids.chooseButton, [this, ids] {
        m_grid.SetElements(ChooseElements(this, m_services, ElementsOfList(m_grid.ReadLeniently())).elements);
        FocusOn(ids.list);
    });
}

CExtraElementDialog::CExtraElementDialog(QWidget* parent, const TServices& services, std::string caption, int decimals,
                                         bool hasSecondColumn, TCheck check, TElementValuePairs& list)
    : CExtraElementDialog(parent, services, {IDD_EXTRA_ELEMENTS, IDC_EXTRA_ELEMENTS_LIST, IDC_EXTRA_ELEMENTS_CHOOSE},
                          {.caption = std::move(caption),
                           .decimals = decimals,
                           .valueMessage = IDS_BAD_CONCENTRATION,
                           .secondValueMessage = hasSecondColumn ? IDS_BAD_UNCERTAINTY : 0},
                          std::move(check), list) {}

void CExtraElementDialog::OnOK() {
    const std::optional<TElementValuePairs> proposed = m_grid.ReadStrictly();
    if (!proposed || (m_check && !m_check(*proposed)))
        return;
    m_list = *proposed;
    EndDialog(IDOK);
}

CSpuriousPeakCompensationDialog::CSpuriousPeakCompensationDialog(QWidget* parent, const TServices& services,
                                                                 TElementValuePairs& list)
    : CExtraElementDialog(
          parent, services, {IDD_SPURIOUS_PEAKS, IDC_SPURIOUS_PEAKS_LIST, IDC_SPURIOUS_PEAKS_CHOOSE},
          {.caption = LoadText(IDS_COLUMN_SPURIOUS_INTENSITY), .valueMessage = IDS_BAD_SPURIOUS_INTENSITY}, {}, list) {}

CHideElementsBelowDialog::CHideElementsBelowDialog(QWidget* parent, const TServices& services, std::string caption,
                                                   TElementValuePairs& list)
    : CExtraElementDialog(parent, services, {IDD_HIDE_ELEMENTS_BELOW, IDC_HIDE_BELOW_LIST, IDC_HIDE_BELOW_CHOOSE},
                          {.caption = std::move(caption), .valueMessage = IDS_BAD_HIDING_LIMIT}, {}, list) {}
