#pragma once

#include "platform/Settings.h"

// How the user wants spectra to be shown.

// How an identified element is named. The settings keep the number; any other number means the name.
enum class EElementRepresentation : int32_t { Name = 0, Symbol = 1, SymbolAndMass = 2 };

struct TViewSettings {
    bool logScale = false;
    bool showLabels = false;
    bool showLabelBoxes = false;
    bool showScale = false;
    bool showGrid = false;
    EElementRepresentation elementRepresentation = EElementRepresentation::Name;
    bool operator==(const TViewSettings&) const = default;
};

TViewSettings DefaultViewSettings();
TViewSettings ReadViewSettings(const CSettings& settings);

// Whether tiled windows stand side by side. Until the user has chosen, the shape of the screen decides, once.
bool IsVerticalTiling(CSettings& settings);
// More than one and a half times as wide as high.
bool IsWideScreen();
