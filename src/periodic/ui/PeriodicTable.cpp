#include "periodic/ui/PeriodicTable.h"

#include "common/Ids.h"
#include "common/UserSettings.h"
#include "periodic/Ids.h"
#include "periodic/SelectionFile.h"
#include "periodic/TableLayout.h"
#include "periodic/ui/ElementTiles.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/SafeFileDialog.h"
#include "platform/ui/ScrollArea.h"
#include "products/ProductSession.h"
#include "services/Changes.h"
#include "services/DisplayColors.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QTreeWidget>

#include <algorithm>

static constexpr const char* LINE_COLUMNS = "Lines Column";
static constexpr const char* PROPERTY_COLUMNS = "Chemical Column";

CPeriodicTable::CPeriodicTable(QWidget* parent, const TServices& services, TElementSelection& selection)
    : CDialog(IDD_PERIODIC_TABLE, parent), m_services(services), m_selection(selection),
      m_editor(services.products.Database()),
      m_tiles(Place(IDC_PERIODIC_TILES,
                    new CElementTiles(*this, ReadDisplayColors(services.settings)[EDisplayColor::SelectedElement]))),
      m_lines(*Control<QTreeWidget>(IDC_PERIODIC_LINES)), m_properties(*Control<QTreeWidget>(IDC_PERIODIC_PROPERTIES)) {
    selection.selectionChanged = selection.linesEdited = selection.chemistryEdited = false;

    for (const int id : {IDC_PERIODIC_SHOW_LINES, IDC_PERIODIC_SHOW_PROPERTIES, IDC_PERIODIC_SHOW_COEFFICIENTS})
        OnCommand(id, [this] { UpdateControls(); });
    OnCommand(IDC_PERIODIC_CLEAR, [this] { SetSelection({}); });
    OnCommand(IDC_PERIODIC_LOAD, [this] { LoadSelection(); });
    OnCommand(IDC_PERIODIC_SAVE, [this] { SaveSelection(); });
    ConnectEditing();

    m_tiles->installEventFilter(this);
    m_lines.viewport()->installEventFilter(this);
    m_properties.viewport()->installEventFilter(this);
}

bool CPeriodicTable::OnInitDialog() {
    SetSelection(m_selection.elements);
    if (const TResult<TElementList> strangers = m_editor.ReadStrangers())
        m_strangers = *strangers;
    else
        Report(strangers.Error());
    RestoreSettings();
    m_tiles->setFocus();
    return false;
}

bool CPeriodicTable::Report(const TStatus& status) {
    if (!status)
        m_services.questions.Tell(status.Error());
    return status.IsOk();
}

void CPeriodicTable::SetCurrentElement(int z) {
    const int32_t number = m_tiles->Button(z) ? z : 0;
    m_chosen = number;
    if (number == m_current)
        return;
    for (const int32_t changed : {std::exchange(m_current, number), number})
        if (CElBut* button = m_tiles->Button(changed))
            button->update();
    if (m_current != 0)
        ShowElementInfo();
    UpdateControls();
}

void CPeriodicTable::SetElementSelected(int z, bool selected) {
    TElementList elements = m_selected;
    if (selected)
        elements.push_back(z);
    else
        std::erase(elements, z);
    SetSelection(std::move(elements));
}

void CPeriodicTable::SetSelection(TElementList elements) {
    m_selected = TableElementsOf(std::move(elements));
    SetText(IDC_PERIODIC_COUNT, SafeFormat(LoadText(IDS_SELECTED_ELEMENT_COUNT), m_selected.size()));
    m_tiles->update();
}

bool CPeriodicTable::eventFilter(QObject* watched, QEvent* event) {
    if (watched == m_tiles)
        return event->type() == QEvent::KeyPress && OnKey(static_cast<QKeyEvent*>(event)->key());
    // In the lists the right button does what the left one does.
    auto* mouse = dynamic_cast<QMouseEvent*>(event);
    if (!mouse || mouse->button() != Qt::RightButton)
        return CDialog::eventFilter(watched, event);
    QMouseEvent left(mouse->type(), mouse->position(), mouse->globalPosition(), Qt::LeftButton,
                     mouse->buttons() ? Qt::LeftButton : Qt::NoButton, mouse->modifiers());
    return QCoreApplication::sendEvent(watched, &left);
}

bool CPeriodicTable::OnKey(int key) {
    static constexpr std::pair<int, ETableDirection> ARROWS[] = {{Qt::Key_Left, ETableDirection::Left},
                                                                 {Qt::Key_Right, ETableDirection::Right},
                                                                 {Qt::Key_Up, ETableDirection::Up},
                                                                 {Qt::Key_Down, ETableDirection::Down}};
    for (const auto& [arrow, direction] : ARROWS)
        if (key == arrow) {
            SetCurrentElement(m_current == 0 ? 1 : NeighbourOfElement(m_current, direction));
            BringIntoView(*m_tiles->Button(m_current));
            return true;
        }
    if (key != Qt::Key_Space || m_current == 0)
        return false;
    SetElementSelected(m_current, !IsElementSelected(m_current));
    return true;
}

std::optional<std::string> CPeriodicTable::ChooseSelectionFile(bool toSave) {
    CSafeFileDialog dialog(toSave ? EFileDialog::Save : EFileDialog::Open, "sel", PathFromStored(m_selection.text),
                           LoadText(IDS_SELECTION_FILTER), this);
    return dialog.DoModal() == IDOK ? std::optional(dialog.GetPathName().string()) : std::nullopt;
}

void CPeriodicTable::LoadSelection() {
    const std::optional<std::string> file = ChooseSelectionFile(false);
    if (!file)
        return;
    const TResult<TElementList> elements = LoadElementSelection(*file);
    if (!elements)
        return m_services.questions.Tell({IDS_SELECTION_NOT_READ, {*file, elements.Error().text}});
    m_selection.text = *file;
    SetSelection(*elements);
}

void CPeriodicTable::SaveSelection() {
    const std::optional<std::string> file = ChooseSelectionFile(true);
    if (!file)
        return;
    if (const TStatus saved = SaveElementSelection(*file, m_selected); !saved)
        return m_services.questions.Tell({IDS_FILE_NOT_SAVED, {*file, saved.Error().text}});
    m_selection.text = *file;
}

static void RestoreColumns(QTreeWidget& list, const CSettings& settings, const std::string& name) {
    std::vector<int> widths;
    for (int column = 0; column < list.columnCount(); ++column)
        widths.push_back(std::max(settings.GetInt(PERIODIC_SECTION, name + std::to_string(column)), 0));
    if (std::ranges::any_of(widths, [](int width) { return width > 0; }))
        for (int column = 0; column < list.columnCount(); ++column)
            RestoreColumnWidth(list, column, widths[column]);
}

// Only a list that has its size knows how far it can scroll.
static void ScrollListItemToTop(QTreeWidget& list, int row) {
    QMetaObject::invokeMethod(
        &list, [&list, row] { list.scrollToItem(list.topLevelItem(row), QAbstractItemView::PositionAtTop); },
        Qt::QueuedConnection);
}

static int FirstVisibleRow(const QTreeWidget& list) {
    return std::max(list.indexAt({0, 0}).row(), 0);
}

void CPeriodicTable::RestoreSettings() {
    const CSettings& settings = m_services.settings;
    RestoreColumns(m_lines, settings, LINE_COLUMNS);
    RestoreColumns(m_properties, settings, PROPERTY_COLUMNS);
    const int32_t panel = Get(settings, PERIODIC_PANEL);
    SetChecked(IDC_PERIODIC_SHOW_LINES + (panel >= PANEL_LINES && panel <= PANEL_COEFFICIENTS ? panel : 0), true);
    SetCurrentElement(Get(settings, PERIODIC_ELEMENT));
    m_chosen = 0;
    UpdateControls();
    ScrollListItemToTop(m_lines, Get(settings, PERIODIC_TOP_LINE));
    ScrollListItemToTop(m_properties, Get(settings, PERIODIC_TOP_PROPERTY));
}

TStatus CPeriodicTable::StoreSettings() {
    CSettings& settings = m_services.settings;
    CSettings::CGroup group(settings);
    (void)Set(settings, PERIODIC_ELEMENT, m_current);
    (void)Set(settings, PERIODIC_PANEL, Panel());
    (void)Set(settings, PERIODIC_TOP_LINE, FirstVisibleRow(m_lines));
    (void)Set(settings, PERIODIC_TOP_PROPERTY, FirstVisibleRow(m_properties));
    for (const auto& [list, name] : {std::pair(&m_properties, PROPERTY_COLUMNS), {&m_lines, LINE_COLUMNS}})
        for (int column = 0; column < list->columnCount(); ++column)
            (void)settings.SetInt(PERIODIC_SECTION, name + std::to_string(column), list->columnWidth(column));
    return group.End();
}

// Opening the database anew also renews the borders between the K and the L elements.
void CPeriodicTable::FinishEditing() {
    m_selection.linesEdited = m_editor.AreLinesEdited();
    m_selection.chemistryEdited = m_editor.IsChemistryEdited();
    if (!m_selection.linesEdited && !m_selection.chemistryEdited)
        return;
    const auto wait = m_services.questions.ShowWait();
    if (const TStatus recomputed = m_editor.RecomputeIntensities(); !recomputed)
        m_services.questions.Tell(recomputed.Error());
    if (!m_services.products.OpenXrayDatabase(true))
        Q_EMIT m_services.changes.Products();
    Q_EMIT m_services.changes.Processing();
}

void CPeriodicTable::OnOK() {
    if (!HasTypedCoefficients() || ApplyCoefficients())
        Close();
}

void CPeriodicTable::Close() {
    m_selection.selectionChanged = std::exchange(m_selection.elements, m_selected) != m_selected;
    Report(StoreSettings());
    FinishEditing();
    EndDialog(IDOK);
}

TElementSelection ChooseElements(QWidget* parent, const TServices& services, const TElementList& elements) {
    TElementSelection selection{services.elementSelection.text, TableElementsOf(elements)};
    // The end of the program takes a dialog away without its OK, but the corrections are stored by then.
    if (CPeriodicTable table(parent, services, selection); table.DoModal() != IDOK)
        table.FinishEditing();
    services.elementSelection.text = selection.text;
    return selection;
}

bool EditElementListInPeriodicTable(QWidget* parent, const TServices& services, TElementList& list, size_t limit) {
    const TElementSelection selection = ChooseElements(parent, services, list);
    if (!selection.selectionChanged)
        return false;
    const TElementList shown = TableElementsOf(list);
    std::erase_if(list, [&](int32_t number) { return ElementListContains(shown, number); });
    TElementList chosen = selection.elements;
    if (chosen.size() + list.size() > limit) {
        services.questions.Tell({IDS_ELEMENT_LIST_FULL, {limit}});
        chosen.resize(limit - std::min(list.size(), limit));
    }
    list.insert(list.begin(), chosen.begin(), chosen.end());
    return chosen != shown;
}
