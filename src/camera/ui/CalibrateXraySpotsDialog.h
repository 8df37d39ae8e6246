#pragma once

#include "camera/SpotCalibration.h"
#include "camera/ui/CalibrateCameraBaseDialog.h"

// Finds where the beam of each collimator falls in the camera's picture, or lets the user set it.
class CCalibrateXraySpotsDialog final : public CCalibrateCameraBaseDialog {
  public:
    CCalibrateXraySpotsDialog(QWidget* parent, TGeometryRig& rig);

  private:
    void Run() override;
    bool HasResult() const override { return m_set.HasResults(); }
    TArchiveFiles MakeFiles() const override { return MakeArchiveFiles(m_set); }
    const THardwareProfile* CalibratedProfile() const override { return &m_set.profile; }
    void SaveSettings() override;
    void EnableControls() override;

    std::optional<TSpotSettings> ReadSpotSettings(EMessages messages) const;
    bool ReadSpotSelection(); // whether a row is ticked
    void FillSpotList();
    void EditSpotManually(int row);

    TSpotCalibrationSet m_set;
    QTreeWidget& m_list;
};
