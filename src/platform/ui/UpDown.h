#pragma once

#include <QAbstractSpinBox>

// Two small arrows beside a field, which its owner changes.
class CUpDown : public QAbstractSpinBox {
    Q_OBJECT

  public:
    explicit CUpDown(QWidget* parent = nullptr);

    void stepBy(int steps) override { Q_EMIT Stepped(steps); }

  Q_SIGNALS:
    void Stepped(int steps); // above 0: up

  protected:
    StepEnabled stepEnabled() const override { return StepUpEnabled | StepDownEnabled; }
};
