#pragma once

#include "platform/ui/Dialog.h"

// The title picture with the program's version. A click closes it.
class CAboutDlg : public CDialog {
  public:
    explicit CAboutDlg(QWidget* parent);

  protected:
    void mousePressEvent(QMouseEvent* event) override;
};
