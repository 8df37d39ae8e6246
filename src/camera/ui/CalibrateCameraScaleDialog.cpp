#include "camera/ui/CalibrateCameraScaleDialog.h"

#include "camera/Ids.h"
#include "profile/ProfileTexts.h"

constexpr const char* DIAMETER = "CircleD";
constexpr double USUAL_DIAMETER = 10;

CCalibrateCameraScaleDialog::CCalibrateCameraScaleDialog(QWidget* parent, TCalibrationRig& rig)
    : CCalibrateCameraBaseDialog(IDD_CAMERA_SCALE, parent, rig) {
    ShowNumber(IDC_CIRCLE_DIAMETER, LoadCalibrationNumber(rig.services.settings, DIAMETER, USUAL_DIAMETER));
    OnCommand(IDC_GEOMETRY_WRITE, [this] {
        // The profile carries the orientation from now on.
        if (WriteToDevice(m_result->profile))
            m_rig.camera.SetOwnOrientation({});
    });
}

void CCalibrateCameraScaleDialog::SaveSettings() {
    if (const std::optional<double> diameter = ReadPositive(IDC_CIRCLE_DIAMETER, EMessages::No))
        SaveCalibrationNumber(m_rig.services.settings, DIAMETER, *diameter);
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
        ShowFailure(std::get<TCalibrationFailure>(outcome));
}
