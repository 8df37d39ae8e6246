#pragma once

#include "view/CountAxis.h"
#include "view/Viewport.h"

#include <QRect>

#include <algorithm>
#include <cmath>

// Where channels and values lie in a window or on a page, in its pixels. The whole plot may be much larger than the box
// through which it is seen.
struct TPlotGeometry {
    int channels = 0;
    TCountRange range;
    int originX = 0;     // the column of channel 0
    int width = 1;       // of all channels
    int baseline = 0;    // the row of the range's bottom
    int height = 1;      // from there to the range's top
    double rounding = 0; // added before the fraction of a pixel is dropped
    QRect box;
    int floor = 0; // the lowest row of the box that shows counts: bars stand on it

    int X(double channel) const { return originX + Pixel(width * channel / channels); }
    int Y(double value) const { return baseline + Pixel(-height * range.Plotted(value) / range.Span()); }
    // A tick of the count axis takes the nearest row.
    int YOfTick(const TAxisTick& tick) const {
        return baseline - static_cast<int>(height * tick.position / range.Span() + 0.5);
    }

    // The channels in the columns of a rectangle, and the next ones outside, from which a line comes in.
    TChannelSpan ChannelsIn(const QRect& columns) const;

  private:
    // What lies very far outside, or nowhere, stays a number that painting can take.
    int Pixel(double distance) const {
        constexpr double FAR = 1e6;
        return static_cast<int>(std::floor(distance > -FAR ? std::min(distance + rounding, FAR) : -FAR));
    }
};
