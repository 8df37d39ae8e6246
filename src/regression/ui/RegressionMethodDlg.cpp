#include "regression/ui/RegressionMethodDlg.h"

#include "common/UserSettings.h"
#include "periodic/ui/PeriodicTable.h"
#include "platform/Settings.h"
#include "platform/ui/PartLayout.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "platform/ui/UpDown.h"
#include "products/Ids.h"
#include "products/MethodDatabases.h"
#include "regression/FormulasText.h"
#include "regression/Ids.h"
#include "regression/MethodTexts.h"
#include "regression/ui/AccuracyControl.h"
#include "regression/ui/MethodControls.h"
#include "services/DisplayColors.h"
#include "services/ElementLabels.h"

#include <QApplication>
#include <QLayout>
#include <QLineEdit>
#include <QScreen>
#include <QTreeWidget>

const std::array<CRegressionMethodDlg::TField, 6> CRegressionMethodDlg::FIELDS = {{
    {EMethodField::MaxTerms, IDC_METHOD_MAX_TERMS},
    {EMethodField::NormMin, IDC_METHOD_NORM_MIN},
    {EMethodField::NormMax, IDC_METHOD_NORM_MAX},
    {EMethodField::IntensityMin, IDC_METHOD_INTENSITY_MIN},
    {EMethodField::IntensityMax, IDC_METHOD_INTENSITY_MAX},
    {EMethodField::Total, IDC_METHOD_TOTAL},
}};

CRegressionMethodDlg::CRegressionMethodDlg(QWidget* parent, const TServices& services, CMethodSolver& solver,
                                           bool isNew)
    : CDialog(IDD_METHOD, parent), m_services(services), m_editor(services, solver, isNew),
      m_methods(Place(IDC_METHOD_NAME, new CAnnouncingComboBox)),
      m_databases(Place(IDC_METHOD_DATABASE, new CPathComboBox)), m_plot(Place(IDC_METHOD_PLOT, new CAccuracyControl)),
      m_grid(Place(IDC_METHOD_TERM_GRID, new CTermGridCtrl)) {
    ConnectSettings();
    ConnectFields();
    ConnectMethod();
    ConnectPlot(*m_plot);
    connect(m_plot, &CAccuracyControl::DoubleClicked, this, [this] { OnAccuracyDialog(); });
    connect(m_grid, &CTermGridCtrl::ImageClicked, this, [this](int row, int column) {
        m_editor.ToggleTerm(row, column);
        Refresh();
    });
    OnChange(IDC_METHOD_ANALYTES, [this] { OnElementChosen(IDC_METHOD_ANALYTES, m_editor.Analytes()); });
    OnChange(IDC_METHOD_UNCERTIFIED, [this] { OnElementChosen(IDC_METHOD_UNCERTIFIED, m_editor.Uncertified()); });
    OnCommand(IDC_METHOD_SOLVE, [this] { OnSolve(); });
    OnCommand(IDC_METHOD_LAYOUT, [this] { ToggleLayout(); });
    OnCommand(IDC_METHOD_USE_ALL_SAMPLES, [this] {
        m_editor.UseAllSamples();
        Refresh();
    });
}

// The focus moves once more while the controls are destroyed.
CRegressionMethodDlg::~CRegressionMethodDlg() {
    disconnect(m_focusWatch);
}

template<class TKind>
void CRegressionMethodDlg::ConnectChoice(int id, std::initializer_list<std::pair<int, TKind>> texts,
                                         void (CMethodEditor::*set)(TKind)) {
    auto* box = Control<QComboBox>(id);
    for (const auto& [text, kind] : texts)
        box->addItem(QtText(LoadText(text)), static_cast<int>(kind));
    OnChange(id, [this, box, set] {
        (m_editor.*set)(static_cast<TKind>(box->currentData().toInt()));
        Refresh();
    });
}

void CRegressionMethodDlg::ConnectCheck(int id, void (CMethodEditor::*set)(bool)) {
    OnChange(id, [this, id, set] {
        (m_editor.*set)(IsChecked(id));
        Refresh();
    });
}

void CRegressionMethodDlg::ConnectSettings() {
    ConnectChoice(IDC_METHOD_INTENSITY,
                  {{IDS_METHOD_INPUT_MODEL, EEceIntensityKind::Model},
                   {IDS_METHOD_INPUT_WINDOW, EEceIntensityKind::Window},
                   {IDS_METHOD_INPUT_NET_WINDOW, EEceIntensityKind::NetWindow}},
                  &CMethodEditor::SetIntensityKind);
    ConnectChoice(IDC_METHOD_NORM,
                  {{IDS_METHOD_NORM_LIVE_TIME, NORM_LIVE_TIME},
                   {IDS_METHOD_NORM_BACKGROUND, NORM_BACKGROUND},
                   {IDS_METHOD_NORM_NET, NORM_NET},
                   {IDS_METHOD_NORM_GROSS, NORM_GROSS}},
                  &CMethodEditor::SetNormKind);
    ConnectChoice(IDC_METHOD_TYPE,
                  {{IDS_METHOD_OWN_TERM_FIRST, ERegressionType::OwnTermFirst},
                   {IDS_METHOD_FREE_CHOICE, ERegressionType::FreeChoice}},
                  &CMethodEditor::SetRegressionType);
    ConnectChoice(IDC_METHOD_FPA_MODE,
                  {{IDS_METHOD_FPA_ALL_ELEMENTS, EFpaBasis::AllElements},
                   {IDS_METHOD_FPA_PRODUCT_ELEMENTS, EFpaBasis::ProductElements},
                   {IDS_METHOD_FPA_MARKED_ELEMENTS, EFpaBasis::MarkedElements}},
                  &CMethodEditor::SetFpaMode);
    Control<QComboBox>(IDC_METHOD_FPA_INTENSITY)->addItem(QtText(LoadText(IDS_METHOD_INPUT_FPA)));
    Control<QComboBox>(IDC_METHOD_FPA_NORM)->addItem(QtText(LoadText(IDS_METHOD_NORM_LIVE_TIME)));

    ConnectCheck(IDC_METHOD_USE_FPA, &CMethodEditor::SetBasedOnFpa);
    ConnectCheck(IDC_METHOD_NORMALIZE, &CMethodEditor::SetNormalizeToTotal);
    ConnectCheck(IDC_METHOD_USE_AC, &CMethodEditor::SetACUse);
    ConnectCheck(IDC_METHOD_WEIGHTING, &CMethodEditor::SetWeighting);
    ConnectCheck(IDC_METHOD_AUTO_TERMS, &CMethodEditor::SetAutoTerms);
    ConnectCheck(IDC_METHOD_SORT, &CMethodEditor::SortGridByCoefficient);
}

void CRegressionMethodDlg::ConnectFields() {
    for (const TField& field : FIELDS)
        OnChange(field.control, [this, field] {
            m_editor.TypeField(field.field, GetText(field.control));
            Refresh();
        });
    connect(Control<CUpDown>(IDC_METHOD_MAX_TERMS_ARROWS), &CUpDown::Stepped, this, [this](int steps) {
        Report(m_editor.StepMaxTerms(steps));
        Refresh();
    });
    m_focusWatch = connect(qApp, &QApplication::focusChanged, this, &CRegressionMethodDlg::OnFocusLeft);
}

void CRegressionMethodDlg::ConnectMethod() {
    // What is typed is a new name. Qt would complete it, add it as a row, or choose the method that has it.
    m_methods->setEditable(true);
    m_methods->setCompleter(nullptr);
    m_methods->setInsertPolicy(QComboBox::NoInsert);
    disconnect(m_methods->lineEdit(), &QLineEdit::editingFinished, nullptr, nullptr);
    connect(m_methods->lineEdit(), &QLineEdit::textEdited, this,
            [this](const QString& text) { m_typedName = text.toStdString(); });
    connect(m_methods, &CAnnouncingComboBox::Opening, this, [this] { RenameMethod(); });
    connect(m_methods, &QComboBox::activated, this, &CRegressionMethodDlg::OnMethodChosen);

    connect(m_databases, &CAnnouncingComboBox::Opening, this, [this] {
        m_editor.ForgetMissingDatabases();
        FillDatabaseCombo();
    });
    OnChange(IDC_METHOD_DATABASE, [this] {
        m_editor.ChooseRecentDatabase(m_databases->currentText().toStdString());
        Refill();
    });
    OnCommand(IDC_METHOD_BROWSE, [this] { OnBrowse(); });
    OnCommand(IDC_METHOD_PERIODIC_TABLE, [this] { OnPeriodicTable(); });
}

void CRegressionMethodDlg::ConnectPlot(CAccuracyControl& plot) {
    connect(&plot, &CAccuracyControl::SampleClicked, this, [this, &plot](const std::string& sample) {
        m_editor.ToggleSample(sample);
        plot.SetData(m_editor.AccuracyData());
        Refresh();
    });
}

bool CRegressionMethodDlg::OnInitDialog() {
    m_plot->SetAccuracyColours(ReadDisplayColors(m_services.settings));
    Control(IDC_METHOD_SORT)->setToolTip(QtText(LoadText(IDS_METHOD_SORT_TIP)));
    SetText(IDC_METHOD_TOTAL_UNIT, GetUnitTitle(m_editor.Product().GetMeasurementUnit()));
    for (const int label : {IDC_METHOD_INPUT_GROUP, IDC_METHOD_REGRESSION_GROUP, IDC_METHOD_TERMS_TITLE})
        m_labelFormats[label] = GetText(label);
    SetChecked(IDC_METHOD_SORT, Get(m_services.settings, SORT_COEFFICIENTS));
    m_editor.SortGridByCoefficient(IsChecked(IDC_METHOD_SORT));
    m_showCoefficients = Get(m_services.settings, SHOW_COEFFICIENTS);
    ShowLayout();
    Refill();
    FocusOn(IDOK);
    return false;
}

// A text is checked when the user goes on to another control than Cancel. The check waits until the click or key that
// moved the focus has been dealt with, because it may open a message.
void CRegressionMethodDlg::OnFocusLeft(const QWidget* left, const QWidget* entered) {
    if (m_isReturningFocus || !left || !entered || entered->window() != this || entered == Control(IDCANCEL))
        return;
    const auto field = std::ranges::find(FIELDS, left, [this](const TField& row) { return Control(row.control); });
    if (field == FIELDS.end() && left != m_methods)
        return;
    const auto check = [this, field, left] {
        if (!isVisible() || focusWidget() == left) // closed, or brought back by an error
            return;
        if (field == FIELDS.end())
            RenameMethod();
        else if (Report(m_editor.CommitField(field->field)))
            Refresh();
    };
    QMetaObject::invokeMethod(this, check, Qt::QueuedConnection);
}

// True when there is no error.
bool CRegressionMethodDlg::Report(const std::optional<TFieldError>& error) {
    if (error) {
        // The field that loses the focus is not checked: two wrong ones would take it from each other without end.
        m_isReturningFocus = true;
        FocusOn(std::ranges::find(FIELDS, error->field, &TField::field)->control);
        m_isReturningFocus = false;
        m_services.questions.Tell(error->message);
    }
    return !error;
}

// False when a typed name is refused.
bool CRegressionMethodDlg::RenameMethod() {
    const std::optional<std::string> name = std::exchange(m_typedName, std::nullopt);
    if (!name)
        return true;
    const bool isRenamed = m_editor.RenameMethod(*name);
    FillMethodCombo();
    Refresh();
    if (!isRenamed)
        FocusOn(IDC_METHOD_NAME);
    return isRenamed;
}

bool CRegressionMethodDlg::CommitTypedTexts() {
    if (!RenameMethod() || !Report(m_editor.CommitFields()))
        return false;
    const std::optional<TFieldError> window = m_editor.CheckWindows();
    if (window)
        Refresh(); // shows the element
    return Report(window);
}

void CRegressionMethodDlg::OnElementChosen(int list, const std::vector<TElementIndex>& elements) {
    const QModelIndexList rows = Control<QTreeWidget>(list)->selectionModel()->selectedRows();
    if (!rows.empty() && elements[rows.front().row()] == m_editor.SelectedElement())
        return;
    const std::optional<TFieldError> error =
        rows.empty() ? std::nullopt : m_editor.SelectElement(elements[rows.front().row()]);
    if (!rows.empty() && !error)
        return Refresh();
    // The list cannot go back to the selected element while it is still dealing with the click.
    const auto goBack = [this] {
        ShowSelection();
        if (isVisible() && !qobject_cast<QLineEdit*>(focusWidget()))
            Report(m_editor.CommitFields());
    };
    QMetaObject::invokeMethod(this, goBack, Qt::QueuedConnection);
}

void CRegressionMethodDlg::OnMethodChosen(int row) {
    // Taken by its row, which a pending new name does not change.
    if (CommitTypedTexts())
        m_editor.SwitchMethod(m_editor.Product().Methods()[row].Name);
    Refill();
}

void CRegressionMethodDlg::OnSolve() {
    if (!CommitTypedTexts())
        return;
    if (m_editor.Solve())
        FocusOn(IDOK);
    Refresh();
}

void CRegressionMethodDlg::OnBrowse() {
    CSafeFileDialog files(EFileDialog::Open, "mdb", GetDatabasePath(m_editor.Method()),
                          LoadText(IDS_REFERENCE_DATABASE_FILTER), this);
    while (files.DoModal() == IDOK && !m_editor.MakeDatabaseCurrent(files.GetPathName()))
        if (!m_services.questions.Confirm(
                Harmless({IDS_METHOD_BROWSED_DATABASE_UNUSABLE, {files.GetPathName().string()}})))
            break;
    Refill();
}

// The elements of the product stay as they are, whatever is selected in the table.
void CRegressionMethodDlg::OnPeriodicTable() {
    const TElementSelection table = ChooseElements(this, m_services, m_services.elementSelection.elements);
    if ((table.linesEdited || table.chemistryEdited) && !m_editor.OnReferenceDataChanged())
        return Close(IDCANCEL);
    Refill();
}

void CRegressionMethodDlg::OnAccuracyDialog() {
    const std::optional<TElementIndex> analyte = m_editor.SelectedAnalyte();
    if (!analyte || !m_editor.Method().IsCalibrated())
        return;
    const auto labelOf = [this](int32_t number) { return GetElementLabel(m_services, number); };
    const TAnalyteFit* fit = m_editor.SelectedFit();
    const bool usesFpa = m_editor.Method().BaseModelOnFpaResults;
    CAccuracyControlDlg dialog(
        this, SafeFormat("%s: %s", GetText(IDC_METHOD_ACCURACY_GROUP), labelOf(analyte->AtomicNumber())),
        FormatRegressionFormula(analyte->AtomicNumber(), fit ? fit->terms : std::vector<TEceCell>(), usesFpa, labelOf),
        usesFpa);
    dialog.Plot().SetData(m_editor.AccuracyData());
    ConnectPlot(dialog.Plot());
    dialog.DoModal();
}

void CRegressionMethodDlg::ToggleLayout() {
    m_showCoefficients = !m_showCoefficients;
    ShowLayout();
    RefreshTermGrid();
    SettleLayouts(*this);
    const QRect area = screen()->availableGeometry();
    const int frame = frameGeometry().height() - height();
    resize(width(), std::min(sizeHint().height(), area.height() - frame));
    if (const int below = frameGeometry().bottom() - area.bottom(); below > 0)
        move(x(), std::max(y() - below, area.top()));
}

void CRegressionMethodDlg::OnOK() {
    if (!CommitTypedTexts())
        return;
    m_editor.Accept();
    Close(IDOK);
}

void CRegressionMethodDlg::OnCancel() {
    m_editor.Cancel();
    Close(IDCANCEL);
}

void CRegressionMethodDlg::Close(int result) {
    // If these cannot be stored, the window merely opens as it did before.
    (void)Set(m_services.settings, SORT_COEFFICIENTS, IsChecked(IDC_METHOD_SORT));
    (void)Set(m_services.settings, SHOW_COEFFICIENTS, m_showCoefficients);
    EndDialog(result);
}
