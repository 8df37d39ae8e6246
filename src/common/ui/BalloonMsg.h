#pragma once

#include "common/BalloonTitle.h"
#include "platform/Questions.h"

#include <QPoint>

#include <optional>

class QTreeWidget;
class QTreeWidgetItem;
class QWidget;

// Notices that need no answer: a balloon points at what they are about. There is one at a time; it goes with the next
// key or click, or after half a minute. While the main window is minimised, its place in the task bar blinks instead.

// At the middle of a control, or at a point of it; without a control that can be seen, at the main window.
void ShowBalloonAtWindow(const QWidget* control, const TMessageText& message, std::optional<QPoint> point = {});
// At the command's button or control in the bars of the main window.
void ShowBalloonForCommand(int command, const TMessageText& message);

// A wrong entry: the control, or the list with this row selected, gets the focus.
void ShowControlError(QWidget& control, const TMessageText& message, std::optional<QPoint> point = {});
void ShowFieldError(QWidget& control, int text, std::optional<QPoint> point = {}); // a text without arguments
void ShowListCellError(QTreeWidget& list, QTreeWidgetItem& item, int column, const TMessageText& message);

bool IsBalloonShown();
void HideBalloon();
