#pragma once

#include "camera/LiveCamera.h"
#include "platform/Commands.h"

#include <QPointer>

class CAcquisition;
class CDeviceManager;
class CWebCam;
class QWidget;

// The main window's commands for the camera's window and the four calibrations of the instrument's geometry.
class CCameraCommands final : public QObject, public CCommandTarget {
  public:
    CCameraCommands(QWidget& frame, TServices& services, CDeviceManager& devices, CAcquisition& acquisition,
                    CLiveCamera& camera);
    ~CCameraCommands() override;

    CWebCam& Window();
    bool IsCameraVisible() const;
    // Whether the window is open, and where.
    void SaveWindow();

  private:
    bool HasCamera() const;
    bool IsIdle() const;
    void OnDeviceStarted();
    bool PrepareCamera();
    void CalibrateSpots();
    void SetVideo(uint16_t state);
    template<class TDialog>
    void Calibrate();

    QWidget& m_frame;
    TServices& m_services;
    CDeviceManager& m_devices;
    CAcquisition& m_acquisition;
    CLiveCamera& m_camera;
    QPointer<CWebCam> m_window; // made when it is first needed
    bool m_hasDeviceStarted = false;
};
