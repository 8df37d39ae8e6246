#include "regression/ui/RegressionDlg.h"

#include "analysis/AnalysisJob.h"
#include "common/Ids.h"
#include "common/UserSettings.h"
#include "common/ui/ClipboardText.h"
#include "common/ui/HotEdit.h"
#include "document/Ids.h"
#include "options/ui/OptionsDialog.h"
#include "periodic/ui/PeriodicTable.h"
#include "platform/Files.h"
#include "platform/ui/Application.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/NoticeDialogs.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "regression/Ids.h"
#include "regression/ProductSamples.h"
#include "regression/ui/FitCoeffsDialog.h"
#include "regression/ui/MethodWindow.h"
#include "regression/ui/RegressionFormulasDialog.h"
#include "results/UnitTable.h"

#include <QAbstractButton>
#include <QApplication>
#include <QClipboard>
#include <QComboBox>
#include <QHeaderView>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QTreeWidget>

static constexpr int MOST_DECIMALS = 6;

struct TListKey {
    int list;
    Qt::Key key;
    int button;
};

static constexpr TListKey LIST_KEYS[] = {
    {IDC_REGRESSION_PRODUCTS, Qt::Key_Insert, IDC_REGRESSION_NEW_PRODUCT},
    {IDC_REGRESSION_PRODUCTS, Qt::Key_Delete, IDC_REGRESSION_DELETE_PRODUCT},
    {IDC_REGRESSION_METHODS, Qt::Key_Insert, IDC_REGRESSION_NEW_METHOD},
    {IDC_REGRESSION_METHODS, Qt::Key_Delete, IDC_REGRESSION_DELETE_METHOD},
    {IDC_REGRESSION_SAMPLES, Qt::Key_Insert, IDC_REGRESSION_ADD_SAMPLES},
    {IDC_REGRESSION_SAMPLES, Qt::Key_Delete, IDC_REGRESSION_DELETE_SAMPLE},
};

static bool WarnOfMissingErrors(const std::string& text) {
    CCustomWarningDlg warning(text, Application().FrontWindow());
    warning.DoModal();
    return warning.IsBoxChecked();
}

CRegressionDlg::CRegressionDlg(QWidget* parent, const TServices& services, AlloyDbList& alloys)
    : CDialog(IDD_REGRESSION, parent), m_services(services), m_alloys(alloys), m_editor(services, WarnOfMissingErrors),
      m_productList(*Control<QTreeWidget>(IDC_REGRESSION_PRODUCTS)),
      m_methodList(*Control<QTreeWidget>(IDC_REGRESSION_METHODS)),
      m_sampleList(*Control<QTreeWidget>(IDC_REGRESSION_SAMPLES)),
      m_analyteList(*Control<QTreeWidget>(IDC_REGRESSION_ANALYTES)),
      m_editCaption(Control<QAbstractButton>(IDC_REGRESSION_EDIT_METHOD)->text().toStdString()) {
    DeclareCommands();
    DeclareHandheldCommands();
    FollowSelection(m_productList, &CProductEditor::SelectProduct);
    FollowSelection(m_methodList, &CProductEditor::SelectMethod);
    FollowSelection(m_sampleList, &CProductEditor::SelectSample);

    MakeEditable(
        m_productList, {}, [this](auto&) { return m_editor.Abilities().edit; },
        [this](int, int, const std::string& name) { return m_editor.RenameProduct(std::string(TrimText(name))); });
    MakeEditable(
        m_methodList, {}, [this](auto&) { return m_editor.Abilities().renameOrDeleteMethod; },
        [this](int, int, const std::string& name) { return m_editor.RenameMethod(std::string(TrimText(name))); });
    MakeEditable(m_analyteList, {COLUMN_CONCENTRATION, COLUMN_ERROR}, std::bind_front(&CRegressionDlg::IsAnalyte, this),
                 [this](int row, int column, const std::string& text) {
                     return m_editor.EditCertifiedValue(
                         row, column == COLUMN_ERROR ? ECertified::Error : ECertified::Concentration, text);
                 });

    m_analyteList.setAlternatingRowColors(true);
    m_analyteList.installEventFilter(this);
    m_analyteList.header()->setSectionsClickable(true);
    connect(m_analyteList.header(), &QHeaderView::sectionClicked, this, [this](int column) {
        if (column == COLUMN_LABEL)
            Run([this] { m_editor.ToggleRowOrder(); });
    });
    connect(QApplication::clipboard(), &QClipboard::dataChanged, this, &CRegressionDlg::UpdatePasteButton);
}

void CRegressionDlg::DeclareCommands() {
    OnAction(IDC_REGRESSION_NEW_PRODUCT, [this] { OnNewProduct(); });
    OnAction(IDC_REGRESSION_COPY_PRODUCT, [this] {
        if (m_editor.CopyProduct())
            EditNewName();
    });
    OnAction(IDC_REGRESSION_DELETE_PRODUCT, [this] { m_editor.DeleteProduct(); });
    OnAction(IDC_REGRESSION_ELEMENTS, [this] {
        m_editor.ChooseElements(
            [this](const TElementList& elements) { return ChooseElements(this, m_services, elements); });
    });
    OnAction(IDC_REGRESSION_OPTIONS, [this] { ShowOptionsDialog(this, m_services, m_alloys, EOptionPages::Product); });

    OnAction(IDC_REGRESSION_NEW_METHOD, [this] { OnNewMethod(); });
    OnAction(IDC_REGRESSION_EDIT_METHOD, [this] { OnEditMethod(); });
    OnAction(IDC_REGRESSION_DELETE_METHOD, [this] { m_editor.DeleteMethod(); });
    OnAction(IDC_REGRESSION_SOLVE, [this] {
        m_editor.Solve();
        FocusOn(IDOK);
    });
    OnAction(IDC_REGRESSION_FIT_COEFFICIENTS,
             [this] { CFitCoeffsDialog(this, m_services, m_editor.Solver()).DoModal(); });

    OnAction(IDC_REGRESSION_ADD_SAMPLES, [this] { OnAddSamples(); });
    OnAction(IDC_REGRESSION_DELETE_SAMPLE, [this] { m_editor.DeleteSample(); });
    OnAction(IDC_REGRESSION_DELETE_ALL_SAMPLES, [this] { m_editor.DeleteAllSamples(); });
    OnAction(IDC_REGRESSION_SET_REFERENCE, [this] { OnSetReferenceSample(); });
    OnAction(IDC_REGRESSION_REMOVE_REFERENCE, [this] { m_editor.RemoveReferenceSample(); });

    OnAction(IDC_REGRESSION_PASTE, [this] {
        if (const std::optional<std::string> text = GetClipboardText(); text && m_editor.CanPaste(*text))
            m_editor.Paste(*text);
    });
    OnAction(IDC_REGRESSION_IMPORT, [this] { m_editor.ImportSamples(m_alloys); });
    OnAction(IDC_REGRESSION_EDIT_CERTIFICATES, [this] { EditProductSamplesDatabase(m_alloys); });

    OnChange(IDC_REGRESSION_UNIT, [this] {
        Run([this, row = GetIndex(IDC_REGRESSION_UNIT)] { m_editor.SetUnit(GetUnitTable().Units().at(row).symbol); });
    });
    OnChange(IDC_REGRESSION_PRECISION, [this] {
        Run([this, decimals = GetIndex(IDC_REGRESSION_PRECISION)] { m_editor.SetReportPrecision(decimals); });
    });
}

bool CRegressionDlg::OnInitDialog() {
    for (const TUnit& unit : GetUnitTable().Units())
        Control<QComboBox>(IDC_REGRESSION_UNIT)->addItem(QtText(unit.listName));
    for (int decimals = 0; decimals <= MOST_DECIMALS; decimals++)
        Control<QComboBox>(IDC_REGRESSION_PRECISION)->addItem(QString::number(decimals));
    RestoreAnalyteColumnWidths();
    Refresh();
    return true;
}

void CRegressionDlg::OnOK() {
    bool mayLeave = false;
    Run([&] { mayLeave = m_editor.MayLeaveProduct(); });
    if (!mayLeave)
        return;
    SaveAnalyteColumnWidths();
    EndDialog(IDOK);
}

// The order of edits, choices and commands.

void CRegressionDlg::OnAction(int id, TAction action) {
    OnCommand(id, [this, id, action = std::move(action)] {
        Run([&] {
            if (Control(id)->isEnabled()) // what has waited may have changed that
                action();
        });
    });
}

void CRegressionDlg::FollowSelection(QTreeWidget& list, void (CProductEditor::*select)(const std::string&)) {
    list.setHeaderHidden(true);
    list.installEventFilter(this);
    connect(&list, &QTreeWidget::itemSelectionChanged, this, [this, &list, select] {
        if (m_isFilling || m_isRunning)
            return;
        if (const QList<QTreeWidgetItem*> selected = list.selectedItems(); selected.empty())
            m_choice = [] {}; // the list gets its selection back
        else
            m_choice =
                std::bind_front(select, &m_editor, selected.front()->data(0, Qt::UserRole).toString().toStdString());
        PostWaiting();
    });
}

void CRegressionDlg::MakeEditable(QTreeWidget& list, std::vector<int> columns,
                                  std::function<bool(QTreeWidgetItem&)> mayEdit,
                                  std::function<bool(int, int, const std::string&)> store) {
    CHotEdit* edit = m_edits[&list] = new CHotEdit(list, std::move(columns));
    connect(edit, &CHotEdit::Activated, this, [=, this, &list](QTreeWidgetItem*, int column) {
        QTreeWidgetItem* item = RunWaiting() ? list.currentItem() : nullptr;
        if (item && mayEdit(*item))
            edit->Edit(*item, column);
    });
    connect(edit, &CHotEdit::Committed, this, [=, this, &list](QTreeWidgetItem* item, int column) {
        m_endedEdit = [=, this, &list, row = list.indexOfTopLevelItem(item), text = item->text(column).toStdString()] {
            const bool isStored = store(row, column, text);
            Refresh();
            if (QTreeWidgetItem* refused = isStored ? nullptr : list.topLevelItem(row)) {
                list.setCurrentItem(refused);
                edit->Edit(*refused, column);
            }
            return isStored;
        };
        PostWaiting();
    });
}

void CRegressionDlg::PostWaiting() {
    QMetaObject::invokeMethod(
        this,
        [this] {
            if (m_endedEdit || m_choice)
                RunWaiting();
        },
        Qt::QueuedConnection);
}

bool CRegressionDlg::RunWaiting() {
    if (m_isRunning)
        return false;
    for (const auto& [list, edit] : m_edits)
        edit->Commit();
    const QScopedValueRollback running(m_isRunning, true);
    const std::function<bool()> endedEdit = std::exchange(m_endedEdit, nullptr);
    const TAction choice = std::exchange(m_choice, nullptr);
    if (endedEdit && !endedEdit())
        return false;
    if (choice) {
        choice();
        Refresh();
    }
    return true;
}

void CRegressionDlg::Run(const TAction& action) {
    if (!RunWaiting())
        return;
    const QScopedValueRollback running(m_isRunning, true);
    action();
    Refresh();
}

// Keys.

static bool BeginsNumber(const QString& typed) {
    return typed.size() == 1 && QStringLiteral("0123456789.,").contains(typed);
}

bool CRegressionDlg::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress)
        return CDialog::eventFilter(watched, event);
    const auto& press = static_cast<QKeyEvent&>(*event);
    if (watched == &m_analyteList && BeginsNumber(press.text()))
        return TypeConcentration(press.text());
    int button = watched == &m_analyteList && press.matches(QKeySequence::Paste) ? IDC_REGRESSION_PASTE : 0;
    for (const TListKey& row : LIST_KEYS)
        if (watched == Control(row.list) && press.key() == row.key && !(press.modifiers() & ~Qt::KeypadModifier))
            button = row.button;
    if (button)
        Control<QAbstractButton>(button)->click(); // a grey one does nothing
    return button != 0;
}

// Some desktops tell only the active window what the clipboard holds.
void CRegressionDlg::changeEvent(QEvent* event) {
    CDialog::changeEvent(event);
    if (event->type() == QEvent::ActivationChange && isActiveWindow())
        UpdatePasteButton();
}

// Commands that open other windows.

void CRegressionDlg::OnNewProduct() {
    if (!m_editor.NewProduct())
        return;
    Refresh();
    CDoNotShowAgainDialog(this, IDD_DO_NOT_SHOW_NOTICE, {IDS_DATABASE_COPY_CREATED, {}, EIcon::Information},
                          "copy_of_db_created", true)
        .DoModal();
    EditNewName();
}

// The first thing to change in a new product. Queued, because the lists are filled anew after every command.
void CRegressionDlg::EditNewName() {
    QMetaObject::invokeMethod(
        this,
        [this] {
            if (QTreeWidgetItem* row = m_productList.currentItem(); row && !m_isRunning && m_editor.Abilities().edit)
                m_edits.at(&m_productList)->Edit(*row, 0);
        },
        Qt::QueuedConnection);
}

void CRegressionDlg::OnNewMethod() {
    m_editor.NewMethod([this] {
        const TMethodWindowResult result = ShowMethodWindow(this, m_services, m_editor.Solver(), true);
        return result.accepted || result.methodSwitched;
    });
}

void CRegressionDlg::OnEditMethod() {
    if (const CProductMethod& method = *m_editor.Method(); method.UsesEceRegression())
        CRegressionFormulasDialog(this, *method.EceRegression, method.ACUse, method.ACCoeffs).DoModal();
    else
        m_editor.EditMethod([this] { ShowMethodWindow(this, m_services, m_editor.Solver(), false); });
}

std::vector<std::filesystem::path> CRegressionDlg::ChooseSpectrumFiles(bool several) {
    CSafeFileDialog dialog(several ? EFileDialog::OpenSeveral : EFileDialog::Open, "",
                           Get(m_services.settings, LAST_SAMPLE_FILE), LoadText(IDS_OPEN_SPECTRA_FILTER), this);
    if (dialog.DoModal() != IDOK)
        return {};
    (void)Set(m_services.settings, LAST_SAMPLE_FILE, dialog.GetPathName()); // only a convenience
    return dialog.GetPathNames();
}

void CRegressionDlg::OnAddSamples() {
    m_editor.AddSamples(ChooseSpectrumFiles(true));
}

void CRegressionDlg::OnSetReferenceSample() {
    if (const std::vector<std::filesystem::path> files = ChooseSpectrumFiles(false); !files.empty())
        m_editor.SetReferenceSample(files.front());
}

// The table of the certificate.

// As in a spreadsheet, what begins a number begins a new value in the current cell.
bool CRegressionDlg::TypeConcentration(const QString& text) {
    CHotEdit& edit = *m_edits.at(&m_analyteList);
    QTreeWidgetItem* row = !edit.IsEditing() && RunWaiting() ? m_analyteList.currentItem() : nullptr;
    if (!row || !row->isSelected() || !IsAnalyte(*row))
        return false;
    edit.Edit(*row, m_analyteList.currentColumn() == COLUMN_ERROR ? COLUMN_ERROR : COLUMN_CONCENTRATION);
    edit.Type(text);
    return true;
}

// The last row is their total.
bool CRegressionDlg::IsAnalyte(QTreeWidgetItem& row) const {
    return m_editor.Sample() && m_analyteList.indexOfTopLevelItem(&row) < std::ssize(m_editor.Product()->GetElements());
}

static std::string WidthName(int column) {
    return SafeFormat("Analytes Column%d width", column);
}

void CRegressionDlg::RestoreAnalyteColumnWidths() {
    for (int column = 0; column < COLUMN_COUNT; column++)
        if (const int width = m_services.settings.GetInt(REGRESSION_SECTION, WidthName(column)); width > 0)
            RestoreColumnWidth(m_analyteList, column, width);
}

void CRegressionDlg::SaveAnalyteColumnWidths() {
    const CSettings::CGroup group(m_services.settings);
    for (int column = 0; column < COLUMN_COUNT; column++)
        (void)m_services.settings.SetInt(REGRESSION_SECTION, WidthName(column), m_analyteList.columnWidth(column));
}
