#include "view/Overview.h"

#include <cmath>

static constexpr int PADDING = 5; // pixels above and below the spectrum
static constexpr double EMPTY_TOP = 20;
static constexpr double SMALLEST_VALUE = 1e-11;

static TCountRange WholeRange(const TPlot& plot) {
    const bool logarithmic = plot.settings.logScale;
    const TExtremes all = plot.all.maximum < SMALLEST_VALUE ? TExtremes{EMPTY_TOP, 1, 1} : plot.all;
    return ComputeCountRange(all, all, {.logarithmic = logarithmic, .scaleToVisible = false, .wholeDecades = true});
}

// The rows of a window that reaches from the smallest to the largest of the visible values.
static void FollowVisibleValues(QRect& window, const TPlot& plot, const TPlotGeometry& geometry) {
    const TExtremes& visible = plot.visible;
    const auto rowOf = [&geometry](double value) {
        const double share = std::clamp(geometry.range.Plotted(value) / geometry.range.Span(), 0.0, 1.0);
        return geometry.box.bottom() + 1 - static_cast<int>(geometry.box.height() * share);
    };
    const bool hasDecade = geometry.range.logarithmic && visible.smallestPositive > 0;
    const bool isEmpty = plot.all.maximum < SMALLEST_VALUE;
    // A single value has the decade below it, as the whole range has.
    const double lowest = hasDecade ? std::pow(10.0, LowDecade(visible.smallestPositive)) : 0;
    window.setBottom(rowOf(lowest < visible.maximum ? lowest : lowest / 10) - 1);
    window.setTop(rowOf(isEmpty ? EMPTY_TOP : visible.maximum));
    if (window.top() > geometry.box.top() + PADDING)
        window.setTop(window.top() - PADDING);
}

TOverviewLayout LayOutOverview(const TPlot& plot, QSize size) {
    const QRect box(0, OVERVIEW_HEADER_HEIGHT, size.width(), std::max(size.height() - OVERVIEW_HEADER_HEIGHT, 0));
    const int height = std::max(box.height() - 2 * PADDING, 1);
    TOverviewLayout layout{{
        .channels = plot.content.channels,
        .range = WholeRange(plot),
        .width = std::max(size.width(), 1),
        .baseline = box.bottom() - PADDING,
        .height = height,
        .box = box,
        .floor = box.bottom(),
    }};

    const TChannelSpan visible = plot.viewport.Visible();
    QRect& window = layout.window;
    window.setLeft(layout.geometry.X(visible.first));
    window.setRight(std::max(layout.geometry.X(visible.last + 1) - 1, window.left()));
    if (plot.viewport.IsScaledToVisible()) {
        FollowVisibleValues(window, plot, layout.geometry);
    } else {
        const TVerticalWindow shown = plot.viewport.VerticalWindow();
        window.setTop(box.top() + static_cast<int>(height * shown.top));
        window.setBottom(box.top() + 2 * PADDING + static_cast<int>(height * shown.bottom) - 1);
    }
    layout.isWindowWhole = (window + QMargins(PADDING, PADDING, PADDING, PADDING)).contains(box);
    return layout;
}

TWindowCounts GetWindowCounts(const TPlot& plot) {
    if (plot.viewport.IsScaledToVisible())
        return {static_cast<int64_t>(plot.visible.maximumCount), 0};
    const TVerticalWindow shown = plot.viewport.VerticalWindow();
    const TCountRange range = plot.CountRange();
    const auto countsAt = [&](double depth) {
        const bool isOnLogarithmicAxis = range.logarithmic && depth > 0 && depth < 1 && plot.all.maximum > 0;
        const double share =
            isOnLogarithmicAxis ? range.ValueAt(range.top - depth * range.Span()) / plot.all.maximum : 1 - depth;
        return static_cast<int64_t>(plot.all.maximumCount * share);
    };
    return {countsAt(shown.top), countsAt(shown.bottom)};
}
