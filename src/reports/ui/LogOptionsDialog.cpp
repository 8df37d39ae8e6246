#include "reports/ui/LogOptionsDialog.h"

#include "common/FindBy.h"
#include "common/Paths.h"
#include "common/ui/BalloonMsg.h"
#include "platform/ui/DialogItems.h"
#include "platform/ui/SafeFileDialog.h"
#include "products/ProductSession.h"
#include "reports/Ids.h"
#include "reports/MeasurementLog.h"
#include "reports/ui/ElementListField.h"
#include "services/AccessRights.h"

#include <QComboBox>

static constexpr CCheckedOrderList::TControls LIST_CONTROLS = {IDC_LOG_LIST, IDC_LOG_UP, IDC_LOG_DOWN};

CMeasurementLogOptionsDialog::CMeasurementLogOptionsDialog(QWidget* parent, const TServices& services)
    : CDialog(IDD_LOG_OPTIONS, parent), m_services(services), m_settings(LoadMeasurementLogSettings(services.settings)),
      m_columns(*this, LIST_CONTROLS, [this] { UpdateControls(); }) {
    std::vector<TComboItem> formats;
    for (const TLogConcFormat& format : MeasurementLogConcFormats())
        formats.emplace_back(format.name, static_cast<int32_t>(format.key));
    QComboBox& box = *Control<QComboBox>(IDC_LOG_FORMAT);
    FillComboBox(box, formats);
    SetIndex(IDC_LOG_FORMAT, box.findData(static_cast<int32_t>(m_settings.ConcFormat)));
    SetText(IDC_LOG_PATH, m_settings.Path.string());
    SetText(IDC_LOG_ELEMENTS, FormatElementList(m_settings.Elements));
    SetChecked(IDC_LOG_AUTOMATIC, m_settings.Auto);
    ShowColumns(m_settings.ColumnSet());

    OnChange(IDC_LOG_FORMAT, [this] { UpdateControls(); });
    OnCommand(IDC_LOG_BROWSE, [this] { Browse(); });
    OnCommand(IDC_LOG_VIEW, [this] { View(); });
    OnCommand(IDC_LOG_EMPTY, [this] { Empty(); });
    OnCommand(IDC_LOG_CHOOSE_ELEMENTS, [this] { EditElementListField(*this, IDC_LOG_ELEMENTS, m_services); });
    OnCommand(IDC_LOG_USER_FIELDS, [this] { ChooseUserFields(); });
    OnCommand(IDC_LOG_DEFAULT_COLUMNS, [this] { ShowColumns(MeasurementLogColumns()); });
}

bool CMeasurementLogOptionsDialog::OnInitDialog() {
    FocusOn(IDC_LOG_ELEMENTS);
    return false;
}

// A bare name would mean another file whenever the program is started from another folder, and without its extension no
// spreadsheet would open it.
std::filesystem::path CMeasurementLogOptionsDialog::Path() const {
    std::filesystem::path path = MakeAbsolutePath(PathFromStored(GetText(IDC_LOG_PATH)), m_settings.Path.parent_path());
    if (path != m_settings.Path && path.has_filename() && !path.has_extension())
        path += ".csv";
    return path;
}

const TLogConcFormat* CMeasurementLogOptionsDialog::Format() const {
    const int index = GetIndex(IDC_LOG_FORMAT);
    return index < 0 ? nullptr : &MeasurementLogConcFormats()[index];
}

CLogColumnSet CMeasurementLogOptionsDialog::Columns() const {
    const CLogColumnSet all = MeasurementLogColumns();
    CLogColumnSet columns;
    for (const CCheckedOrderList::TItem& item : m_columns.Items())
        columns.emplace_back(*FindBy(all, &TLogColumn::header, item.key)).hidden = !item.checked;
    return columns;
}

void CMeasurementLogOptionsDialog::ShowColumns(const CLogColumnSet& columns) {
    std::vector<CCheckedOrderList::TItem> items;
    for (const TLogColumn& column : columns)
        items.push_back({LoadText(column.header), !column.hidden, column.header});
    m_columns.SetItems(std::move(items));
    UpdateControls();
}

void CMeasurementLogOptionsDialog::UpdateControls() {
    const CLogColumnSet columns = Columns();
    SetText(IDC_LOG_FORMAT_NOTE, Format() ? LoadText(Format()->description) : "?");
    SetCaption(IDC_LOG_USER_FIELDS, SafeFormat(LoadText(IDS_LOG_CHOSEN_USER_FIELDS), m_settings.UserFields.size()));
    Enable({IDC_LOG_USER_FIELDS}, !FindBy(columns, &TLogColumn::header, IDS_LOG_USER_FIELDS)->hidden);
    Enable({IDC_LOG_DEFAULT_COLUMNS}, columns != MeasurementLogColumns());
}

void CMeasurementLogOptionsDialog::Browse() {
    CSafeFileDialog dialog(EFileDialog::Save, "csv", Path(), LoadText(IDS_LOG_FILTER), this);
    if (dialog.DoModal() != IDOK)
        return;
    SetText(IDC_LOG_PATH, dialog.GetPathName().string());
    FocusOn(IDC_LOG_PATH);
}

void CMeasurementLogOptionsDialog::View() {
    ViewMeasurementLog(Path(), *this, [this](const TError& reason) {
        m_services.questions.Tell({IDS_LOG_NOT_SHOWN, {reason.text}});
    });
}

void CMeasurementLogOptionsDialog::Empty() {
    CQuestions& questions = m_services.questions;
    if (!questions.Confirm({IDS_ASK_EMPTY_LOG}))
        return;
    const auto wait = questions.ShowWait();
    if (const TStatus emptied = ClearMeasurementLog(Path()); !emptied)
        questions.Tell(emptied.Error());
}

void CMeasurementLogOptionsDialog::ChooseUserFields() {
    TStringList all = m_services.products.Registry().CollectUserFieldNames();
    std::ranges::stable_sort(all, [](const auto& a, const auto& b) { return CompareNoCase(a, b) < 0; });
    if (CMeasurementLogUserFieldsDialog(this, all, m_settings.UserFields).DoModal() == IDOK)
        UpdateControls();
}

void CMeasurementLogOptionsDialog::OnOK() {
    const std::optional<TElementList> elements = ReadElementListField(*this, IDC_LOG_ELEMENTS);
    if (!elements)
        return;
    if (elements->empty())
        return ShowControlError(*Control(IDC_LOG_ELEMENTS), {IDS_LOG_NEEDS_ELEMENTS});
    if (!Format())
        return ShowControlError(*Control(IDC_LOG_FORMAT), {IDS_LOG_NEEDS_FORMAT});
    const CLogColumnSet columns = Columns();
    const TMeasurementLogSettings settings{.Path = Path(),
                                           .Auto = IsChecked(IDC_LOG_AUTOMATIC),
                                           .Elements = *elements,
                                           .ConcFormat = Format()->key,
                                           .Columns = columns == MeasurementLogColumns() ? TStringList()
                                                                                         : MakeColumnsSetting(columns),
                                           .UserFields = m_settings.UserFields};

    CQuestions& questions = m_services.questions;
    const auto wait = questions.ShowWait();
    if (const TStatus opened = CMeasurementLog(m_services.settings, settings).OpenMeasurementLog(); !opened)
        return questions.Tell(opened.Error());
    if (const TStatus saved = SaveMeasurementLogSettings(m_services.settings, settings); !saved)
        return questions.Tell({IDS_LOG_OPTIONS_NOT_SAVED, {saved.Error().text}});
    CDialog::OnOK();
}

CMeasurementLogUserFieldsDialog::CMeasurementLogUserFieldsDialog(QWidget* parent, const TStringList& all,
                                                                 TStringList& chosen)
    : CDialog(IDD_LOG_USER_FIELDS, parent), m_chosen(chosen), m_fields(*this, LIST_CONTROLS) {
    std::vector<CCheckedOrderList::TItem> items;
    for (const std::string& name : chosen)
        if (FindString(name, all))
            items.push_back({name, true});
    for (const std::string& name : all)
        if (!FindString(name, chosen))
            items.push_back({name, false});
    m_fields.SetItems(std::move(items));
}

void CMeasurementLogUserFieldsDialog::OnOK() {
    m_chosen.clear();
    for (const CCheckedOrderList::TItem& item : m_fields.Items())
        if (item.checked)
            m_chosen.push_back(item.text);
    CDialog::OnOK();
}

bool ShowMeasurementLogOptions(QWidget* parent, const TServices& services) {
    return services.rights.CheckProductRight() && CMeasurementLogOptionsDialog(parent, services).DoModal() == IDOK;
}
