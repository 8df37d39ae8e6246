#pragma once

#include <QPoint>
#include <QSize>

#include <array>
#include <optional>
#include <string>

class QRect;
class QWidget;

// Where windows stand and whether they are open, kept in a section of the settings between runs. A window that would
// reach beyond the screens comes back moved and, if it can be resized, made smaller, so that all of it is seen.

// In "NAME.On", "NAME.X" and "NAME.Y".
void SaveWindowOnFlag(const std::string& section, const std::string& name, bool on);
bool IsWindowOnFlag(const std::string& section, const std::string& name);
void SaveWindowPosition(const QWidget& window, const std::string& section, const std::string& name);
void ClearWindowPosition(const std::string& section, const std::string& name);
// The fallback is for a window without a position, or whose screen is gone. False: it has not been moved.
bool RestoreWindowPosition(QWidget& window, const std::string& section, const std::string& name,
                           std::optional<QPoint> fallback = {});

// The names of a window's place and size: x, y, width, height.
using TRectNames = std::array<std::string, 4>;
// "NAME PosX", "NAME PosY", "NAME Width", "NAME Height".
TRectNames RectNames(const std::string& name);
// The rectangle that a window has when it is not maximised. False: the settings have none that the screens show.
void SaveWindowRect(const QWidget& window, const std::string& section, const TRectNames& names);
bool RestoreWindowRect(QWidget& window, const std::string& section, const TRectNames& names);

// Moves a window from its usual place so far that it covers none of the program's other small windows and no bar of the
// main window, where the screen has room for that. `coming` is the size to which it may grow.
void MoveClearOfOthers(QWidget& window, QSize coming = {});

// Whether a screen shows at least so much of it; by default a piece that the mouse can take hold of.
bool IsRectOnScreen(const QRect& place, QSize least = {24, 24});
