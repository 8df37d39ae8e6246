#include "series/ui/SampleListDialog.h"

#include "common/Ids.h"
#include "common/ui/BalloonMsg.h"
#include "common/ui/ClipboardText.h"
#include "common/ui/HotEdit.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "series/Ids.h"
#include "series/SampleListFile.h"
#include "services/Services.h"

CSampleListDialogBase::CSampleListDialogBase(int id, QWidget* parent, const TServices& services)
    : CRunSetupDialog(id, parent, services, {IDS_SAMPLE_NAME_COLUMN, IDS_SAMPLE_COMMENT_COLUMN}) {}

void CSampleListDialogBase::FillList(const TSampleRun& run) {
    QList<QTreeWidgetItem*> rows;
    for (const TRunSample& sample : run.samples) {
        rows.append(new QTreeWidgetItem({QString(), QtText(sample.name), QtText(sample.comment)}));
        Tick(*rows.back(), true);
    }
    m_editor->Cancel();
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

std::vector<int> CSampleListDialogBase::NeedTickedRows(bool areCurrent) {
    if (m_list.topLevelItemCount() == 0 || !areCurrent) {
        ShowBalloonAtWindow(Control(IDC_SAMPLES_LOAD), {IDS_SAMPLES_NONE_LISTED});
        return {};
    }
    std::vector<int> rows;
    for (int index = 0; index < m_list.topLevelItemCount(); ++index)
        if (IsTicked(*m_list.topLevelItem(index)))
            rows.push_back(index);
    if (rows.empty())
        ShowFieldError(m_list, IDS_SAMPLES_NONE_TICKED);
    return rows;
}

CSamplesToMeasureDialog::CSamplesToMeasureDialog(QWidget* parent, const TServices& services)
    : CSampleListDialogBase(IDD_SAMPLE_LIST, parent, services) {
    OnCommand(IDC_SAMPLES_LOAD, [this] { OnBrowse(); });
}

bool CSamplesToMeasureDialog::OnInitDialog() {
    if (CSampleListDialogBase::OnInitDialog())
        FocusOn(IDC_SAMPLES_LOAD); // the list is empty
    return false;
}

void CSamplesToMeasureDialog::ShowSetup(bool restoresDefaults) {
    TSamplesToMeasureOptions options;
    if (!restoresDefaults)
        options.Load(m_services.settings);
    ShowOptions(options.Run);
    (void)LoadListFile(options.LastFileName); // the list of the last series may well be gone
}

std::optional<TSampleRun> CSamplesToMeasureDialog::ReadSamples() {
    TSampleRun run;
    for (const int index : NeedTickedRows()) {
        const QTreeWidgetItem& row = *m_list.topLevelItem(index);
        run.Add(NameIn(row), CommentIn(row));
    }
    return run.samples.empty() ? std::nullopt : std::optional(std::move(run));
}

TStatus CSamplesToMeasureDialog::StoreSetup(const TSampleRun& run) {
    return TSamplesToMeasureOptions{GetText(IDC_SAMPLES_FILE), run.options}.Save(m_services.settings);
}

std::vector<TRunSample> CSamplesToMeasureDialog::ListedSamples() {
    m_editor->Commit();
    TSampleRun run;
    for (int index = 0; index < m_list.topLevelItemCount(); ++index)
        run.Add(NameIn(*m_list.topLevelItem(index)), CommentIn(*m_list.topLevelItem(index)));
    return run.samples;
}

// No file has what was typed or pasted here.
void CSamplesToMeasureDialog::OnCancel() {
    if (ListedSamples() == m_loaded || m_services.questions.Confirm({IDS_ASK_DROP_SAMPLES, {}, EIcon::Question}))
        CSampleListDialogBase::OnCancel();
}

TStatus CSamplesToMeasureDialog::LoadListFile(const std::filesystem::path& path) {
    const TResult<TSampleRun> samples = path.empty() ? TSampleRun() : ImportSampleList(path);
    SetText(IDC_SAMPLES_FILE, path.string());
    FillList(samples ? *samples : TSampleRun());
    m_loaded = ListedSamples();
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
    SetText(IDC_SAMPLES_FILE, "");
    FillList(ParseSampleListText(GetClipboardText().value_or("")));
}
