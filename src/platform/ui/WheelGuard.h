#pragma once

#include <QObject>

// Keeps the mouse wheel, wherever it turns in passing, from changing a value: only the box or field that has the focus
// follows it, and the wheel itself moves the focus nowhere. Elsewhere it scrolls what is around the control.
class CWheelGuard : public QObject {
    Q_OBJECT

  public:
    CWheelGuard(); // for all windows of the program

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
};
