#include "reports/ui/UserFieldsDialog.h"

#include "common/Paths.h"
#include "common/UserSettings.h"
#include "common/ui/BalloonMsg.h"
#include "platform/ui/DialogItems.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "reports/Ids.h"
#include "reports/ui/Lists.h"
#include "services/AccessRights.h"

#include <QComboBox>
#include <QLineEdit>
#include <QShortcut>

CUserFieldsDataDialog::CUserFieldsDataDialog(QWidget* parent, const TServices& services, std::string productName,
                                             TUserFields& definitions)
    : CDialog(IDD_USER_FIELDS, parent), m_services(services), m_productName(std::move(productName)),
      m_definitions(definitions), m_editor(definitions), m_list(*Control<QTreeWidget>(IDC_FIELDS_LIST)) {
    setWindowTitle(QtText(SafeFormat(LoadText(IDS_USER_FIELDS_TITLE), m_productName)));
    SetCaption(IDC_FIELDS_HEADING, SafeFormat(LoadText(IDS_USER_FIELDS_HEADING), MAX_USER_FIELDS));
    m_list.setHeaderHidden(true);
    const TComboItem types[] = {{IDS_USER_FIELD_TEXT, static_cast<int32_t>(EUserFieldType::Text)},
                                {IDS_USER_FIELD_NUMBER, static_cast<int32_t>(EUserFieldType::Real)}};
    FillComboBox(*Control<QComboBox>(IDC_FIELDS_TYPE), types);
    Control<QLineEdit>(IDC_FIELDS_NAME)->setMaxLength(USER_FIELD_NAME_LIMIT);
    QSizePolicy keepsItsRoom = Control(IDC_FIELDS_EDITOR)->sizePolicy();
    keepsItsRoom.setRetainSizeWhenHidden(true);
    Control(IDC_FIELDS_EDITOR)->setSizePolicy(keepsItsRoom);

    // The list is still busy with the click when it tells of it.
    connect(
        &m_list, &QTreeWidget::itemSelectionChanged, this, [this] { FollowSelection(); }, Qt::QueuedConnection);
    const auto editName = [this] { FocusOn(IDC_FIELDS_NAME); };
    connect(&m_list, &QTreeWidget::itemDoubleClicked, this, editName, Qt::QueuedConnection);
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
        new QShortcut(key, &m_list, this, editName, Qt::WidgetShortcut);
    OnChange(IDC_FIELDS_NAME, [this] {
        if (QTreeWidgetItem* item = m_list.topLevelItem(static_cast<int>(m_editor.Edited())))
            item->setText(0, QtText(GetText(IDC_FIELDS_NAME)));
    });
    OnChange(IDC_FIELDS_VALUES, [this] {
        if (GetText(IDC_FIELDS_VALUES).empty())
            SetChecked(IDC_FIELDS_VALUES_ONLY, false);
        UpdateButtons();
    });
    for (const int id : {IDC_FIELDS_SAMPLE_NAME, IDC_FIELDS_COMMENT})
        OnCommand(id, [this] {
            m_editor.ShowSampleFields(IsChecked(IDC_FIELDS_SAMPLE_NAME), IsChecked(IDC_FIELDS_COMMENT));
            UpdateButtons();
        });
    OnCommand(IDC_FIELDS_ADD, [this] { Add(); });
    OnCommand(IDC_FIELDS_DELETE, [this] {
        m_editor.Delete();
        ShowDefinitions();
    });
    OnCommand(IDC_FIELDS_UP, [this] { Move(-1); });
    OnCommand(IDC_FIELDS_DOWN, [this] { Move(1); });
    OnCommand(IDC_FIELDS_EXPORT, [this] { Export(); });
    OnCommand(IDC_FIELDS_IMPORT, [this] { Import(); });
    OnCommand(IDC_FIELDS_CLEAR, [this] { Replace({}); });
    ShowDefinitions();
}

bool CUserFieldsDataDialog::OnInitDialog() {
    FocusOn(IDC_FIELDS_LIST);
    return false;
}

void CUserFieldsDataDialog::ShowDefinitions() {
    const TUserFields& definitions = m_editor.Definitions();
    SetChecked(IDC_FIELDS_SAMPLE_NAME, !definitions.hideSampleName);
    SetChecked(IDC_FIELDS_COMMENT, !definitions.hideComment);
    std::vector<TStringList> rows;
    for (const TUserField& field : definitions.fields)
        rows.push_back({field.name});
    FillList(m_list, rows);
    ShowField();
}

void CUserFieldsDataDialog::ShowField() {
    const TUserFieldForm form = m_editor.Form();
    QComboBox& types = *Control<QComboBox>(IDC_FIELDS_TYPE);
    SelectRow(m_list, static_cast<int>(m_editor.Edited()));
    Show({IDC_FIELDS_EDITOR}, m_editor.HasFields());
    ShowText(IDC_FIELDS_NAME, form.name);
    SetIndex(IDC_FIELDS_TYPE, types.findData(static_cast<int32_t>(form.type)));
    SetChecked(IDC_FIELDS_MANDATORY, form.mandatory);
    SetChecked(IDC_FIELDS_KEEP_RECENT, form.keepRecentValues);
    ShowText(IDC_FIELDS_VALUES, form.fixedValues);
    SetChecked(IDC_FIELDS_VALUES_ONLY, form.fixedValuesOnly);
    UpdateButtons();
}

void CUserFieldsDataDialog::UpdateButtons() {
    Enable({IDC_FIELDS_ADD}, m_editor.CanAdd());
    Enable({IDC_FIELDS_DELETE, IDC_FIELDS_EXPORT}, m_editor.HasFields());
    Enable({IDC_FIELDS_UP}, m_editor.CanMove(-1));
    Enable({IDC_FIELDS_DOWN}, m_editor.CanMove(1));
    Enable({IDC_FIELDS_CLEAR}, m_editor.Definitions() != TUserFields());
    Enable({IDC_FIELDS_VALUES_ONLY}, !GetText(IDC_FIELDS_VALUES).empty());
}

bool CUserFieldsDataDialog::StoreField() {
    // Whole numbers are not offered. A field that has this type from a file keeps it until another is chosen.
    const QVariant type = Control<QComboBox>(IDC_FIELDS_TYPE)->currentData();
    const std::optional<TMessageText> fault =
        m_editor.Store({.name = ReadText(IDC_FIELDS_NAME),
                        .type = type.isValid() ? static_cast<EUserFieldType>(type.toInt()) : m_editor.Form().type,
                        .mandatory = IsChecked(IDC_FIELDS_MANDATORY),
                        .keepRecentValues = IsChecked(IDC_FIELDS_KEEP_RECENT),
                        .fixedValues = ReadText(IDC_FIELDS_VALUES),
                        .fixedValuesOnly = IsChecked(IDC_FIELDS_VALUES_ONLY)});
    if (fault)
        ShowControlError(*Control(IDC_FIELDS_NAME), *fault);
    return !fault;
}

void CUserFieldsDataDialog::FollowSelection() {
    const int row = SelectedRow(m_list);
    const int edited = static_cast<int>(m_editor.Edited());
    if (row == edited)
        return;
    if (row < 0 || !StoreField())
        return SelectRow(m_list, edited);
    m_editor.Select(row);
    ShowField();
}

void CUserFieldsDataDialog::Add() {
    if (!StoreField())
        return;
    m_editor.Add();
    ShowDefinitions();
    FocusOn(IDC_FIELDS_NAME);
}

void CUserFieldsDataDialog::Move(int direction) {
    if (!StoreField())
        return;
    m_editor.Move(direction);
    ShowDefinitions();
}

void CUserFieldsDataDialog::Replace(TUserFields definitions) {
    m_editor.Replace(std::move(definitions));
    ShowDefinitions();
    FocusOn(IDC_FIELDS_LIST);
}

std::optional<std::filesystem::path> CUserFieldsDataDialog::AskFile(bool toSave) {
    const std::string extension = LoadText(IDS_USER_FIELDS_EXTENSION);
    std::filesystem::path file = Get(m_services.settings, LAST_FIELDS_FILE);
    if (toSave)
        file.replace_filename(ReplaceInvalidFileNameChars(m_productName) + "." + extension);
    CSafeFileDialog dialog(toSave ? EFileDialog::Save : EFileDialog::Open, extension, file,
                           LoadText(IDS_USER_FIELDS_FILTER), this);
    return dialog.DoModal() == IDOK ? std::optional(dialog.GetPathName()) : std::nullopt;
}

void CUserFieldsDataDialog::Export() {
    const std::optional<std::filesystem::path> path = StoreField() ? AskFile(true) : std::nullopt;
    if (!path)
        return;
    if (const TStatus written = ExportUserFieldsFile(m_editor.Definitions(), *path); !written)
        return m_services.questions.Tell(written.Error());
    (void)Set(m_services.settings, LAST_FIELDS_FILE, *path); // only a proposal
}

void CUserFieldsDataDialog::Import() {
    const std::optional<std::filesystem::path> path = AskFile(false);
    if (!path)
        return;
    TResult<TUserFields> read = ImportUserFieldsFile(*path);
    if (!read)
        return m_services.questions.Tell(read.Error());
    (void)Set(m_services.settings, LAST_FIELDS_FILE, *path);
    Replace(*std::move(read));
}

void CUserFieldsDataDialog::OnOK() {
    if (!StoreField())
        return;
    m_definitions = m_editor.Definitions();
    CDialog::OnOK();
}

bool ShowUserFieldsDialog(QWidget* parent, const TServices& services, std::string productName,
                          TUserFields& definitions) {
    return services.rights.CheckProductRight() &&
           CUserFieldsDataDialog(parent, services, std::move(productName), definitions).DoModal() == IDOK;
}
