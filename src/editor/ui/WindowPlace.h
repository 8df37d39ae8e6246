#pragma once

#include "platform/ui/WindowPlacement.h"

namespace Kez {

// The names under which the editor's windows keep their places, each in a section of its own.
inline const TRectNames WINDOW_PLACE{"WndX", "WndY", "WndW", "WndH"};

} // namespace Kez
