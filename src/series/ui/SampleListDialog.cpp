#include "series/ui/SampleListDialog.h"

#include "common/Ids.h"
#include "common/ui/BalloonMsg.h"
#include "common/ui/ClipboardText.h"
#include "common/ui/HotEdit.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "series/Ids.h"
#include "series/SampleListFile.h"

#include <QClipboard>
#include <QEvent>
#include <QGuiApplication>

CSampleListDialogBase::CSampleListDialogBase(int id, QWidget* parent, const TServices& services)
    : CDialog(id, parent), m_services(services), m_list(*Control<QTreeWidget>(IDC_SAMPLES_LIST)),
      m_runOptions(*this, services,
                   {IDC_SAMPLES_PROCESS, IDC_SAMPLES_LOG, IDC_SAMPLES_SAVE, IDC_SAMPLES_FOLDER, IDC_SAMPLES_BROWSE,
                    IDC_SAMPLES_CLOSE}),
      m_countFormat(GetText(IDC_SAMPLES_COUNT)) {
    m_list.setHeaderLabels(
        {QString(), QtText(LoadText(IDS_CHANGER_SAMPLE_NAME)), QtText(LoadText(IDS_CHANGER_COMMENT))});
    ApplySampleListLook(m_list);
    connect(&m_list, &QTreeWidget::itemChanged, this, &CSampleListDialogBase::UpdateCheckedCount);
    OnCommand(IDC_SAMPLES_START, [this] { OnOK(); });
    OnCommand(IDC_SAMPLES_DEFAULTS, [this] { OptionsToControls(true); });
    OnCommand(IDC_SAMPLES_ALL, [this] { TickAll(IsChecked(IDC_SAMPLES_ALL)); });
}

bool CSampleListDialogBase::OnInitDialog() {
    OptionsToControls(false);
    m_list.setFocus();
    return false;
}

void CSampleListDialogBase::OnOK() {
    if (!ControlsToOptions() || !ListToSamples())
        return;
    m_runOptions.StoreProcessAfterAcq();
    EndDialog(IDOK);
}

void CSampleListDialogBase::FillList(const TSamplesToMeasure& samples) {
    QList<QTreeWidgetItem*> rows;
    for (const TSampleToMeasure& sample : samples.entries) {
        rows.append(new QTreeWidgetItem({QString(), QtText(sample.name), QtText(sample.comment)}));
        Tick(*rows.back(), true);
    }
    m_list.clear();
    m_list.addTopLevelItems(rows);
    m_list.setCurrentItem(rows.value(0));
    UpdateCheckedCount();

    // The button of the next step stands out.
    for (const int id : {IDC_SAMPLES_LOAD, IDC_SAMPLES_START}) {
        QFont emphasis;
        emphasis.setBold((id == IDC_SAMPLES_LOAD) == rows.empty());
        Control(id)->setFont(emphasis);
    }
    if (!rows.empty() && isVisible())
        FocusOn(IDC_SAMPLES_START); // else Enter would press the button that has filled the list once more
}

std::vector<int> CSampleListDialogBase::TickedRows() const {
    std::vector<int> rows;
    for (int row = 0; row < m_list.topLevelItemCount(); ++row)
        if (IsTicked(*m_list.topLevelItem(row)))
            rows.push_back(row);
    return rows;
}

std::vector<int> CSampleListDialogBase::NeedTickedRows(bool areCurrent) {
    if (m_list.topLevelItemCount() == 0 || !areCurrent) {
        ShowBalloonAtWindow(Control(IDC_SAMPLES_LOAD), {IDS_SAMPLES_NONE_LISTED});
        return {};
    }
    std::vector<int> rows = TickedRows();
    if (rows.empty())
        ShowFieldError(m_list, IDS_SAMPLES_NONE_TICKED);
    return rows;
}

void CSampleListDialogBase::TickAll(bool ticked) {
    {
        const QSignalBlocker blocker(m_list.model()); // else each of thousands of rows has them all counted
        for (int row = 0; row < m_list.topLevelItemCount(); ++row)
            Tick(*m_list.topLevelItem(row), ticked);
    }
    m_list.viewport()->update();
    UpdateCheckedCount();
}

void CSampleListDialogBase::UpdateCheckedCount() {
    const auto ticked = std::ssize(TickedRows());
    SetChecked(IDC_SAMPLES_ALL, ticked == m_list.topLevelItemCount());
    SetText(IDC_SAMPLES_COUNT, SafeFormat(m_countFormat, ticked));
}

CSamplesToMeasureDialog::CSamplesToMeasureDialog(QWidget* parent, const TServices& services,
                                                 TSamplesToMeasureOptions& options, TSamplesToMeasure& samples)
    : CSampleListDialogBase(IDD_SAMPLE_LIST, parent, services), m_options(options), m_samples(samples),
      m_editor(new CHotEdit(m_list, {COLUMN_NAME, COLUMN_COMMENT})) {
    connect(m_editor, &CHotEdit::Activated, this,
            [this](QTreeWidgetItem* row, int column) { m_editor->Edit(*row, column); });
    connect(m_editor, &CHotEdit::Typing, this, [](QTreeWidgetItem* row) { Tick(*row, true); });
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, &CSamplesToMeasureDialog::UpdatePasteButton);
    OnCommand(IDC_SAMPLES_LOAD, [this] { OnBrowse(); });
    OnCommand(IDC_SAMPLES_PASTE, [this] { OnPaste(); });
    UpdatePasteButton();
}

void CSamplesToMeasureDialog::OptionsToControls(bool restoresDefaults) {
    const TSamplesToMeasureOptions options = restoresDefaults ? TSamplesToMeasureOptions() : m_options;
    m_runOptions.Show(options.Run);
    (void)LoadListFile(options.LastFileName); // the list of the last series may well be gone
}

bool CSamplesToMeasureDialog::ControlsToOptions() {
    const std::optional<TRunOptions> run = m_runOptions.Read();
    if (run)
        m_options = {GetText(IDC_SAMPLES_FILE), *run};
    return run.has_value();
}

bool CSamplesToMeasureDialog::ListToSamples() {
    m_editor->Commit();
    m_samples.Clear();
    for (const int index : NeedTickedRows()) {
        const QTreeWidgetItem& row = *m_list.topLevelItem(index);
        m_samples.Add({row.text(COLUMN_NAME).toStdString(), row.text(COLUMN_COMMENT).toStdString()});
    }
    return !m_samples.entries.empty();
}

TStatus CSamplesToMeasureDialog::LoadListFile(const std::filesystem::path& path) {
    const TResult<TSamplesToMeasure> samples = path.empty() ? TSamplesToMeasure() : ImportSampleList(path);
    m_editor->Cancel();
    SetText(IDC_SAMPLES_FILE, path.string());
    FillList(samples ? *samples : TSamplesToMeasure());
    return samples ? TStatus() : samples.Error();
}

void CSamplesToMeasureDialog::OnBrowse() {
    CSafeFileDialog dialog(EFileDialog::Open, LoadText(IDS_SAMPLES_FILE_EXTENSION), GetText(IDC_SAMPLES_FILE),
                           LoadText(IDS_SAMPLES_FILE_FILTER), this);
    if (dialog.DoModal() != IDOK)
        return;
    const std::filesystem::path path = dialog.GetPathName();
    if (const TStatus loaded = LoadListFile(path); !loaded)
        ShowControlError(*Control(IDC_SAMPLES_FILE),
                         {IDS_FILE_NOT_READ, {path.filename().string(), loaded.Error().text}});
}

void CSamplesToMeasureDialog::OnPaste() {
    if (const std::optional<std::string> text = GetClipboardText()) {
        m_editor->Cancel();
        SetText(IDC_SAMPLES_FILE, "");
        FillList(ParseSampleListText(*text));
    }
    UpdatePasteButton();
}

void CSamplesToMeasureDialog::UpdatePasteButton() {
    Enable({IDC_SAMPLES_PASTE}, IsClipboardTextAvailable());
}

void CSamplesToMeasureDialog::changeEvent(QEvent* event) {
    CDialog::changeEvent(event);
    // Some desktops tell only the active window what the clipboard holds.
    if (event->type() == QEvent::ActivationChange && isVisible())
        UpdatePasteButton();
}
