#pragma once

#include "platform/ui/ToolBarEx.h"

class CFrameWindow;
class CWyvDoc;
class QLabel;
class QProgressBar;

// The operator panel: large buttons with their names, for the few commands of routine work.
class CCustomBar : public CToolBarEx {
  public:
    // The frame gets the commands of the buttons.
    explicit CCustomBar(CFrameWindow& frame);

    // An operator has no other bar: this one also gets the product box, the button that starts and stops, and how far
    // the measurement has come.
    void AddMeasuringControls(QWidget* productBox);
    void ShowProgress(const CWyvDoc* document);

  private:
    CFrameWindow& m_frame;
    QProgressBar* m_progress = nullptr;
    QLabel* m_remaining = nullptr;
};
