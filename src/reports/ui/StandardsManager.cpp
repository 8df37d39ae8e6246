#include "reports/ui/StandardsManager.h"

#include "common/ui/BalloonMsg.h"
#include "common/ui/HotEdit.h"
#include "periodic/ui/PeriodicTable.h"
#include "platform/ui/QtText.h"
#include "products/ProductSession.h"
#include "reports/Ids.h"
#include "reports/ReportSettings.h"
#include "reports/ui/Lists.h"
#include "services/AccessRights.h"

#include <QComboBox>
#include <QHeaderView>
#include <QShortcut>

using enum CStandardsEditor::EColumn;

CCStdManagerDialog::CCStdManagerDialog(QWidget* parent, const TServices& services, CSpecStandardStore& store,
                                       CProduct& product)
    : CDialog(IDD_STANDARDS_MANAGER, parent), m_services(services), m_store(store), m_product(product),
      m_editor(store, product.Settings().Store()), m_standards(*Control<QTreeWidget>(IDC_STANDARDS_LIST)),
      m_limits(*Control<QTreeWidget>(IDC_STANDARDS_LIMITS)), m_markings(*Control<QTreeWidget>(IDC_STANDARDS_MARKINGS)),
      m_titleEditor(new CHotEdit(m_standards)), m_limitEditor(new CHotEdit(m_limits, {COLUMN_PASSED, COLUMN_FAILED})),
      m_markingEditor(new CHotEdit(m_markings, {COLUMN_MARKING})) {
    setWindowTitle(windowTitle() + QtText(": " + product.GetName()));
    m_standards.setHeaderHidden(true);
    SetListColumns(m_markings, {LoadText(IDS_MARKING_CASE), LoadText(IDS_MARKING_TEXT)});
    for (const TUnit& unit : GetUnitTable().Units())
        Control<QComboBox>(IDC_STANDARDS_UNIT)->addItem(QtText(unit.listName));
    ShowStandards();
    ShowStandard();
    m_limits.header()->setSectionResizeMode(QHeaderView::Stretch);
    m_limits.header()->setSectionResizeMode(COLUMN_ELEMENT, QHeaderView::ResizeToContents);
    m_markings.header()->setSectionResizeMode(QHeaderView::Stretch);
    m_markings.header()->setSectionResizeMode(COLUMN_CASE, QHeaderView::ResizeToContents);

    // The list is still busy with the click when it tells of it.
    connect(
        &m_standards, &QTreeWidget::itemSelectionChanged, this, [this] { FollowSelection(); }, Qt::QueuedConnection);
    new QShortcut(
        Qt::Key_Insert, &m_standards, this, [this] { Add(); }, Qt::WidgetShortcut);
    new QShortcut(
        Qt::Key_Delete, &m_standards, this, [this] { Delete(); }, Qt::WidgetShortcut);
    // Enter ends the visit and does not begin to rename.
    for (const Qt::Key enter : {Qt::Key_Return, Qt::Key_Enter})
        new QShortcut(
            enter, &m_standards, this,
            [this] {
                FollowSelection();
                OnOK();
            },
            Qt::WidgetShortcut);
    OnCommand(IDC_STANDARDS_ADD, [this] { Add(); });
    OnCommand(IDC_STANDARDS_DELETE, [this] { Delete(); });
    OnCommand(IDC_STANDARDS_ELEMENTS, [this] { ChooseLimitElements(); });
    OnChange(IDC_STANDARDS_UNIT, [this] {
        FinishEditing();
        m_editor.Draft().unit = GetUnitTable().Units()[GetIndex(IDC_STANDARDS_UNIT)].symbol;
        ShowLimits();
    });
    OnChange(IDC_STANDARDS_PRECISION, [this] {
        FinishEditing();
        m_editor.Draft().precision = GetIndex(IDC_STANDARDS_PRECISION);
    });
    OnChange(IDC_STANDARDS_CHOSEN, [this] {
        // The first item is "None"; behind the last standard may stand one that is missing.
        if (const int index = GetIndex(IDC_STANDARDS_CHOSEN) - 1; index < std::ssize(m_editor.Store().Entries()))
            m_editor.Choose(index);
        ShowChoice();
    });
    ConnectEditors();
}

void CCStdManagerDialog::ConnectEditors() {
    // A title is edited only in the row of the shown standard.
    connect(m_titleEditor, &CHotEdit::Activated, this, [this](QTreeWidgetItem* row) {
        FollowSelection();
        if (m_standards.indexOfTopLevelItem(row) == m_editor.Current())
            m_titleEditor->Edit(*row, 0);
    });
    connect(m_titleEditor, &CHotEdit::Committed, this, [this](QTreeWidgetItem* row, int, const QString& before) {
        if (row->text(0) != before)
            Rename(row->text(0).toStdString());
    });

    connect(m_limitEditor, &CHotEdit::Activated, this,
            [this](QTreeWidgetItem* row, int column) { m_limitEditor->Edit(*row, column); });
    connect(m_limitEditor, &CHotEdit::Committed, this, [this](QTreeWidgetItem* row, int column) {
        CStandardsEditor::TLimitsRow& limits = m_editor.Draft().limits[m_limits.indexOfTopLevelItem(row)];
        (column == COLUMN_PASSED ? limits.passed : limits.failed) = row->text(column).toStdString();
    });

    connect(m_markingEditor, &CHotEdit::Activated, this,
            [this](QTreeWidgetItem* row, int column) { m_markingEditor->Edit(*row, column); });
    connect(m_markingEditor, &CHotEdit::Committed, this, [this](QTreeWidgetItem* row) {
        m_editor.Draft().markings[m_markings.indexOfTopLevelItem(row)] = row->text(COLUMN_MARKING).toStdString();
    });
}

bool CCStdManagerDialog::OnInitDialog() {
    FocusOn(IDC_STANDARDS_LIST);
    return false;
}

void CCStdManagerDialog::ShowStandards() {
    std::vector<TStringList> rows;
    for (const TSpecStandardEntry& entry : m_editor.Store().Entries())
        rows.push_back({entry.standard.title});
    FillList(m_standards, rows);
    SelectRow(m_standards, m_editor.Current());
    ShowChoice();
}

void CCStdManagerDialog::ShowChoice() {
    QComboBox& choice = *Control<QComboBox>(IDC_STANDARDS_CHOSEN);
    choice.clear();
    choice.addItem(QtText(LoadText(IDS_STANDARD_NONE)));
    for (const TSpecStandardEntry& entry : m_editor.Store().Entries())
        choice.addItem(QtText(entry.standard.title));
    const std::string& title = m_editor.ChosenTitle();
    const bool isMissing = !title.empty() && m_editor.Chosen() == CStandardsEditor::NONE;
    if (isMissing)
        choice.addItem(QtText(SafeFormat(LoadText(IDS_STANDARD_MISSING), title)));
    choice.setCurrentIndex(isMissing ? choice.count() - 1 : m_editor.Chosen() + 1);
}

void CCStdManagerDialog::ShowStandard() {
    const TSpecStandardEntry* entry = m_editor.CurrentEntry();
    const CStandardsEditor::TDraft& draft = m_editor.Draft();
    Enable({IDC_STANDARDS_DELETE, IDC_STANDARDS_TITLE, IDC_STANDARDS_ELEMENTS, IDC_STANDARDS_LIMITS, IDC_STANDARDS_UNIT,
            IDC_STANDARDS_PRECISION, IDC_STANDARDS_MARKINGS},
           entry && !entry->readOnly);
    const std::string title = entry ? entry->standard.title : "";
    SetText(IDC_STANDARDS_TITLE,
            entry && entry->readOnly ? SafeFormat(LoadText(IDS_READ_ONLY_STANDARD), title) : title);
    SetText(IDC_STANDARDS_UNIT, GetUnitTable().ListNameOf(draft.unit));
    SetText(IDC_STANDARDS_PRECISION, entry ? std::to_string(draft.precision) : "");
    ShowLimits();

    std::vector<TStringList> rows;
    for (size_t i = 0; entry && i < draft.markings.size(); i++)
        rows.push_back({TSpecStandard::MarkingLabel(i), draft.markings[i]});
    FillList(m_markings, rows);
}

void CCStdManagerDialog::ShowLimits() {
    const TUnit* unit = GetUnitTable().FindUnit(m_editor.Draft().unit);
    SetListColumns(m_limits, {LoadText(IDS_LIMITS_ELEMENT), unit ? unit->passedCaption : LoadText(IDS_ACCEPTED_VALUES),
                              unit ? unit->failedCaption : LoadText(IDS_REJECTED_VALUES)});
    const auto label = ElementLabels(m_services);
    std::vector<TStringList> rows;
    for (const auto& [number, passed, failed] : m_editor.Draft().limits)
        rows.push_back({label(number), passed, failed});
    FillList(m_limits, rows);
}

bool CCStdManagerDialog::Accept(const std::optional<CStandardsEditor::TFault>& fault) {
    if (!fault)
        return true;
    SelectRow(m_standards, m_editor.Current());
    if (QTreeWidgetItem* row = m_limits.topLevelItem(fault->row))
        ShowListCellError(m_limits, *row, fault->column, {fault->text, {row->text(COLUMN_ELEMENT).toStdString()}});
    else
        m_services.questions.Tell(fault->refusal);
    return false;
}

void CCStdManagerDialog::FinishEditing() {
    for (CHotEdit* editor : {m_titleEditor, m_limitEditor, m_markingEditor})
        editor->Commit();
}

void CCStdManagerDialog::FollowSelection() {
    const int row = SelectedRow(m_standards);
    if (row == m_editor.Current())
        return;
    if (row < 0 || m_titleEditor->IsEditing())
        return SelectRow(m_standards, m_editor.Current());
    FinishEditing();
    if (Accept(m_editor.Select(row)))
        ShowStandard();
}

void CCStdManagerDialog::Add() {
    FinishEditing();
    if (!Accept(m_editor.Add()))
        return;
    ShowStandards();
    ShowStandard();
    m_titleEditor->Edit(*m_standards.currentItem(), 0); // the first thing to change in a new one
}

void CCStdManagerDialog::Delete() {
    FinishEditing();
    const TSpecStandardEntry* entry = m_editor.CurrentEntry();
    if (!entry || !m_services.questions.Confirm({IDS_ASK_DELETE_STANDARD, {entry->standard.title}}))
        return;
    if (const TStatus deleted = m_editor.Delete(); !deleted)
        return m_services.questions.Tell(deleted.Error());
    ShowStandards();
    ShowStandard();
}

void CCStdManagerDialog::Rename(const std::string& title) {
    const TStatus renamed = m_editor.Rename(title);
    ShowStandards();
    ShowStandard();
    if (!renamed)
        m_services.questions.Tell(renamed.Error());
}

void CCStdManagerDialog::ChooseLimitElements() {
    FinishEditing();
    TElementList elements = m_editor.Elements();
    if (!EditElementListInPeriodicTable(this, m_services, elements, ELEMENT_COUNT))
        return;
    m_editor.SetElements(elements);
    ShowLimits();
}

void CCStdManagerDialog::OnOK() {
    FinishEditing();
    if (!Accept(m_editor.CommitCurrent()))
        return;
    UpdateProducts();
    m_store = m_editor.Store();
    m_store.SaveStandardsFolder(m_services.questions);
    CDialog::OnOK();
}

// The product gets the chosen standard, the others the new title of theirs.
void CCStdManagerDialog::UpdateProducts() {
    CProductRegistry& registry = m_services.products.Registry();
    for (CProduct& product : registry.Products()) {
        CPropertyStore& settings = product.Settings().Store();
        const std::string former = m_store.GetReportStandardTitle(settings);
        const std::string title = &product == &m_product ? m_editor.ChosenTitle() : m_editor.TitleNow(former);
        if (title == former)
            continue;
        CSpecStandardStore::SelectReportStandard(title, settings);
        m_services.products.Folder().SaveProduct(product, registry);
    }
}

bool RunStandardsManager(QWidget* parent, const TServices& services, CSpecStandardStore& store, CProduct& product) {
    return services.rights.CheckProductRight() &&
           CCStdManagerDialog(parent, services, store, product).DoModal() == IDOK;
}
