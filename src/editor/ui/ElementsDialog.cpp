#include "editor/ui/ElementsDialog.h"

#include "editor-resources/Ids.h"
#include "editor/ui/WindowPlace.h"
#include "platform/ui/Application.h"
#include "platform/ui/DialogItems.h"

#include <QComboBox>

namespace Kez {

static constexpr const char* SECTION = "Elements";
static constexpr TListColumn COLUMNS[] = {{IDS_ELEMENT_COLUMN_NUMBER, 37, Qt::AlignRight},
                                          {IDS_ELEMENT_COLUMN_SYMBOL, 75, Qt::AlignHCenter},
                                          {IDS_ELEMENT_COLUMN_NAME, 160}};

// What the user chooses, and the line that it makes.
static constexpr std::pair<int, int> TEMPLATES[] = {{IDS_CHOICE_RANGE, IDS_LINE_RANGE},
                                                    {IDS_CHOICE_EXACT, IDS_LINE_EXACT},
                                                    {IDS_CHOICE_UP_TO, IDS_LINE_UP_TO},
                                                    {IDS_CHOICE_FROM, IDS_LINE_FROM}};

CElementsDialog::CElementsDialog(QWidget* parent, const AlloysDB& db)
    : CDialog(IDD_ELEMENTS, parent), m_elements(db),
      m_list(Place(IDC_ELEMENTS_LIST, new CAutoListView({.section = SECTION,
                                                         .columns = COLUMNS,
                                                         .searchColumn = ELEMENT_COLUMN_SYMBOL,
                                                         .numberColumn = ELEMENT_COLUMN_NUMBER}))) {
    auto* templates = Control<QComboBox>(IDC_ELEMENTS_TEMPLATE);
    for (const auto& [choice, line] : TEMPLATES)
        FillComboBox(*templates, std::array{TComboItem(choice, line)});
    const int chosen = Application().Settings().GetInt(SECTION, "Template");
    templates->setCurrentIndex(chosen >= 0 && chosen < templates->count() ? chosen : 0);
    connect(m_list, &CAutoListView::SelectionChanged, this,
            [this] { Enable({IDC_ELEMENTS_ADD}, !m_list->GetSelectedItems().empty()); });
    m_list->SetData(&m_elements);
    m_list->SelectOnly(0);
    connect(m_list, &CAutoListView::ItemActivated, this, &CElementsDialog::OnAdd);
    OnCommand(IDC_ELEMENTS_ADD, [this] { OnAdd(); });

    m_layout.AddItems(*this, {{IDC_ELEMENTS_LIST, DL_LEFT | DL_TOP | DL_RIGHT | DL_BOTTOM},
                              {IDC_ELEMENTS_TEMPLATE_LABEL, DL_LEFT | DL_BOTTOM},
                              {IDC_ELEMENTS_TEMPLATE, DL_LEFT | DL_BOTTOM},
                              {IDC_ELEMENTS_ADD, DL_TOP | DL_RIGHT},
                              {IDCANCEL, DL_TOP | DL_RIGHT},
                              {IDHELP, DL_TOP | DL_RIGHT}});
    RestoreWindowRect(*this, SECTION, WINDOW_PLACE);
}

CElementsDialog::~CElementsDialog() {
    (void)Application().Settings().SetInt(SECTION, "Template",
                                          Control<QComboBox>(IDC_ELEMENTS_TEMPLATE)->currentIndex());
    SaveWindowRect(*this, SECTION, WINDOW_PLACE);
}

void CElementsDialog::OnAdd() {
    const std::string line = LoadText(Control<QComboBox>(IDC_ELEMENTS_TEMPLATE)->currentData().toInt());
    for (const int item : m_list->GetSelectedItems())
        Q_EMIT Added(SafeFormat(line, m_elements.Row(item).name));
}

} // namespace Kez
