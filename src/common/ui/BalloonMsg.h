#pragma once

#include "common/BalloonTitle.h"
#include "platform/Questions.h"

#include <QPoint>

#include <optional>

class QTreeWidget;
class QTreeWidgetItem;
class QWidget;

// Messages that need no answer: a balloon points at what they are about. There is one at a time. Escape or a click on
// it closes it. Every other key or click does its usual work, as Escape does beneath a tip; the balloon goes with it,
// or after half a minute.

// What answers the user, at the middle of a control or at a point of it; without a control that can be seen, at the
// main window.
void ShowBalloonAtWindow(const QWidget* control, const TMessageText& message, std::optional<QPoint> point = {});
// What comes unasked, at the command's button or control in the bars of the main window. A warning stays until somebody
// has closed it or has been there long enough to read it. Until then later ones wait, and so does every one for which
// there is no place: while a dialog is open, or while the user works with another program. What was said of the command
// before is replaced; an empty message only takes it back.
void ShowBalloonForCommand(int command, const TMessageText& message);

// A wrong entry: the control, or the list with this row selected, gets the focus.
void ShowControlError(QWidget& control, const TMessageText& message, std::optional<QPoint> point = {});
void ShowFieldError(QWidget& control, int text); // a text without arguments
void ShowListCellError(QTreeWidget& list, QTreeWidgetItem& item, int column, const TMessageText& message);

bool IsBalloonShown();
void HideBalloon();
