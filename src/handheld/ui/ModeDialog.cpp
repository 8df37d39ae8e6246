#include "handheld/ui/ModeDialog.h"

#include "handheld/CommandSet.h"
#include "handheld/Ids.h"
#include "handheld/ModeImport.h"
#include "platform/ui/QtText.h"

#include <QComboBox>

CSpraxCePdaDialog::CSpraxCePdaDialog(QWidget* parent, CQuestions& questions, CImportedProducts* products)
    : CHandheldDialog(products ? IDD_IMPORT_MODE : IDD_DELETE_MODES, parent, questions), m_products(products) {
    OnChange(IDC_HANDHELD_MODE, [this] { OnModeChanged(); });
    if (m_products)
        OnChange(IDC_HANDHELD_BRANCH, [this] { UpdateReadyState(); });
    OnModeChanged();
}

const THandheldMode* CSpraxCePdaDialog::SelectedMode() const {
    const int index = GetIndex(IDC_HANDHELD_MODE);
    return index < 0 ? nullptr : &m_modes[index];
}

bool CSpraxCePdaDialog::IsReady() const {
    return SelectedMode() && (!m_products || GetIndex(IDC_HANDHELD_BRANCH) >= 0);
}

void CSpraxCePdaDialog::ReadModes() {
    m_modes.clear();
    const std::optional<CHandheldConnection> handheld = Connect();
    if (!handheld)
        return;
    const TStatus answers = CheckHandheldConnection(*handheld);
    const TResult<std::vector<THandheldMode>> modes =
        answers ? ReadHandheldModeList(handheld->Device(), LoadText(IDS_LANGUAGE_CODE), !m_products) : answers.Error();
    if (!modes)
        return ShowError(IDC_HANDHELD_REFRESH, modes.Error());
    m_modes = *modes;
}

void CSpraxCePdaDialog::OnRefresh() {
    const std::string former = SelectedMode() ? SelectedMode()->name : "";
    ReadModes();
    ShowModes(former);
}

void CSpraxCePdaDialog::ShowModes(std::string_view preferred) {
    std::vector<TModeRow> rows;
    for (const THandheldMode& mode : m_modes)
        rows.push_back({mode.name, mode.title});
    FillModeCombo(rows, preferred);
    OnModeChanged();
}

void CSpraxCePdaDialog::OnModeChanged() {
    if (auto* box = Control<QComboBox>(IDC_HANDHELD_BRANCH)) {
        const TStringList branches = SelectedMode() ? CollectBranches(*SelectedMode()) : TStringList();
        const std::optional<size_t> former = FindStringNoCase(GetText(IDC_HANDHELD_BRANCH), branches);
        box->clear();
        for (const std::string& branch : branches)
            box->addItem(QtText(branch));
        SetIndex(IDC_HANDHELD_BRANCH, branches.size() == 1 ? 0 : former ? static_cast<int>(*former) : -1);
        Enable({IDC_HANDHELD_BRANCH}, !branches.empty());
    }
    UpdateReadyState();
}

void CSpraxCePdaDialog::UpdateReadyState() {
    SetPicture(IDC_HANDHELD_READY, IsReady() ? IDB_MODE_READY : IDB_MODE_NOT_READY);
    Enable({IDOK}, IsReady());
}

void CSpraxCePdaDialog::OnOK() {
    if (!IsReady())
        return;
    if (m_products)
        Import();
    else
        Delete();
}

void CSpraxCePdaDialog::Import() {
    const auto wait = m_questions.ShowWait();
    const TResult<TMessageText> message =
        ImportHandheldMode(BuildImportSelection(*SelectedMode(), GetText(IDC_HANDHELD_BRANCH)), *m_products);
    if (!message)
        return ShowError(IDOK, message.Error());
    m_importMessage = *message;
    EndDialog(IDOK);
}

void CSpraxCePdaDialog::Delete() {
    const int index = GetIndex(IDC_HANDHELD_MODE);
    const THandheldMode mode = m_modes[index];
    // A product that was sent again may have two modes with the same title.
    const std::string shown = mode.title.empty() ? mode.name : GetText(IDC_HANDHELD_MODE);
    if (!m_questions.Confirm({IDS_CONFIRM_DELETE_MODE, {shown}, EIcon::Question}))
        return;
    const auto wait = m_questions.ShowWait();
    if (const TStatus deleted = DeleteHandheldMode(mode.name); !deleted)
        return ShowError(IDOK, deleted.Error());
    m_hasDeleted = true;
    m_modes.erase(m_modes.begin() + index);
    ShowModes(m_modes.empty() ? "" : m_modes[std::min<size_t>(index, m_modes.size() - 1)].name);
}

void CSpraxCePdaDialog::OnCancel() {
    if (m_hasDeleted) {
        const auto wait = m_questions.ShowWait();
        if (const TStatus told = NotifyHandheldModesChanged(); !told)
            m_questions.Tell({IDS_DELETION_NOT_ANNOUNCED, {told.Error().text}});
    }
    CHandheldDialog::OnCancel();
}
