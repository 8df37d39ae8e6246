#include "view/PlotGeometry.h"

#include "common/Numbers.h"

TChannelSpan TPlotGeometry::ChannelsIn(const QRect& columns) const {
    if (channels == 0)
        return {};
    const double channelsPerPixel = static_cast<double>(channels) / width;
    return {BoundedIndex((columns.left() - originX) * channelsPerPixel - 1, channels),
            BoundedIndex((columns.right() + 1 - originX) * channelsPerPixel + 1, channels)};
}
