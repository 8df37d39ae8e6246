#include "view/CountAxis.h"

#include "common/Numbers.h"

#include <algorithm>
#include <cmath>
#include <numbers>

static constexpr double LEVELS_PER_LOGARITHM = 1000;
static constexpr double DECADE = LEVELS_PER_LOGARITHM * std::numbers::ln10; // in levels
static constexpr double HEADROOM = 4.0 / 3;
static constexpr double SMALLEST_SHARE = 0.01; // of the whole range that the visible channels get
static constexpr double SMALLEST_SPAN = 1e-9;
static constexpr double EMPTY_BOTTOM = 0.01;        // of a logarithmic axis without values,
static constexpr double EMPTY_DECADE_VALUE = 0.001; // and what stands for them where it has whole decades
static constexpr int STEPS_IN_WINDOW = 10;

static constexpr double STEPS[] = {
    1e-5, 2e-5, 5e-5, 1e-4, 2e-4, 5e-4, 1e-3, 2e-3, 5e-3, 0.01, 0.02, 0.05, 0.1, 0.2, 0.5,
    1,    2,    5,    10,   20,   50,   100,  200,  500,  1e3,  2e3,  5e3,  1e4, 2e4, 5e4,
    1e5,  2e5,  5e5,  1e6,  2e6,  5e6,  1e7,  2e7,  5e7,  1e8,  2e8,  5e8,  1e9,
};
static constexpr double LARGEST_STEP = std::end(STEPS)[-1];

static double LevelOf(double value) {
    return value > 0 ? LEVELS_PER_LOGARITHM * std::log(value) : 0;
}

static double LevelOfDecade(double exponent) {
    return LevelOf(std::pow(10.0, exponent));
}

double TCountRange::Plotted(double value) const {
    if (!logarithmic)
        return value - bottom;
    return value > 0 ? LevelOf(value) - bottom : 0;
}

double TCountRange::ValueAt(double level) const {
    return logarithmic ? std::exp(level / LEVELS_PER_LOGARITHM) : level;
}

int LowDecade(double value) {
    return static_cast<int>(std::log(value) / std::log(10.0)) - (value < 1 ? 1 : 0);
}

// The top for the visible channels: noise far from the peaks is not blown up to the whole height.
static double RaisedTop(double top, double bottomAll, double topAll) {
    return topAll > bottomAll ? std::max(top, bottomAll + SMALLEST_SHARE * (topAll - bottomAll)) : top;
}

static TCountRange LinearRange(const TExtremes& all, const TExtremes& visible, const TCountAxisMode& mode) {
    const double top = mode.scaleToVisible ? RaisedTop(visible.maximum, all.minimum, all.maximum)
                                           : all.maximum * (mode.headroom ? HEADROOM : 1);
    return {false, 0, top < SMALLEST_SPAN ? 1 : top};
}

static TCountRange LogarithmicRange(const TExtremes& all, const TExtremes& visible, const TCountAxisMode& mode) {
    if (all.maximum <= 0)
        return {true, mode.wholeDecades ? LevelOfDecade(LowDecade(EMPTY_DECADE_VALUE)) : LevelOf(EMPTY_BOTTOM), 0};

    const double factor = mode.headroom ? HEADROOM : 1;
    TCountRange range{true, LevelOf(factor * all.smallestPositive), LevelOf(factor * all.maximum)};
    double smallest = all.smallestPositive;
    if (mode.scaleToVisible) {
        const double largest = visible.maximum > 0 ? visible.maximum : SMALLEST_SHARE * all.maximum;
        range.top = RaisedTop(LevelOf(largest), range.bottom, range.top);
        if (visible.smallestPositive > 0)
            smallest = visible.smallestPositive;
        range.bottom = LevelOf(smallest);
    }
    if (mode.wholeDecades)
        range.bottom = LevelOfDecade(LowDecade(smallest));
    if (range.Span() < SMALLEST_SPAN) { // one value only: it stands at the top, where it can be seen
        range.top = range.bottom;
        range.bottom -= DECADE;
    }
    return range;
}

TCountRange ComputeCountRange(const TExtremes& all, const TExtremes& visible, const TCountAxisMode& mode) {
    return mode.logarithmic ? LogarithmicRange(all, visible, mode) : LinearRange(all, visible, mode);
}

double RoundAxisStep(double value) {
    if (value >= 1)
        return std::upper_bound(std::begin(STEPS), std::end(STEPS), value)[-1];
    return *std::lower_bound(std::begin(STEPS), std::end(STEPS), value);
}

std::optional<double> FindAxisStep(double start, double pixelsPerUnit, int minSpacing) {
    for (double step = RoundAxisStep(start); step <= LARGEST_STEP;) {
        if (step * pixelsPerUnit > minSpacing)
            return step;
        const double next = RoundAxisStep(2 * step);
        step = next > step ? next : 2 * step; // 2 would be rounded back to itself
    }
    return std::nullopt;
}

static int DecimalsOfStep(double step) {
    static constexpr double LIMITS[] = {1, 0.1, 0.01, 1e-3, 1e-4, 1e-5};
    return static_cast<int>(std::ranges::count_if(LIMITS, [step](double limit) { return step < limit; }));
}

int AxisDecimals(double top, double bottom, int minSpacing, int axisPixels) {
    const double span = top - bottom;
    return DecimalsOfStep(FindAxisStep(span / STEPS_IN_WINDOW, axisPixels / span, minSpacing).value_or(0));
}

static TCountTicks LinearTicks(const TCountRange& range, const TCountAxisRoom& room) {
    const double pixelsPerUnit = room.pixels / range.Span();
    const double lowest = std::max(room.from, 0) / pixelsPerUnit;
    const double highest = room.to / pixelsPerUnit;
    const double top = std::min(highest, range.top);

    TCountTicks axis;
    axis.digits = static_cast<int>(FormatDoubleFixed(std::trunc(top), 0).size());
    const std::optional<double> step =
        FindAxisStep(range.Span() / STEPS_IN_WINDOW / room.zoom, pixelsPerUnit, room.textHeight);
    if (!step)
        return axis;

    const int decimals = std::max(AxisDecimals(top, lowest, room.textHeight, room.pixels), DecimalsOfStep(*step));
    axis.digits += decimals;
    axis.hasPoint = decimals > 0;
    for (double i = std::ceil(lowest / *step); i * *step <= highest; ++i)
        axis.ticks.push_back({i * *step, FormatDoubleFixed(i * *step, decimals)});
    return axis;
}

static TCountTicks LogarithmicTicks(const TCountRange& range, const TCountAxisRoom& room) {
    const double pixelsPerLevel = room.pixels / range.Span();
    const double top = std::min(range.top, range.bottom + room.to / pixelsPerLevel);
    const int low = RoundToNearestInt(std::floor(range.bottom / DECADE + 0.5));
    const int high = RoundToNearestInt(std::trunc(top / DECADE)) + (top > 0 ? 1 : 0);
    const bool withHalves = DECADE * pixelsPerLevel >= 2 * room.textHeight;

    const int decimals = std::max(-low, 0);
    const int wholeDigits = std::max(high, 1);
    TCountTicks axis{{}, std::max(wholeDigits, decimals + 1), decimals + 1 >= wholeDigits};
    std::optional<int> previous;
    const auto add = [&](double number, int decade) {
        const double plotted = LevelOfDecade(decade + std::log10(number)) - range.bottom;
        const int height = RoundToLong(plotted * pixelsPerLevel);
        const bool isCrowded = !withHalves && previous && height - *previous < room.textHeight;
        if (height < room.from || height > room.to || isCrowded)
            return;
        axis.ticks.push_back({plotted, FormatDoubleFixed(number * std::pow(10.0, decade), std::max(-decade, 0))});
        previous = height;
    };
    for (int decade = low; decade <= high; ++decade) {
        add(1, decade);
        if (withHalves)
            add(3, decade);
    }
    return axis;
}

TCountTicks ComputeCountTicks(const TCountRange& range, const TCountAxisRoom& room) {
    if (room.pixels <= 0 || room.to <= room.from)
        return {};
    return range.logarithmic ? LogarithmicTicks(range, room) : LinearTicks(range, room);
}
