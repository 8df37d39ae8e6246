#pragma once

#include "platform/Settings.h"

#include <QList>

class QMainWindow;
class QWidget;

// The bars of the main window between two runs. A bar is a toolbar or dock widget whose object name is its number.

QList<QWidget*> FindBars(const QMainWindow& window);

void SaveBarLayout(const QMainWindow& window, CSettings section);
// False, and nothing has moved, when no layout was saved, or one of other bars than the window has now.
bool RestoreBarLayout(QMainWindow& window, const CSettings& section);
