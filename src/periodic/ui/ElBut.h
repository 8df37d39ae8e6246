#pragma once

#include <QAbstractButton>

// Who owns the buttons of the chemical elements and knows their state; `z` is an atomic number. It repaints the buttons
// whose state it changes.
class CElButtonHandler {
  public:
    virtual bool IsCurrentElement(int z) const = 0;
    // False for an element that the table has opened with, until the user goes to it.
    virtual bool IsChosenElement(int z) const = 0;
    virtual void SetCurrentElement(int z) = 0;
    virtual bool IsElementSelected(int z) const = 0;
    virtual void SetElementSelected(int z, bool selected) = 0;
    virtual bool GetElementStranger(int z) const = 0;

  protected:
    ~CElButtonHandler() = default;
};

// The button of an element in the periodic table. A click makes the element current, a second one selects it or takes
// it out; the right button does both at once.
class CElBut : public QAbstractButton {
    Q_OBJECT

  public:
    CElBut(CElButtonHandler& handler, int z, const QColor& selectedColor, QWidget* parent = nullptr);

  protected:
    void mousePressEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

  private:
    CElButtonHandler& m_handler;
    int m_z;
    QColor m_selectedColor;
};
