#include "camera/ui/CalibrateCameraScaleDialog.h"

#include "camera/Ids.h"
#include "common/UserSettings.h"
#include "profile/ProfileTexts.h"

CCalibrateCameraScaleDialog::CCalibrateCameraScaleDialog(QWidget* parent, TGeometryRig& rig)
    : CCalibrateCameraBaseDialog(IDD_CAMERA_SCALE, parent, rig) {
    ShowNumber(IDC_CIRCLE_DIAMETER, Get(rig.services.settings, CIRCLE_DIAMETER));
    OnCommand(IDC_GEOMETRY_WRITE, [this] {
        // The profile carries the orientation and the picture's size from now on.
        if (WriteToDevice(m_result->profile)) {
            m_rig.camera.SetOwnOrientation({});
            m_rig.camera.ChooseMode(-1);
        }
    });
}

void CCalibrateCameraScaleDialog::SaveSettings() {
    if (const std::optional<double> diameter = ReadPositive(IDC_CIRCLE_DIAMETER, EMessages::No))
        (void)Set(m_rig.services.settings, CIRCLE_DIAMETER, *diameter);
}

void CCalibrateCameraScaleDialog::ShowResult(std::optional<TCameraScaleResult> result) {
    m_result = std::move(result);
    SetText(IDC_GEOMETRY_RESULT, m_result ? FormatProfileCamera(m_result->profile) : std::string());
    EnableControls();
}

void CCalibrateCameraScaleDialog::Run() {
    const std::optional<double> diameter = ReadPositive(IDC_CIRCLE_DIAMETER, EMessages::Yes);
    if (!diameter)
        return;
    ShowResult(std::nullopt);
    auto wait = m_rig.services.questions.ShowWait();
    auto outcome = MeasureCameraScale(m_rig.camera, *diameter, m_profile);
    wait.reset();
    if (auto* result = std::get_if<TCameraScaleResult>(&outcome))
        ShowResult(std::move(*result));
    else
        ShowFailure(std::get<TGeometryFailure>(outcome));
}
