#pragma once

#include "services/ViewSettings.h"
#include "view/LabelLayout.h"

// Everything that decides what a plot looks like.
struct TPlot {
    TPlotContent content;
    CViewport viewport;
    TViewSettings settings;
    TExtremes all;     // of the content's channels,
    TExtremes visible; // and of those in the viewport

    TCountRange CountRange() const;
};

// Where the parts of a plot go, in the pixels of a window or a page.
struct TPlotLayout {
    TPlotGeometry geometry;
    std::vector<TAxisTick> countTicks; // none of either when neither scale nor grid is shown
    std::vector<TAxisTick> energyTicks;
    std::vector<TPlacedLabel> labels;
};

// In a window of the viewport's size. The viewport is told the left margin, which follows the numbers of the count
// axis.
TPlotLayout LayOutWindow(TPlot& plot, const TMeasureText& measure);

// Pages are laid out as for a printer with so many pixels to the inch, whatever the real one has.
constexpr int PAGE_RESOLUTION = 600;

constexpr int PagePixels(double millimetres) {
    return static_cast<int>(millimetres * PAGE_RESOLUTION / 25.4);
}

constexpr int PAGE_TICK_LENGTH = PagePixels(2);
constexpr int PAGE_NUMBER_DISTANCE = 3 * PAGE_TICK_LENGTH / 2; // from the axis

struct TPage {
    QSize size;    // of the printable area
    QPoint offset; // of that area on the paper
    std::string energyUnit;
    std::string scaleNote; // what the count axis shows; may be empty
};

struct TPageLayout : TPlotLayout {
    int footerY = 0; // the upper edge of its first line
};

// The part of the plot that the window shows, scaled to the page.
TPageLayout LayOutPage(const TPlot& plot, const TPage& page, const TMeasureText& measure);
