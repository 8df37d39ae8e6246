#include "document/ui/CompareBar.h"

#include "common/Colors.h"
#include "common/Paths.h"
#include "common/UserSettings.h"
#include "common/ui/ListRows.h"
#include "document/CompareActions.h"
#include "document/Ids.h"
#include "document/OpenSpectra.h"
#include "document/ui/BkgListCtrl.h"
#include "document/ui/ComparePropsDlg.h"
#include "platform/ui/CommandRouter.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"

#include <QGuiApplication>
#include <QHeaderView>
#include <QKeyEvent>

static constexpr int SWATCH_COLUMN = 0; // with the check box
static constexpr int NAME_COLUMN = 1;

static constexpr struct {
    int id;
    int command;
    int hint;
} BUTTONS[] = {{IDC_COMPARE_ADD, ID_COMPARE_ADD, IDS_COMPARE_ADD_HINT},
               {IDC_COMPARE_REMOVE, ID_COMPARE_REMOVE, IDS_COMPARE_REMOVE_HINT},
               {IDC_COMPARE_COMBINE, ID_COMPARE_COMBINE, IDS_COMPARE_COMBINE_HINT},
               {IDC_COMPARE_PROPERTIES, ID_COMPARE_PROPERTIES, IDS_COMPARE_PROPERTIES_HINT}};

static EEntryId EntryOf(const QTreeWidgetItem& item) {
    return static_cast<EEntryId>(item.data(NAME_COLUMN, Qt::UserRole).toInt());
}

CCompareBar::CCompareBar(COpenSpectra& spectra, QWidget* parent)
    : CDialog(IDD_COMPARE_BAR, parent), m_spectra(spectra), m_list(Place(IDC_COMPARE_LIST, new CBkgListCtrl)) {
    setWindowFlags(Qt::Tool | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowCloseButtonHint);
    setAttribute(Qt::WA_ShowWithoutActivating); // the keys stay with the spectrum
    DeclareCommands();
    SetUpList();
    connect(&spectra, &COpenSpectra::ActiveChanged, this, &CCompareBar::FillCompareList);
    connect(&spectra, &COpenSpectra::Changed, this, [this](const CWyvDoc* document) {
        if (isVisible() && document == m_spectra.Active())
            FillCompareList();
    });
}

void CCompareBar::DeclareCommands() {
    const auto hasDocument = [this] { return m_spectra.Active() != nullptr; };
    OnCommand(
        ID_COMPARE_ADD, [this] { OnAddSpectra(); }, hasDocument);
    OnCommand(
        ID_COMPARE_COMBINE, [this] { OnProperties(EEntryId::None); }, hasDocument);
    OnCommand(
        ID_COMPARE_PROPERTIES, [this] { OnProperties(CurrentEntry()->Id); },
        [this] { return CurrentEntry() != nullptr; });
    OnCommand(
        ID_COMPARE_REMOVE, [this] { RemoveCompareEntry(*m_spectra.Active(), CurrentEntry()->Id); },
        [this] { return CurrentEntry() && CurrentEntry() != &m_spectra.Active()->Comparison().Own(); });
    OnCommand(
        ID_COMPARE_SAVE, [this] { OnSaveCombination(); },
        [this] { return CurrentEntry() && !CurrentEntry()->Terms.empty() && !CurrentEntry()->Missing; });

    for (const auto& button : BUTTONS) {
        OnCommand(button.id, [this, command = button.command] { Commands().Send(command); });
        Control(button.id)->setToolTip(QtText(LoadText(button.hint)));
        Control(button.id)->setAccessibleName(Control(button.id)->toolTip());
    }
}

void CCompareBar::SetUpList() {
    m_list->setColumnCount(2);
    m_list->setHeaderHidden(true);
    m_list->setAlternatingRowColors(true);
    m_list->setColumnWidth(SWATCH_COLUMN, 3 * fontMetrics().height());
    m_list->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_list, &QTreeWidget::itemChanged, this, [this](const QTreeWidgetItem* item) { OnTicked(*item); });
    connect(m_list, &QTreeWidget::itemSelectionChanged, this, &CCompareBar::OnSelectionChanged);
    connect(m_list, &QTreeWidget::itemDoubleClicked, this, [this](QTreeWidgetItem*, int column) {
        if (column == NAME_COLUMN) // two quick clicks on a check box mean nothing more
            Commands().Post(ID_COMPARE_PROPERTIES);
    });
    connect(m_list, &QWidget::customContextMenuRequested, this, [this](QPoint point) {
        if (m_spectra.Active())
            Commands().ShowMenu(IDR_COMPARE_MENU, 0, m_list->viewport()->mapToGlobal(point));
    });
}

const TCompareSpectrum* CCompareBar::CurrentEntry() const {
    return m_spectra.Active() ? m_spectra.Active()->Comparison().Current() : nullptr;
}

// The rows are reused: the list keeps its scroll position, and a row that is just being clicked stays.
void CCompareBar::FillCompareList() {
    const QSignalBlocker notTheUser(m_list);
    const CWyvDoc* document = m_spectra.Active();
    const int count = document ? static_cast<int>(document->Comparison().Entries().size()) : 0;
    while (m_list->topLevelItemCount() > count)
        delete m_list->takeTopLevelItem(count);
    for (int row = 0; row < count; ++row) {
        const CComparison& comparison = document->Comparison();
        const TCompareSpectrum& entry = comparison.Entries()[row];
        QTreeWidgetItem* item =
            row < m_list->topLevelItemCount() ? m_list->topLevelItem(row) : new QTreeWidgetItem(m_list);
        QFont font = m_list->font();
        font.setBold(row == 0);
        font.setItalic(!entry.HasOwnSpectrum());
        item->setBackground(SWATCH_COLUMN, ColorFromNumber(entry.Colour));
        Tick(*item, comparison.IsDrawn(entry), SWATCH_COLUMN);
        item->setSizeHint(SWATCH_COLUMN, {0, fontMetrics().height() * 3 / 2});
        item->setText(NAME_COLUMN, QtText(entry.DisplayName()));
        item->setFont(NAME_COLUMN, font);
        item->setData(NAME_COLUMN, Qt::UserRole, static_cast<int>(entry.Id));
        if (&entry == comparison.Current() && !item->isSelected())
            m_list->setCurrentItem(item, SWATCH_COLUMN,
                                   QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
    }
    if (!CurrentEntry())
        m_list->clearSelection();
    UpdateButtons();
}

void CCompareBar::UpdateButtons() {
    for (const auto& button : BUTTONS)
        Enable({button.id}, CommandState(button.command).enabled);
}

void CCompareBar::OnTicked(const QTreeWidgetItem& item) {
    const EEntryId entry = EntryOf(item);
    const bool ticked = IsTicked(item, SWATCH_COLUMN);
    const bool all = QGuiApplication::keyboardModifiers().testFlag(Qt::ControlModifier);
    if (CWyvDoc* document = m_spectra.Active())
        document->ShowCurves([&](CComparison& comparison) { comparison.Tick(entry, ticked, all); });
}

void CCompareBar::OnSelectionChanged() {
    const QTreeWidgetItem* item = m_list->selectedItems().value(0);
    const EEntryId entry = item ? EntryOf(*item) : EEntryId::None;
    if (CWyvDoc* document = m_spectra.Active())
        document->ShowCurves([&](CComparison& comparison) { comparison.Select(entry); });
}

static CSafeFileDialog MakeFileDialog(EFileDialog kind, const CWyvDoc& document, std::string_view name,
                                      QWidget* parent) {
    CSafeFileDialog dialog(kind, kind == EFileDialog::Save ? SpectrumExtension(document.IsLight()) : "", name,
                           LoadText(document.IsLight() ? IDS_LIGHT_COMPARE_FILTER : IDS_COMPARE_FILTER), parent);
    const CSettings& settings = document.Services().settings;
    const std::filesystem::path last = Get(settings, LAST_COMPARED_FILE);
    const std::filesystem::path own = document.GetPathName();
    dialog.SetFolder(!last.empty()  ? last.parent_path()
                     : !own.empty() ? own.parent_path()
                                    : std::filesystem::path(Get(settings, LAST_SAVE_FOLDER)));
    return dialog;
}

void CCompareBar::RememberFolder(const CSafeFileDialog& dialog) {
    (void)Set(m_spectra.Services().settings, LAST_COMPARED_FILE, dialog.GetPathName());
}

// Tells the user when a measurement has taken the document away while a dialog was open.
bool CCompareBar::CheckStillOpen(const CStillOpen& stillOpen) {
    if (!stillOpen)
        m_spectra.Services().questions.Tell({IDS_SPECTRUM_GONE});
    return static_cast<bool>(stillOpen);
}

void CCompareBar::OnAddSpectra() {
    CWyvDoc& document = *m_spectra.Active();
    const CStillOpen stillOpen(document);
    CSafeFileDialog dialog = MakeFileDialog(EFileDialog::OpenSeveral, document, "", this);
    if (dialog.DoModal() != IDOK || !CheckStillOpen(stillOpen))
        return;
    RememberFolder(dialog);
    AddCompareFiles(document, dialog.GetPathNames());
}

void CCompareBar::OnProperties(EEntryId entry) {
    CWyvDoc& document = *m_spectra.Active();
    const CStillOpen stillOpen(document);
    CComparePropsDlg dialog(m_spectra.Services(), document.Comparison(), entry, this);
    if (dialog.DoModal() != IDOK || !CheckStillOpen(stillOpen))
        return;
    document.EditComparison([&](CComparison& comparison) {
        if (entry == EEntryId::None)
            comparison.Tick(comparison.AddCombination(dialog.Result()), true, false);
        else
            comparison.SetProperties(entry, dialog.Result());
    });
}

void CCompareBar::OnSaveCombination() {
    const CWyvDoc& document = *m_spectra.Active();
    const CStillOpen stillOpen(document);
    const EEntryId id = CurrentEntry()->Id;
    CSafeFileDialog dialog = MakeFileDialog(EFileDialog::Save, document, FileNameOfSample(CurrentEntry()->Name), this);
    if (dialog.DoModal() != IDOK || !CheckStillOpen(stillOpen))
        return;
    const TCompareSpectrum* entry = document.Comparison().Find(id);
    if (entry && SaveCombination(document, *entry, dialog.GetPathName()))
        RememberFolder(dialog);
}

void CCompareBar::keyPressEvent(QKeyEvent* event) {
    const bool isInList = focusWidget() == m_list;
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (event->key() == Qt::Key_Delete && isInList)
        Commands().Send(ID_COMPARE_REMOVE);
    else if (isEnter && isInList)
        Commands().Send(ID_COMPARE_PROPERTIES);
    else
        CDialog::keyPressEvent(event);
}

void CCompareBar::showEvent(QShowEvent* event) {
    FillCompareList();
    CDialog::showEvent(event);
}
