#include "camera/ui/CollimatorEditors.h"

#include "camera/DriveCalibration.h"
#include "camera/Ids.h"
#include "camera/ui/KeepPlace.h"
#include "common/Ids.h"
#include "common/Numbers.h"
#include "common/ui/BalloonMsg.h"
#include "device/DeviceManager.h"
#include "platform/ui/QtText.h"
#include "platform/ui/UpDown.h"
#include "profile/ProfileAccess.h"
#include "services/Changes.h"

#include <QLineEdit>

#include <cmath>

using namespace std::chrono_literals;

CXraySwitchDialog::CXraySwitchDialog(int id, QWidget* parent, TGeometryRig& rig, const THardwareProfile& profile,
                                     const TCalibrationRegime& regime)
    : CDialog(id, parent), m_rig(rig), m_regime(regime) {
    setWindowTitle(QtText(SafeFormat(windowTitle().toStdString(), FormatCollimatorName(profile, regime.collimator))));
    KeepPlaceWhenHidden(*Control(IDC_COLLIMATOR_XRAYS_ON));
    KeepPlaceWhenHidden(*Control(IDC_COLLIMATOR_XRAYS_OFF));
    OnCommand(IDC_COLLIMATOR_XRAYS_ON, [this] { SwitchOn(); });
    OnCommand(IDC_COLLIMATOR_XRAYS_OFF, [this] { SwitchOff(); });
    ShowSwitch();
}

void CXraySwitchDialog::done(int result) {
    SwitchOff();
    m_rig.camera.UpdateAimFromProfile();
    CDialog::done(result);
}

void CXraySwitchDialog::SwitchOn() {
    m_worker = std::make_unique<CCalibrationWorker>(m_rig, m_regime);
    const auto followEnd = [this] {
        if (m_worker && m_worker->HasEnded())
            SwitchOff();
    };
    connect(m_worker.get(), &CCalibrationWorker::Ended, this, followEnd, Qt::QueuedConnection);
    ShowSwitch();
    followEnd(); // it may have ended already
}

void CXraySwitchDialog::SwitchOff() {
    const std::unique_ptr<CCalibrationWorker> worker = std::move(m_worker);
    if (!worker)
        return;
    worker->Stop();
    ShowSwitch();
    if (const std::string failure = worker->Failure(); !failure.empty())
        m_rig.services.questions.Tell({0, {failure}});
}

void CXraySwitchDialog::ShowSwitch() {
    Show({IDC_COLLIMATOR_XRAYS_ON}, !m_worker);
    Show({IDC_COLLIMATOR_XRAYS_OFF}, m_worker != nullptr);
}

CCollimatorEditor::CCollimatorEditor(QWidget* parent, TGeometryRig& rig, const THardwareProfile& profile,
                                     int collimator)
    : CXraySwitchDialog(IDD_COLLIMATOR_EDITOR, parent, rig, profile,
                        RegimeForCollimator(profile, MakeSpotRegime(profile), collimator)),
      m_camera(profile.cam), m_entry(*GetProfileCollimator(profile, collimator)) {
    constexpr int LONGEST_DESCRIPTION = 31;
    constexpr double ARROW_STEP = 0.05;
    const auto show = [this](int id, double value) { ShowReal(id, value, FormatDoubleTrimmed(value)); };
    show(IDC_COLLIMATOR_HOLE, m_entry.holeDiam);
    show(IDC_COLLIMATOR_SPOT_WIDTH, m_entry.spotDiam);
    show(IDC_COLLIMATOR_SPOT_HEIGHT, RoundToStep(GetCollimatorSpot(m_entry).size.height(), 0.001));
    show(IDC_COLLIMATOR_OFFSET_X, m_entry.spotXOfs);
    show(IDC_COLLIMATOR_OFFSET_Y, m_entry.spotYOfs);
    show(IDC_COLLIMATOR_ROTATION, m_entry.spotRot);
    Control<QLineEdit>(IDC_COLLIMATOR_DESCRIPTION)->setMaxLength(LONGEST_DESCRIPTION);
    ShowText(IDC_COLLIMATOR_DESCRIPTION, m_entry.descr);

    for (const auto& [field, arrows] : {std::pair(IDC_COLLIMATOR_SPOT_WIDTH, IDC_COLLIMATOR_SPOT_WIDTH_ARROWS),
                                        {IDC_COLLIMATOR_SPOT_HEIGHT, IDC_COLLIMATOR_SPOT_HEIGHT_ARROWS},
                                        {IDC_COLLIMATOR_OFFSET_X, IDC_COLLIMATOR_OFFSET_X_ARROWS},
                                        {IDC_COLLIMATOR_OFFSET_Y, IDC_COLLIMATOR_OFFSET_Y_ARROWS}}) {
        OnChange(field, [this] { FollowControls(); });
        connect(Control<CUpDown>(arrows), &CUpDown::Stepped, this, [this, field = field](int steps) {
            if (const std::optional<double> value = ReadReal(field))
                SetText(field, FormatDoubleTrimmed(*value + steps * ARROW_STEP));
            FollowControls();
        });
    }
    OnChange(IDC_COLLIMATOR_ROTATION, [this] { FollowControls(); });
    rig.camera.SetAim(m_camera, m_entry);
}

int CCollimatorEditor::ReadControls(TProfileCollimator& entry) const {
    double height = 0;
    const struct {
        int id;
        double& value;
        double lowest;
        double highest;
    } fields[] = {{IDC_COLLIMATOR_HOLE, entry.holeDiam, 0.1, 20},
                  {IDC_COLLIMATOR_SPOT_WIDTH, entry.spotDiam, 0.1, 20},
                  {IDC_COLLIMATOR_SPOT_HEIGHT, height, 0.1, 20},
                  {IDC_COLLIMATOR_OFFSET_X, entry.spotXOfs, -40, 40},
                  {IDC_COLLIMATOR_OFFSET_Y, entry.spotYOfs, -40, 40},
                  {IDC_COLLIMATOR_ROTATION, entry.spotRot, -INFINITY, INFINITY}};
    for (const auto& field : fields) {
        const std::optional<double> value = ReadReal(field.id);
        if (!value || *value < field.lowest || *value > field.highest)
            return field.id;
        field.value = *value;
    }
    if (IsEdited(IDC_COLLIMATOR_SPOT_WIDTH) || IsEdited(IDC_COLLIMATOR_SPOT_HEIGHT))
        entry.spotYDiamK = RoundToStep(height / entry.spotDiam - 1, 0.000001);
    entry.descr = ReadText(IDC_COLLIMATOR_DESCRIPTION);
    return 0;
}

void CCollimatorEditor::FollowControls() {
    if (TProfileCollimator entry = m_entry; ReadControls(entry) == 0)
        m_rig.camera.SetAim(m_camera, entry);
}

void CCollimatorEditor::OnOK() {
    TProfileCollimator entry = m_entry;
    if (const int wrong = ReadControls(entry))
        return ShowFieldError(*Control(wrong), IDS_VALUE_NOT_VALID);
    m_entry = entry;
    auto wait = m_rig.services.questions.ShowWait();
    m_picture = m_rig.camera.TakeAimSnapshot();
    wait.reset();
    // The tube goes off before anything waits for the user.
    EndDialog(IDOK);
    if (!m_picture.HasData())
        m_rig.services.questions.Tell({IDS_SNAPSHOT_FAILED});
}

CCollimatorPositionEditor::CCollimatorPositionEditor(QWidget* parent, TGeometryRig& rig,
                                                     const THardwareProfile& profile, const TCalibrationRegime& regime,
                                                     int position)
    : CXraySwitchDialog(IDD_DRIVE_POSITION, parent, rig, profile, regime), m_collimator(regime.collimator),
      m_original(position), m_sent(position) {
    SetText(IDC_COLLIMATOR_POSITION, std::to_string(position));
    // A spot without a size marks the middle of the picture.
    rig.camera.SetAim(profile.cam, {.spotDiam = 0.01});

    Control<CUpDown>(IDC_COLLIMATOR_POSITION_ARROWS)->SetRange(0, HIGHEST_DRIVE_POSITION);
    OnChange(IDC_COLLIMATOR_POSITION, [this] { SendLater(); });
    m_sendTimer.setSingleShot(true);
    connect(&m_sendTimer, &QTimer::timeout, this, [this] {
        if (ReadPosition())
            SendTyped();
        Enable({IDOK});
    });
    // The device takes it back, also when the instrument was lost and is there again.
    connect(&rig.devices, &CDeviceManager::DeviceEnding, this, [this] {
        m_sendTimer.stop();
        m_sent = m_original;
    });
    connect(&rig.services.changes, &CChanges::Profile, this, [this] { m_sent = m_original; });
}

std::optional<int> CCollimatorPositionEditor::ReadPosition() const {
    const std::optional<int> position = ParseInt(TrimText(GetText(IDC_COLLIMATOR_POSITION)));
    return position >= 0 && position <= HIGHEST_DRIVE_POSITION ? position : std::nullopt;
}

void CCollimatorPositionEditor::SendLater() {
    Enable({IDOK}, false);
    m_sendTimer.start(1s);
}

bool CCollimatorPositionEditor::SendTyped() {
    const int position = *ReadPosition();
    const std::shared_ptr<CThreadDevice> device = m_rig.devices.GetDevice();
    const bool isSent = device && device->Instrument().TryDrivePosition(m_collimator - 1, position);
    if (isSent)
        m_sent = position;
    else
        ShowControlError(*Control(IDC_COLLIMATOR_POSITION), {IDS_DRIVE_POSITION_REFUSED, {position}});
    return isSent;
}

void CCollimatorPositionEditor::OnOK() {
    const std::optional<int> position = ReadPosition();
    if (!position)
        ShowFieldError(*Control(IDC_COLLIMATOR_POSITION), IDS_VALUE_NOT_VALID);
    else if (position == m_sent || SendTyped())
        EndDialog(IDOK);
}

// Without a device all has been taken back.
bool CCollimatorPositionEditor::EndTrial(EDriveTrials end) {
    const std::shared_ptr<CThreadDevice> device = m_rig.devices.GetDevice();
    return !device || device->Instrument().EndDriveTrials(end);
}

void CCollimatorPositionEditor::done(int result) {
    m_sendTimer.stop();
    CXraySwitchDialog::done(result);
    if (result == IDOK) {
        EndTrial(EDriveTrials::Keep);
    } else if (EndTrial(EDriveTrials::TakeBack)) {
        m_sent = m_original;
    } else {
        ShowBalloonAtWindow(parentWidget(), {IDS_DRIVE_POSITION_REFUSED, {m_original}});
    }
}
