#pragma once

#include "platform/Settings.h"

#include <QColor>

#include <array>

enum class EDisplayColor {
    Background,
    InactiveBackground, // in the overview, outside the range that the plot shows
    DisabledBackground, // at energies above the tube's voltage
    Spectrum,
    Histogram,  // the curve of a result
    Pointer,    // the cursor line
    KlmPointer, // the lines of the element at the cursor
    Text,
    Grid,
    SelectedElement, // in the periodic table
};

constexpr size_t DISPLAY_COLOR_COUNT = static_cast<size_t>(EDisplayColor::SelectedElement) + 1;

// The colours of plots and of the periodic table, as the user has chosen them.
struct TDisplayColors {
    std::array<QColor, DISPLAY_COLOR_COUNT> all;

    QColor& operator[](EDisplayColor color) { return all[static_cast<size_t>(color)]; }
    const QColor& operator[](EDisplayColor color) const { return all[static_cast<size_t>(color)]; }
    bool operator==(const TDisplayColors&) const = default;
};

TDisplayColors DefaultDisplayColors();
TDisplayColors ReadDisplayColors(const CSettings& settings);
// The caller emits CChanges::Display.
TStatus WriteDisplayColors(CSettings& settings, const TDisplayColors& colors);
