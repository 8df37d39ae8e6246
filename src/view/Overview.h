#pragma once

#include "view/PlotLayout.h"

// The overview pane shows the whole spectrum under a header, and in it the window: the part that the plot shows.

constexpr int OVERVIEW_HEADER_HEIGHT = 32;

struct TOverviewLayout {
    TPlotGeometry geometry; // its box is all below the header
    QRect window;
    bool isWindowWhole = true; // it leaves no more than a few pixels of the box at any side
};

// The plot must have channels.
TOverviewLayout LayOutOverview(const TPlot& plot, QSize size);

// The counts at the upper and at the lower edge of the window.
struct TWindowCounts {
    int64_t top = 0;
    int64_t bottom = 0;
};
TWindowCounts GetWindowCounts(const TPlot& plot);
