#pragma once

#include "camera/DriveCalibration.h"
#include "camera/ui/CalibrateCameraBaseDialog.h"
#include "platform/ui/SafeFileDialog.h"

class CHotEdit;
class QTreeWidgetItem;

// Finds the best drive position of each collimator, or lets the user set it.
class CCalibrateCollimatorDriveDialog final : public CCalibrateCameraBaseDialog {
  public:
    CCalibrateCollimatorDriveDialog(QWidget* parent, TGeometryRig& rig);

  private:
    void Run() override;
    bool HasResult() const override;
    TArchiveFiles MakeFiles() const override { return MakeArchiveFiles(m_set); }
    void SaveSettings() override;
    void EnableControls() override;

    const TCalibrationRegime& ChosenRegime() const;
    bool ReadStartStep(EMessages messages);
    bool ReadDriveSelection();
    void FillDriveList();
    void ShowResults();
    void OnActivated(QTreeWidgetItem& item, int column);
    void EditDrivePosition(TDrivePosition& entry);
    void ReadDrivePositions();
    std::optional<std::filesystem::path> ChooseFile(EFileDialog kind);
    void LoadSettingsFile();
    void SaveSettingsFile();

    TDriveCalibrationSet m_set;
    TDriveSettings m_settings;
    const TCalibrationRegime m_calibrationRegime;
    const TCalibrationRegime m_productRegime;
    QTreeWidget& m_list;
    CHotEdit* m_cellEditor;
};
