#pragma once

#include <QAbstractSpinBox>
#include <QPointer>

#include <optional>

// Two small arrows beside a field. The field's Up and Down keys step too.
class CUpDown : public QAbstractSpinBox {
    Q_OBJECT

  public:
    explicit CUpDown(QWidget* parent = nullptr);

    void SetField(QWidget& field);
    // Each step changes the number in the field, as if the user had typed it. Without a range the owner does that.
    void SetRange(double lowest, double highest);

    void stepBy(int steps) override;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return sizeHint(); }

  Q_SIGNALS:
    void Stepped(int steps); // above 0: up

  protected:
    StepEnabled stepEnabled() const override { return StepUpEnabled | StepDownEnabled; }
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    struct TRange {
        double lowest;
        double highest;
    };

    QPointer<QWidget> m_field;
    std::optional<TRange> m_range;
};
