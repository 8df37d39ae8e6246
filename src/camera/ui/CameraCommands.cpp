#include "camera/ui/CameraCommands.h"

#include "acquisition/Acquisition.h"
#include "camera/Ids.h"
#include "camera/ui/CalibrateCameraScaleDialog.h"
#include "camera/ui/CalibrateCameraWarpDialog.h"
#include "camera/ui/CalibrateCollimatorDriveDialog.h"
#include "camera/ui/CalibrateXraySpotsDialog.h"
#include "camera/ui/WebCam.h"
#include "common/UserSettings.h"
#include "device/DeviceManager.h"
#include "platform/ui/WindowPlacement.h"
#include "profile/ProfileAccess.h"
#include "services/CommandIds.h"
#include "services/ProgramWorkplace.h"

using namespace std::chrono_literals;

CCameraCommands::CCameraCommands(QWidget& frame, TServices& services, CDeviceManager& devices,
                                 CAcquisition& acquisition, CLiveCamera& camera)
    : m_frame(frame), m_services(services), m_devices(devices), m_acquisition(acquisition), m_camera(camera) {
    OnCommand(
        ID_CAMERA_WINDOW,
        [this] {
            if (IsCameraVisible())
                Window().Close();
            else
                Window().Open();
        },
        [this] { return TCommandState{.enabled = HasCamera(), .checked = IsCameraVisible()}; });
    OnCommand(ID_CAMERA_REOPEN, [this] { Window().Reopen(); });

    const auto canUseCamera = [this] { return HasCamera() && IsIdle(); };
    OnCommand(
        ID_CALIBRATE_CAMERA_SCALE,
        [this] {
            if (PrepareCamera())
                Calibrate<CCalibrateCameraScaleDialog>();
        },
        canUseCamera);
    OnCommand(
        ID_CALIBRATE_CAMERA_PERSPECTIVE,
        [this] {
            if (PrepareCamera())
                Calibrate<CCalibrateCameraWarpDialog>();
        },
        canUseCamera);
    OnCommand(
        ID_CALIBRATE_XRAY_SPOTS, [this] { CalibrateSpots(); }, canUseCamera);
    OnCommand(
        ID_CALIBRATE_COLLIMATOR_DRIVE, [this] { Calibrate<CCalibrateCollimatorDriveDialog>(); },
        [this] { return IsIdle(); });

    connect(&devices, &CDeviceManager::InitializationFinished, this, &CCameraCommands::OnDeviceStarted);
    acquisition.SetCamera(&camera);
}

CCameraCommands::~CCameraCommands() {
    m_acquisition.SetCamera(nullptr);
    delete m_window;
}

CWebCam& CCameraCommands::Window() {
    if (!m_window)
        m_window = new CWebCam(m_frame, m_services, m_camera);
    return *m_window;
}

bool CCameraCommands::IsCameraVisible() const {
    return m_window && !m_window->isHidden();
}

void CCameraCommands::SaveWindow() {
    (void)Set(m_services.settings, SHOW_CAMERA, IsCameraVisible());
    if (m_window)
        m_window->SavePlace();
}

bool CCameraCommands::HasCamera() const {
    return IsCameraPcAccessible(m_devices.GetProfile()) || m_services.workplace.GetLaunchMode() == ELaunchMode::Home;
}

bool CCameraCommands::IsIdle() const {
    return m_acquisition.IsIdle() && !m_devices.IsInitializing();
}

// The camera is a part of the instrument, and may come a moment after it.
void CCameraCommands::OnDeviceStarted() {
    const bool isFirst = !std::exchange(m_hasDeviceStarted, true);
    if (isFirst && Get(m_services.settings, SHOW_CAMERA)) {
        QTimer::singleShot(500ms, this, [this] {
            if (HasCamera())
                Window().Open();
        });
    } else if (IsCameraVisible()) {
        QTimer::singleShot(500ms, this, [this] {
            if (IsCameraVisible())
                RunCommand(ID_CAMERA_REOPEN);
        });
    }
}

bool CCameraCommands::PrepareCamera() {
    if (!Window().Open())
        return false;
    const bool isInProfile = m_devices.GetProfile().camera;
    if (!isInProfile)
        m_services.questions.Tell({IDS_PROFILE_WITHOUT_CAMERA});
    return isInProfile;
}

template<class TDialog>
void CCameraCommands::Calibrate() {
    TGeometryRig rig{m_services, m_devices, m_camera};
    // While the dialog is open, the camera's window stands beside it.
    const std::optional<QPoint> place = IsCameraVisible() ? std::optional(m_window->pos()) : std::nullopt;
    if (place)
        QTimer::singleShot(0, m_window, [this] { MoveClearOfOthers(*m_window); });
    TDialog(&m_frame, rig).DoModal();
    if (place)
        m_window->move(*place);
    // Continue would add the calibration's counts to the last spectrum.
    if (rig.hasCounted && m_devices.IsDeviceConnected())
        m_acquisition.ClearDeviceSpectrum();
}

void CCameraCommands::CalibrateSpots() {
    constexpr uint16_t FOR_SPOTS = 0;
    constexpr uint16_t USUAL = 2;
    if (!Window().Open())
        return;
    if (!(m_devices.GetProfile().cam.viewDiam > 0))
        return m_services.questions.Tell({IDS_CAMERA_SCALE_MISSING});
    SetVideo(FOR_SPOTS);
    Calibrate<CCalibrateXraySpotsDialog>();
    SetVideo(USUAL);
}

// Not every instrument knows the command.
void CCameraCommands::SetVideo(uint16_t state) {
    constexpr int FIELD = 1;
    constexpr int BITS_OF_FIELD = 2;
    if (m_devices.IsDeviceConnected())
        m_devices.GetDevice()->Instrument().Library().SET_VIDEO(1 << FIELD, state << FIELD * BITS_OF_FIELD);
}
