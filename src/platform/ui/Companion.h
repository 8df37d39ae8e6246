#pragma once

#include <QPointer>
#include <QWidget>

#include <vector>

// Hides and disables a label, a unit or arrows together with the controls that they belong to: the companion is shown
// while any of these is, and enabled likewise. The controls lie within the companion's parent.
class CCompanion : public QObject {
    Q_OBJECT

  public:
    CCompanion(QWidget& companion, const std::vector<QWidget*>& controls); // goes with the companion

    void Replace(const QWidget& control, QWidget& other);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void Watch(QWidget& control);
    void Follow();

    QWidget& m_companion;
    std::vector<QPointer<QWidget>> m_controls;
};
