#pragma once

#include "view/MouseModes.h"

#include <QCursor>

// The shape of the mouse pointer over a plot, while the given button is at work in that mode.
QCursor PlotCursor(EMouseMode mode, Qt::MouseButton held);
