#pragma once

#include "program/Dice.h"

#include <QPointer>
#include <QWidget>

#include <map>

class QAbstractButton;
class QAbstractItemView;
class QComboBox;
class QFileDialog;
class QMenu;

// Mouse and keyboard of somebody who does not know what the windows mean. Each operation is one step. It returns when
// the dialogs that it has opened are closed, and its window may be gone by then.
class CRandomHands {
  public:
    explicit CRandomHands(CDice& dice) : m_dice(dice) {}

    // What the user could reach in it.
    static std::vector<QWidget*> ControlsOf(QWidget& window);

    // Whether it shows a control that was never used.
    bool HasNews(QWidget& window) const;

    // Any of its controls, but rather one that was seldom used. A message, a menu and a dialog of Qt's get a whole
    // answer.
    void Use(QWidget& window);
    // A click, drag, turn of the wheel or key, somewhere on it.
    void Touch(QWidget& widget);
    void UseMouse(QWidget& widget, QPoint point);
    // By OK, or as with the button in its title.
    void Leave(QWidget& window, bool accepts);

  private:
    void Step(const QWidget& control, const std::string& what);
    int UsesOf(const QWidget& control) const;
    void UseControl(QWidget& control);
    void Press(QAbstractButton& button);
    void Type(QWidget& field);
    void FillClipboard();
    void Choose(QComboBox& box);
    void Choose(QMenu& menu);
    void UseRow(QAbstractItemView& list);
    void ChooseFile(QFileDialog& dialog);
    QKeyCombination ChooseKey(const QWidget& widget);
    void PressKey(QWidget& widget);
    QPoint PointIn(const QRect& area);

    CDice& m_dice;
    std::map<std::string, int> m_uses; // by the kind of control
};
