#include "editor/ui/StandardsDialog.h"

#include "editor/ui/StandardPropertiesDialog.h"
#include "editor/ui/WindowPlace.h"

namespace Kez {

static constexpr const char* SECTION = "Standards";
static constexpr TListColumn COLUMNS[] = {{300, 140}, {301, 65}, {302, 159}, {303, 60, Qt::AlignRight}};

CStandardsDialog::CStandardsDialog(QWidget* parent, COpenAlloysDb& db)
    : CDialog(148, parent), m_db(db), m_standards(db.Model()),
      m_list(Place(1027, new CAutoListView({SECTION, COLUMNS, {0, 3, 1, 2}}))) {
    connect(m_list, &CAutoListView::SelectionChanged, this, &CStandardsDialog::UpdateButtons);
    m_list->SetData(&m_standards);
    m_list->SelectOnly(0);
    connect(m_list, &CAutoListView::ItemActivated, this, &CStandardsDialog::OnAdd);
    OnCommand(1023, [this] { OnAdd(); });
    OnCommand(1024, [this] { OnNew(); });
    OnCommand(1025, [this] { OnChangeStandard(); });
    OnCommand(1026, [this] { OnDelete(); });

    m_layout.AddItems(*this, {{1027, DL_LEFT | DL_TOP | DL_RIGHT | DL_BOTTOM},
                              {1023, DL_TOP | DL_RIGHT},
                              {IDCANCEL, DL_TOP | DL_RIGHT},
                              {IDHELP, DL_TOP | DL_RIGHT},
                              {1024, DL_RIGHT | DL_BOTTOM},
                              {1025, DL_RIGHT | DL_BOTTOM},
                              {1026, DL_RIGHT | DL_BOTTOM}});
    RestoreWindowRect(*this, SECTION, WINDOW_PLACE);
}

CStandardsDialog::~CStandardsDialog() {
    SaveWindowRect(*this, SECTION, WINDOW_PLACE);
}

void CStandardsDialog::UpdateButtons() {
    const size_t selected = m_list->GetSelectedItems().size();
    Enable({1023, 1026}, selected > 0);
    Enable({1025}, selected == 1);
}

bool CStandardsDialog::ApplyEdits() {
    const StandardTable& standards = m_db.Model().standards;
    const auto before = static_cast<ptrdiff_t>(standards.Count());
    const bool applied = m_db.ResolvePendingEdits(false);
    std::for_each(standards.begin() + before, standards.end(), [this](const auto& made) { m_standards.Add(*made); });
    m_list->Refresh(false, false);
    return applied;
}

void CStandardsDialog::OnAdd() {
    for (const int item : m_list->GetSelectedItems())
        Q_EMIT Added(m_standards.Row(item).name);
}

void CStandardsDialog::OnNew() {
    CStandardPropertiesDialog dialog(this, m_db, nullptr);
    if (dialog.DoModal() != IDOK)
        return;
    m_standards.Add(*dialog.GetStandard());
    m_list->Refresh(true, false);
    m_list->SelectOnly(m_standards.GetItemCount() - 1);
    m_list->setFocus();
}

void CStandardsDialog::OnChangeStandard() {
    const std::vector<int> items = m_list->GetSelectedItems();
    if (items.size() != 1 || !ApplyEdits())
        return;
    CStandardPropertiesDialog(this, m_db, &m_standards.Row(items[0])).DoModal();
    m_list->Redraw();
    m_list->setFocus();
}

void CStandardsDialog::OnDelete() {
    const TMessageText question = {.text = 304, .picture = 154};
    if (m_db.Questions().Ask(question, EButtons::YesNo) != EAnswer::Yes || !ApplyEdits())
        return;
    const std::vector<int> items = m_list->GetSelectedItems();
    std::vector<Standard*> standards;
    for (const int item : items)
        standards.push_back(&m_standards.Row(item));
    if (!m_db.DeleteStandards(standards))
        return;
    m_standards.Remove(items);
    m_list->Refresh(false, false);
    m_list->ClearSelection();
    m_list->SetFocusItem(std::max(0, items.back() - static_cast<int>(items.size())));
    m_list->setFocus();
}

} // namespace Kez
