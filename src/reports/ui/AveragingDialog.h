#pragma once

#include "platform/ui/Dialog.h"

// Asks how many measurements make one average.
class CAvergaingNDialog : public CDialog {
  public:
    CAvergaingNDialog(QWidget* parent, int32_t& count);

  protected:
    void OnOK() override;

  private:
    int32_t& m_count;
};

// False leaves the count as it was.
bool RunAveragingCountDialog(QWidget* parent, int32_t& count);
