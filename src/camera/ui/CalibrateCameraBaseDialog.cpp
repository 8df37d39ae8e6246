#include "camera/ui/CalibrateCameraBaseDialog.h"

#include "camera/Ids.h"
#include "camera/ScaleBitmap.h"
#include "camera/ui/CustomMessageBox.h"
#include "camera/ui/KeepPlace.h"
#include "common/Ids.h"
#include "common/Numbers.h"
#include "common/Paths.h"
#include "common/ShellOpen.h"
#include "common/ui/BalloonMsg.h"
#include "device/DeviceManager.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"
#include "platform/ui/WindowPlacement.h"

#include <QCloseEvent>
#include <QTreeWidget>

CCalibrateCameraBaseDialog::CCalibrateCameraBaseDialog(int id, QWidget* parent, TGeometryRig& rig)
    : CDialog(id, parent), m_rig(rig), m_profile(rig.devices.GetProfile()), m_keptProfile(m_profile) {
    KeepPlaceWhenHidden(*Control(IDC_GEOMETRY_RUN));
    OnCommand(IDC_GEOMETRY_RUN, [this] { Run(); });
    OnCommand(IDC_GEOMETRY_STOP, [this] { RequestStop(); });
    OnCommand(IDC_GEOMETRY_SAVE, [this] { SaveToArchive(); });
    OnCommand(IDC_GEOMETRY_BROWSE, [this] { OnBrowseArchive(); });
    OnCommand(IDC_GEOMETRY_AUTOMATIC_FOLDER, [this] { OnAutoArchiveToggled(); });

    const TCalibrationArchive archive = LoadCalibrationArchive(rig.services.settings);
    SetText(IDC_GEOMETRY_FOLDER, archive.folder.string());
    SetChecked(IDC_GEOMETRY_AUTOMATIC_FOLDER, archive.isAutomatic);
    OnAutoArchiveToggled();
}

bool CCalibrateCameraBaseDialog::OnInitDialog() {
    EnableControls();
    move(parentWidget()->window()->geometry().center() - QRect(QPoint(), sizeHint()).center());
    MoveClearOfOthers(*this); // its user watches the camera's picture
    return true;
}

void CCalibrateCameraBaseDialog::done(int result) {
    RequestStop();
    SaveSettings();
    SaveCalibrationArchive(m_rig.services.settings, ReadArchiveSettings());
    CDialog::done(result);
}

void CCalibrateCameraBaseDialog::OnCancel() {
    if (IsRunning())
        RequestStop();
    else if (MayDiscardResult())
        CDialog::OnCancel();
}

bool CCalibrateCameraBaseDialog::MayDiscardResult() {
    const THardwareProfile* calibrated = CalibratedProfile();
    return !calibrated || *calibrated == m_keptProfile || m_rig.services.questions.Confirm({IDS_ASK_DISCARD_GEOMETRY});
}

// F1 comes although the button is disabled.
void CCalibrateCameraBaseDialog::OnHelp() {
    if (!IsRunning())
        CDialog::OnHelp();
}

void CCalibrateCameraBaseDialog::closeEvent(QCloseEvent* event) {
    m_closesAfterRun = IsRunning();
    CDialog::closeEvent(event);
}

void CCalibrateCameraBaseDialog::EnableControls() {
    Enable({IDC_GEOMETRY_RESULT, IDC_GEOMETRY_RUN, IDCANCEL}, !IsRunning());
    Show({IDC_GEOMETRY_RUN}, !IsRunning());
    Show({IDC_GEOMETRY_STOP}, IsRunning());
    Enable({IDC_GEOMETRY_STOP}, IsRunning() && !m_run->stop_requested());
    // No other window may come between the user and Stop.
    Enable({IDC_GEOMETRY_AUTOMATIC_FOLDER, IDHELP}, !IsRunning());
    Enable({IDC_GEOMETRY_BROWSE}, !IsRunning() && !IsChecked(IDC_GEOMETRY_AUTOMATIC_FOLDER));
    Enable({IDC_GEOMETRY_SAVE}, !IsRunning() && HasResult());
    if (Control(IDC_GEOMETRY_WRITE))
        Enable({IDC_GEOMETRY_WRITE}, !IsRunning() && HasResult());
}

void CCalibrateCameraBaseDialog::RunStoppable(
    const std::function<std::optional<TGeometryFailure>(const std::stop_token&)>& work) {
    m_run.emplace();
    EnableControls();
    FocusOn(IDC_GEOMETRY_STOP);
    const std::optional<TGeometryFailure> failure = work(m_run->get_token());
    m_run.reset();
    EnableControls();
    // A second press of the key that has stopped it must not switch the tube on again.
    FocusOn(IDC_GEOMETRY_RESULT);
    if (failure)
        ShowFailure(*failure);
    if (std::exchange(m_closesAfterRun, false))
        OnCancel();
}

void CCalibrateCameraBaseDialog::RequestStop() {
    if (IsRunning() && m_run->request_stop())
        EnableControls();
}

void CCalibrateCameraBaseDialog::ShowFailure(const TGeometryFailure& failure) {
    constexpr int PICTURE_WIDTH = 320;
    const TMessageText message{0, {failure.text}};
    if (const QImage& picture = failure.picture; !picture.isNull()) {
        const int height = std::max(picture.height() * PICTURE_WIDTH / picture.width(), 1);
        RunCustomMessageBox({this, message, QPixmap::fromImage(ScaleBitmap(picture, PICTURE_WIDTH, height))});
    } else if (!failure.text.empty()) {
        m_rig.services.questions.Tell(message);
    }
}

bool CCalibrateCameraBaseDialog::WriteToDevice(const THardwareProfile& profile) {
    auto wait = m_rig.services.questions.ShowWait();
    const TStatus written = m_rig.devices.WriteProfileToDevice(profile, CDeviceManager::ERestart::Yes);
    wait.reset();
    if (written)
        m_keptProfile = profile;
    else
        m_rig.services.questions.Tell(written.Error());
    return written.IsOk();
}

std::optional<double> CCalibrateCameraBaseDialog::ReadPositive(int id, EMessages messages) const {
    if (const std::optional<double> value = ReadReal(id); value > 0)
        return value;
    if (messages == EMessages::Yes)
        ShowFieldError(*Control(id), IDS_POSITIVE_NUMBER_EXPECTED);
    return std::nullopt;
}

void CCalibrateCameraBaseDialog::ShowNumber(int id, double value) {
    ShowReal(id, value, FormatDoubleTrimmed(value));
}

QTreeWidget& CCalibrateCameraBaseDialog::SetUpList(int titles) {
    auto* list = Control<QTreeWidget>(IDC_GEOMETRY_RESULT);
    list->setHeaderLabels(QStringList(QString()) + QtText(LoadText(titles)).split(u'|', Qt::SkipEmptyParts));
    return *list;
}

TCalibrationArchive CCalibrateCameraBaseDialog::ReadArchiveSettings() const {
    TCalibrationArchive archive = LoadCalibrationArchive(m_rig.services.settings);
    archive.folder = TrimText(GetText(IDC_GEOMETRY_FOLDER));
    archive.isAutomatic = IsChecked(IDC_GEOMETRY_AUTOMATIC_FOLDER);
    return archive;
}

void CCalibrateCameraBaseDialog::OnAutoArchiveToggled() {
    const TCalibrationArchive archive = ReadArchiveSettings();
    if (archive.isAutomatic)
        SetText(IDC_GEOMETRY_FOLDER, AutomaticArchiveFolder(archive.automaticRoot, m_profile).string());
    Enable({IDC_GEOMETRY_FOLDER, IDC_GEOMETRY_BROWSE}, !archive.isAutomatic);
}

void CCalibrateCameraBaseDialog::OnBrowseArchive() {
    if (const auto folder = BrowseForFolder(this, ReadArchiveSettings().folder, LoadText(IDS_ARCHIVE_CHOOSE_FOLDER)))
        SetText(IDC_GEOMETRY_FOLDER, folder->string());
}

bool CCalibrateCameraBaseDialog::ProvideFolder(const std::filesystem::path& folder) {
    if (folder.empty()) {
        ShowFieldError(*Control(IDC_GEOMETRY_FOLDER), IDS_ARCHIVE_CHOOSE_FOLDER);
        return false;
    }
    if (std::error_code ignored; std::filesystem::is_directory(folder, ignored))
        return true;
    if (!m_rig.services.questions.Confirm(Harmless({IDS_ARCHIVE_CREATE_FOLDER, {folder.string()}})))
        return false;
    const TStatus created = CreateDirectoryPath(folder);
    if (!created)
        ShowControlError(*Control(IDC_GEOMETRY_FOLDER), {0, {created.Error().text}});
    return created.IsOk();
}

void CCalibrateCameraBaseDialog::SaveToArchive() {
    const std::filesystem::path folder = ReadArchiveSettings().folder;
    if (!ProvideFolder(folder))
        return;
    CQuestions& questions = m_rig.services.questions;
    const auto wait = questions.ShowWait();
    bool isComplete = true;
    for (const TArchiveFile& file : MakeFiles()) {
        const std::filesystem::path path = folder / file.name;
        const TStatus written = file.bytes.empty() ? TStatus(TError()) : ReplaceWholeFile(path, file.bytes);
        isComplete = isComplete && written;
        if (!written)
            questions.Tell({IDS_FILE_NOT_WRITTEN, {path.string(), written.Error().text}});
    }
    if (const THardwareProfile* calibrated = CalibratedProfile(); calibrated && isComplete)
        m_keptProfile = *calibrated;
    ShellOpen(folder, *this, [this, folder](const TError&) {
        ShowBalloonAtWindow(Control(IDC_GEOMETRY_SAVE), {IDS_ARCHIVE_NOT_SHOWN, {folder.string()}, EIcon::Information});
    });
}
