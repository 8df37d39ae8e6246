#pragma once

#include "camera/ScaleCalibration.h"
#include "camera/ui/CalibrateCameraBaseDialog.h"

// Finds how many millimetres the camera's picture covers.
class CCalibrateCameraScaleDialog final : public CCalibrateCameraBaseDialog {
  public:
    CCalibrateCameraScaleDialog(QWidget* parent, TGeometryRig& rig);

  private:
    void Run() override;
    bool HasResult() const override { return m_result.has_value(); }
    TArchiveFiles MakeFiles() const override { return MakeArchiveFiles(*m_result); }
    const THardwareProfile* CalibratedProfile() const override { return m_result ? &m_result->profile : nullptr; }
    void SaveSettings() override;
    void ShowResult(std::optional<TCameraScaleResult> result);

    std::optional<TCameraScaleResult> m_result;
};
