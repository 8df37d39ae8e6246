#pragma once

#include <QToolButton>

class CCommandRouter;

// The button of a bar that stops the measurement while one runs, and else starts one. Balloons for either command point
// at it.
class CStartStopButton : public QToolButton {
  public:
    explicit CStartStopButton(CCommandRouter& commands, QWidget* parent = nullptr);

  protected:
    void mouseDoubleClickEvent(QMouseEvent* event) override;

  private:
    void ShowCommand(QAction* command);
};
