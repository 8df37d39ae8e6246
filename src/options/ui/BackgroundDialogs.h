#pragma once

#include "platform/ui/Dialog.h"
#include "products/SettingRecords.h"

// In both dialogs OK replaces the caller's record; Cancel leaves it.

// How a stored background spectrum is scaled to the measured one.
class CCustomBgNormEditDialog : public CDialog {
  public:
    CCustomBgNormEditDialog(QWidget* parent, TCustomBgNorm& norm);

  protected:
    void OnOK() override;

  private:
    ESpectrumNormalization ChosenKind() const;
    void UpdateControls();

    TCustomBgNorm& m_norm;
};

// A range of energies whose background is detected with a parameter of its own.
class CAltBgEditDialog : public CDialog {
  public:
    CAltBgEditDialog(QWidget* parent, double usualParameter, TAltBackground& background);

  protected:
    void OnOK() override;

  private:
    void UpdateControls();

    TAltBackground& m_background;
};
