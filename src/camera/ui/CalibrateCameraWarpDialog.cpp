#include "camera/ui/CalibrateCameraWarpDialog.h"

#include "camera/Ids.h"
#include "camera/ui/PolygonEditCtrl.h"
#include "common/UserSettings.h"
#include "common/ui/BalloonMsg.h"
#include "platform/ui/UpDown.h"
#include "profile/ProfileTexts.h"

#include <QComboBox>

#include <cmath>

using namespace std::chrono_literals;

constexpr int LOWEST_ZOOM = 33; // percent
constexpr int HIGHEST_ZOOM = 300;
constexpr auto AFTER_TYPING = 500ms;
constexpr auto AFTER_DRAGGING = 250ms;

CCalibrateCameraWarpDialog::CCalibrateCameraWarpDialog(QWidget* parent, TGeometryRig& rig)
    : CCalibrateCameraBaseDialog(IDD_CAMERA_PERSPECTIVE, parent, rig),
      m_oblique(Place(IDC_SQUARE_OBLIQUE, new CPolygonEditCtrl)),
      m_rectified(Place(IDC_SQUARE_RECTIFIED, new CPolygonEditCtrl)) {
    ShowNumber(IDC_SQUARE_SIDE, Get(rig.services.settings, SQUARE_SIDE));
    ShowNumber(IDC_SQUARE_ZOOM, Get(rig.services.settings, SQUARE_ZOOM) * 100);

    m_updateTimer.setSingleShot(true);
    connect(&m_updateTimer, &QTimer::timeout, this, &CCalibrateCameraWarpDialog::UpdateRectification);
    // OnChange would also come when the box loses the focus, and disable the very button that is being pressed.
    connect(Control<QComboBox>(IDC_SQUARE_SIDE), &QComboBox::editTextChanged, this,
            [this] { UpdateLater(AFTER_TYPING); });
    OnChange(IDC_SQUARE_ZOOM, [this] { UpdateLater(AFTER_TYPING); });
    connect(Control<CUpDown>(IDC_SQUARE_ZOOM_ARROWS), &CUpDown::Stepped, this, &CCalibrateCameraWarpDialog::StepZoom);
    connect(m_oblique, &CPolygonEditCtrl::PointMoved, this, [this] {
        m_snapshot.corners = m_oblique->Points();
        UpdateLater(AFTER_DRAGGING);
    });
    OnCommand(IDC_GEOMETRY_WRITE, [this] {
        // The warp puts the picture upright from now on, and carries its size.
        if (WriteToDevice(m_rectification->profile)) {
            m_rig.camera.SetOwnOrientation({});
            m_rig.camera.ChooseMode(-1);
        }
    });
}

void CCalibrateCameraWarpDialog::SaveSettings() {
    if (const std::optional<TSquareSettings> square = ReadSquareSettings(EMessages::No)) {
        (void)Set(m_rig.services.settings, SQUARE_SIDE, square->side);
        (void)Set(m_rig.services.settings, SQUARE_ZOOM, square->zoom);
    }
}

std::optional<TSquareSettings> CCalibrateCameraWarpDialog::ReadSquareSettings(EMessages messages) const {
    const std::optional<double> side = ReadPositive(IDC_SQUARE_SIDE, messages);
    if (!side)
        return std::nullopt;
    if (const std::optional<double> zoom = ReadReal(IDC_SQUARE_ZOOM); zoom >= LOWEST_ZOOM && zoom <= HIGHEST_ZOOM)
        return TSquareSettings{*side, *zoom / 100};
    if (messages == EMessages::Yes)
        ShowControlError(*Control(IDC_SQUARE_ZOOM),
                         {IDS_NUMBER_BETWEEN_EXPECTED, {std::to_string(LOWEST_ZOOM), std::to_string(HIGHEST_ZOOM)}});
    return std::nullopt;
}

void CCalibrateCameraWarpDialog::StepZoom(int steps) {
    const std::optional<double> zoom = ReadReal(IDC_SQUARE_ZOOM);
    const double next = !zoom ? 0 : steps > 0 ? std::floor(*zoom) + 1 : std::ceil(*zoom) - 1;
    if (next < LOWEST_ZOOM || next > HIGHEST_ZOOM)
        return;
    ShowNumber(IDC_SQUARE_ZOOM, next);
    UpdateLater(AFTER_TYPING);
}

void CCalibrateCameraWarpDialog::Run() {
    if (!ReadSquareSettings(EMessages::Yes))
        return;
    auto wait = m_rig.services.questions.ShowWait();
    m_snapshot = {m_rig.camera.GrabRaw()};
    if (!m_snapshot.picture.isNull())
        m_snapshot.corners = LocateSquareCorners(m_snapshot.picture, m_rig.services.settings);
    m_oblique->SetPolygon(m_snapshot.picture, m_snapshot.corners);
    UpdateRectification();
    wait.reset();
    if (m_snapshot.picture.isNull())
        m_rig.services.questions.Tell({IDS_SNAPSHOT_FAILED});
}

void CCalibrateCameraWarpDialog::UpdateLater(std::chrono::milliseconds delay) {
    m_isOutdated = true;
    m_updateTimer.start(delay);
    EnableControls();
}

void CCalibrateCameraWarpDialog::UpdateRectification() {
    const std::optional<TSquareSettings> settings = ReadSquareSettings(EMessages::No);
    if (!settings)
        return;
    const bool hasSnapshot = !m_snapshot.picture.isNull();
    m_rectification = hasSnapshot ? RectifySquare(m_snapshot, *settings, m_profile) : std::nullopt;
    m_isOutdated = false;
    if (hasSnapshot && !m_rectification)
        ShowBalloonAtWindow(m_rectified, {IDS_CORNERS_UNUSABLE});
    else
        HideBalloon();
    m_rectified->SetPolygon(m_rectification ? m_rectification->picture : QImage());
    SetText(IDC_GEOMETRY_RESULT, m_rectification ? FormatProfileCamera(m_rectification->profile) : std::string());
    EnableControls();
}
