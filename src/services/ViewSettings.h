#pragma once

#include "platform/Settings.h"

// How the user wants spectra to be shown.

// How an identified element is named. The settings keep the number; any other number means the name.
enum class EElementRepresentation : int32_t { Name = 0, Symbol = 1, SymbolAndMass = 2 };

struct TViewSettings {
    static constexpr const char* SECTION = "Properties";
    static constexpr const char* LOG_SCALE = "Default Scale";
    static constexpr const char* SHOW_LABELS = "Show Labels";
    static constexpr const char* SHOW_LABEL_BOXES = "Show Labels Rect";
    static constexpr const char* SHOW_SCALE = "Show Scale";
    static constexpr const char* SHOW_GRID = "Show Grid";
    static constexpr const char* ELEMENT_REPRESENTATION = "Element Representation";
    // These two belong to each document, which reads them itself.
    static constexpr const char* DRAW_MODE = "Default View";
    static constexpr const char* SUBTRACT_BACKGROUND = "Subtract Background";
    // Whether a switch that is flipped in a window is kept for new windows.
    static constexpr const char* AUTO_SAVE = "AutoSave";

    bool logScale = false;
    bool showLabels = true;
    bool showLabelBoxes = false;
    bool showScale = true;
    bool showGrid = true;
    EElementRepresentation elementRepresentation = EElementRepresentation::Symbol;
    bool operator==(const TViewSettings&) const = default;
};

TViewSettings ReadViewSettings(const CSettings& settings);

// Whether tiled windows stand side by side. Until the user has chosen, the shape of the screen decides, once.
bool IsVerticalTiling(CSettings& settings);
TStatus SaveVerticalTiling(CSettings& settings, bool vertical);
// More than one and a half times as wide as high.
bool IsWideScreen();
