#include "editor/ui/StandardsDialog.h"

#include "editor-resources/Ids.h"
#include "editor/ui/StandardPropertiesDialog.h"
#include "editor/ui/WindowPlace.h"

#include <set>

namespace Kez {

static constexpr const char* SECTION = "Standards";
static constexpr TListColumn COLUMNS[] = {{IDS_STANDARD_COLUMN_NAME, 140},
                                          {IDS_STANDARD_COLUMN_DESCRIPTION, 65},
                                          {IDS_STANDARD_COLUMN_COUNTRY, 159},
                                          {IDS_STANDARD_COLUMN_ALLOYS, 60, Qt::AlignRight}};

CStandardsDialog::CStandardsDialog(QWidget* parent, COpenAlloysDb& db)
    : CDialog(IDD_STANDARDS, parent), m_db(db), m_standards(db.Model()),
      m_list(Place(IDC_STANDARDS_LIST, new CAutoListView({SECTION,
                                                          COLUMNS,
                                                          {STANDARD_COLUMN_NAME, STANDARD_COLUMN_ALLOYS,
                                                           STANDARD_COLUMN_DESCRIPTION, STANDARD_COLUMN_COUNTRY}}))) {
    connect(m_list, &CAutoListView::SelectionChanged, this, &CStandardsDialog::UpdateButtons);
    m_list->SetData(&m_standards);
    m_list->SelectOnly(0);
    connect(m_list, &CAutoListView::ItemActivated, this, &CStandardsDialog::OnAdd);
    OnCommand(IDC_STANDARDS_ADD, [this] { OnAdd(); });
    OnCommand(IDC_STANDARDS_NEW, [this] { OnNew(); });
    OnCommand(IDC_STANDARDS_CHANGE, [this] { OnChangeStandard(); });
    OnCommand(IDC_STANDARDS_DELETE, [this] { OnDelete(); });

    m_layout.AddItems(*this, {{IDC_STANDARDS_LIST, DL_LEFT | DL_TOP | DL_RIGHT | DL_BOTTOM},
                              {IDC_STANDARDS_ADD, DL_TOP | DL_RIGHT},
                              {IDCANCEL, DL_TOP | DL_RIGHT},
                              {IDHELP, DL_TOP | DL_RIGHT},
                              {IDC_STANDARDS_NEW, DL_RIGHT | DL_BOTTOM},
                              {IDC_STANDARDS_CHANGE, DL_RIGHT | DL_BOTTOM},
                              {IDC_STANDARDS_DELETE, DL_RIGHT | DL_BOTTOM}});
    RestoreWindowRect(*this, SECTION, WINDOW_PLACE);
}

CStandardsDialog::~CStandardsDialog() {
    SaveWindowRect(*this, SECTION, WINDOW_PLACE);
}

void CStandardsDialog::UpdateButtons() {
    const size_t selected = m_list->GetSelectedItems().size();
    Enable({IDC_STANDARDS_ADD, IDC_STANDARDS_DELETE}, selected > 0);
    Enable({IDC_STANDARDS_CHANGE}, selected == 1);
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
    if (!ApplyEdits())
        return;
    const std::vector<int> items = m_list->GetSelectedItems();
    std::vector<Standard*> standards;
    std::set<const Alloy*> alloys;
    for (const int item : items) {
        standards.push_back(&m_standards.Row(item));
        alloys.insert(standards.back()->alloys.begin(), standards.back()->alloys.end());
    }
    const TMessageText question = {
        .text = IDS_ASK_DELETE_STANDARDS, .arguments = {alloys.size()}, .picture = IDB_WASTE_BIN};
    if (!m_db.Questions().Confirm(question) || !m_db.DeleteStandards(standards))
        return;
    m_standards.Remove(items);
    m_list->Refresh(false, false);
    m_list->ClearSelection();
    m_list->SetFocusItem(std::max(0, items.back() - static_cast<int>(items.size())));
    m_list->setFocus();
}

} // namespace Kez
