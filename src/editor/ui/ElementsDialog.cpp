#include "editor/ui/ElementsDialog.h"

#include "editor/ui/WindowPlace.h"
#include "platform/ui/Application.h"
#include "platform/ui/DialogItems.h"

#include <QComboBox>

namespace Kez {

static constexpr const char* SECTION = "Elements";
static constexpr TListColumn COLUMNS[] = {{280, 37, Qt::AlignRight}, {281, 75, Qt::AlignHCenter}, {282, 160}};

// What the user chooses, and the line that it makes.
static constexpr std::pair<int, int> TEMPLATES[] = {{283, 287}, {284, 288}, {285, 289}, {286, 290}};

CElementsDialog::CElementsDialog(QWidget* parent, const AlloysDB& db)
    : CDialog(147, parent), m_elements(db),
      m_list(Place(1028, new CAutoListView({.section = SECTION, .columns = COLUMNS, .searchColumn = 1}))) {
    auto* templates = Control<QComboBox>(1019);
    for (const auto& [choice, line] : TEMPLATES)
        FillComboBox(*templates, std::array{TComboItem(choice, line)});
    const int chosen = Application().Settings().GetInt(SECTION, "Template");
    templates->setCurrentIndex(chosen >= 0 && chosen < templates->count() ? chosen : 0);
    connect(m_list, &CAutoListView::SelectionChanged, this,
            [this] { Enable({1018}, !m_list->GetSelectedItems().empty()); });
    m_list->SetData(&m_elements);
    m_list->SelectOnly(0);
    connect(m_list, &CAutoListView::ItemActivated, this, &CElementsDialog::OnAdd);
    OnCommand(1018, [this] { OnAdd(); });

    m_layout.AddItems(*this, {{1028, DL_LEFT | DL_TOP | DL_RIGHT | DL_BOTTOM},
                              {1020, DL_LEFT | DL_BOTTOM},
                              {1019, DL_LEFT | DL_BOTTOM},
                              {1018, DL_TOP | DL_RIGHT},
                              {IDCANCEL, DL_TOP | DL_RIGHT},
                              {IDHELP, DL_TOP | DL_RIGHT}});
    RestoreWindowRect(*this, SECTION, WINDOW_PLACE);
}

CElementsDialog::~CElementsDialog() {
    (void)Application().Settings().SetInt(SECTION, "Template", Control<QComboBox>(1019)->currentIndex());
    SaveWindowRect(*this, SECTION, WINDOW_PLACE);
}

void CElementsDialog::OnAdd() {
    const std::string line = LoadText(Control<QComboBox>(1019)->currentData().toInt());
    for (const int item : m_list->GetSelectedItems())
        Q_EMIT Added(SafeFormat(line, m_elements.Row(item).name));
}

} // namespace Kez
