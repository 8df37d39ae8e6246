#pragma once

#include "camera/CalibrationWorker.h"
#include "camera/GeometryRig.h"
#include "platform/ui/Dialog.h"

#include <QTimer>

// A dialog about one collimator in which the user switches the X-rays on and off. They go off with the dialog, and the
// camera gets its usual aim back.
class CXraySwitchDialog : public CDialog {
  public:
    void done(int result) override;

  protected:
    CXraySwitchDialog(int id, QWidget* parent, TGeometryRig& rig, const THardwareProfile& profile,
                      const TCalibrationRegime& regime);

    TGeometryRig& m_rig;

  private:
    void SwitchOn();
    void SwitchOff();
    void ShowSwitch();

    const TCalibrationRegime m_regime;
    std::unique_ptr<CCalibrationWorker> m_worker; // while they are on
};

// A collimator's entry in the profile, set by hand. The camera's aim follows the typing.
class CCollimatorEditor final : public CXraySwitchDialog {
  public:
    CCollimatorEditor(QWidget* parent, TGeometryRig& rig, const THardwareProfile& profile, int collimator);

    // After OK.
    const TProfileCollimator& GetEntry() const { return m_entry; }
    const CImageData& GetPicture() const { return m_picture; }

  private:
    void OnOK() override;
    // The first control that is wrong; 0 when the entry has been read.
    int ReadControls(TProfileCollimator& entry) const;
    void FollowControls();

    const TProfileCamera m_camera;
    TProfileCollimator m_entry;
    CImageData m_picture;
};

// A collimator's drive position, set by hand. The drive follows a second after the typing, and goes back on Cancel.
class CCollimatorPositionEditor final : public CXraySwitchDialog {
  public:
    CCollimatorPositionEditor(QWidget* parent, TGeometryRig& rig, const THardwareProfile& profile,
                              const TCalibrationRegime& regime, int position);

    // What the instrument holds.
    int GetPosition() const { return m_sent; }
    void done(int result) override;

  private:
    void OnOK() override;
    std::optional<int> ReadPosition() const;
    void SendLater();
    bool SendTyped();
    bool EndTrial(EDriveTrials end);

    const int m_collimator;
    const int m_original;
    int m_sent;
    QTimer m_sendTimer;
};
