#pragma once

#include "camera/LiveCamera.h"
#include "platform/ui/Dialog.h"

// The choice among the sizes in which the camera gives its picture.
class CWebCamModeDialog final : public CDialog {
  public:
    CWebCamModeDialog(QWidget* parent, std::vector<TCameraMode> modes, int mode);

    int GetMode() const; // its index; -1: none

  private:
    std::vector<TCameraMode> m_modes;
};

// Brightness, contrast and whatever else the camera's driver offers. Every change takes effect at once.
class CWebCamPropertiesDialog final : public CDialog {
  public:
    CWebCamPropertiesDialog(QWidget* parent, CLiveCamera& camera);

  private:
    QWidget* MakeWidget(const TCameraControl& control);
    void Set(uint32_t id, int value);
    void ShowValues();

    CLiveCamera& m_camera;
    std::map<uint32_t, QWidget*> m_widgets;
};
