#pragma once

#include "camera/LiveCamera.h"
#include "platform/ui/Dialog.h"

// The window with the live picture of the sample. The camera runs while it is shown.
class CWebCam final : public CDialog {
  public:
    CWebCam(QWidget& frame, const TServices& services, CLiveCamera& camera);

    // False when no camera works; the user has been told, and the window is hidden.
    bool Open();
    // With the camera and the mode that are chosen now.
    bool Reopen();
    void Close();
    void SavePlace();

  private:
    void OnOK() override {}
    void OnCancel() override { Close(); }
    void keyPressEvent(QKeyEvent* event) override;

    void PlaceFirstTime();
    void FitToVideo();
    void ShowSwitches();
    void Turn(const TCameraOrientation& change);
    void SaveSnapshot();
    void ChooseMode();

    TServices m_services;
    CLiveCamera& m_camera;
    bool m_isPlaced = false;
    int m_snapshotNumber = 1;
};
