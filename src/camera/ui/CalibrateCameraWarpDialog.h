#pragma once

#include "camera/SquareCalibration.h"
#include "camera/ui/CalibrateCameraBaseDialog.h"

#include <QTimer>

class CPolygonEditCtrl;

// Finds the warp that undoes the slant of the camera. The rectified picture follows corners, side and zoom.
class CCalibrateCameraWarpDialog final : public CCalibrateCameraBaseDialog {
  public:
    CCalibrateCameraWarpDialog(QWidget* parent, TGeometryRig& rig);

  private:
    void Run() override;
    // Not while it is behind what the window shows.
    bool HasResult() const override { return m_rectification && !m_isOutdated; }
    TArchiveFiles MakeFiles() const override { return MakeArchiveFiles(m_snapshot, *m_rectification); }
    const THardwareProfile* CalibratedProfile() const override {
        return m_rectification ? &m_rectification->profile : nullptr;
    }
    void SaveSettings() override;

    std::optional<TSquareSettings> ReadSquareSettings(EMessages messages) const;
    void StepZoom(int steps);
    void UpdateLater(std::chrono::milliseconds delay);
    void UpdateRectification();

    CPolygonEditCtrl* m_oblique;
    CPolygonEditCtrl* m_rectified;
    QTimer m_updateTimer;
    TSquareSnapshot m_snapshot;
    std::optional<TSquareRectification> m_rectification;
    bool m_isOutdated = false;
};
