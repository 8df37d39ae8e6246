#pragma once

#include "platform/ui/ToolBarEx.h"

class CFrameWindow;

// The operator panel: large buttons with their names, for the few commands of routine work.
class CCustomBar : public CToolBarEx {
  public:
    // The frame gets the commands of the buttons.
    explicit CCustomBar(CFrameWindow& frame);

    // An operator has no other bar: this one also gets the product box and the button that starts and stops.
    void AddMeasuringControls(QWidget* productBox);

  private:
    CFrameWindow& m_frame;
};
