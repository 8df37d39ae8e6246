#include "platform/ui/PagedDialog.h"

CPagedDialogPage::CPagedDialogPage(int id, CPagedDialog& parent) : CDialog(id, &parent), m_parent(parent) {
    hide();
}

void CPagedDialogPage::Activate() {
    Reposition();
    show();
}

bool CPagedDialogPage::Deactivate() {
    hide();
    return true;
}

void CPagedDialogPage::Reposition() {
    setGeometry(m_parent.GetPageRect());
}

void CPagedDialog::AddPage(std::unique_ptr<CPagedDialogPage> page) {
    MakeRoom(GetPageRect(), page->size());
    page->TabAt(*Control(m_place));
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

void CPagedDialog::RepositionCurrentPage() {
    if (CPagedDialogPage* page = GetPage(m_currentPage))
        page->Reposition();
}

void CPagedDialog::resizeEvent(QResizeEvent* event) {
    CDialog::resizeEvent(event);
    RepositionCurrentPage();
}
