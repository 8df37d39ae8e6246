#include "platform/ui/PagedDialog.h"

#include <QGridLayout>

CPagedDialogPage::CPagedDialogPage(int id, CPagedDialog& parent) : CDialog(id, &parent) {
    hide();
}

void CPagedDialogPage::Activate() {
    show();
}

bool CPagedDialogPage::Deactivate() {
    hide();
    return true;
}

CPagedDialog::CPagedDialog(int id, int place, QWidget* parent) : CDialog(id, parent), m_area(Control(place)) {
    if (!m_area)
        m_area = Place(place, new QWidget); // reports the defect
    (new QGridLayout(m_area))->setContentsMargins({});
}

// All pages lie in one cell, and keep their room while they are hidden.
void CPagedDialog::AddPage(std::unique_ptr<CPagedDialogPage> page) {
    QSizePolicy policy = page->sizePolicy();
    policy.setRetainSizeWhenHidden(true);
    page->setSizePolicy(policy);
    static_cast<QGridLayout*>(m_area->layout())->addWidget(page.get(), 0, 0);
    page->TabAt(*m_area);
    m_pages.push_back(std::move(page));
}

CPagedDialogPage* CPagedDialog::GetPage(int index) const {
    return index < 0 || index >= GetPageCount() ? nullptr : m_pages[index].get();
}

void CPagedDialog::SelectPage(int index) {
    if (index == m_currentPage)
        return;
    setUpdatesEnabled(false);
    CPagedDialogPage* current = GetPage(m_currentPage);
    if (!current || current->Deactivate()) {
        m_currentPage = index;
        if (CPagedDialogPage* page = GetPage(index))
            page->Activate();
    }
    setUpdatesEnabled(true);
}
