#pragma once

#include <optional>
#include <string>
#include <vector>

// The vertical axis of the plot: its range and its ticks.

// The largest and the smallest of some shown values. Zeros do not count; without other values all are 0.
struct TExtremes {
    double maximum = 0;
    double minimum = 0;
    double smallestPositive = 0;
    double maximumCount = 0; // before the scaling to other spectra, but without a subtracted background
};

// From the bottom to the top of the axis. Levels are the shown values themselves, or on a logarithmic axis thousandths
// of their natural logarithms. The top is always above the bottom.
struct TCountRange {
    bool logarithmic = false;
    double bottom = 0;
    double top = 1;

    double Span() const { return top - bottom; }
    // How many levels a value stands above the bottom. What has no logarithm stands on the bottom.
    double Plotted(double value) const;
    double ValueAt(double level) const;
};

struct TCountAxisMode {
    bool logarithmic = false;
    bool scaleToVisible = true;
    bool headroom = false;     // a third more above the highest value
    bool wholeDecades = false; // a logarithmic axis begins at a power of ten
};

TCountRange ComputeCountRange(const TExtremes& all, const TExtremes& visible, const TCountAxisMode& mode);

// The exponent of the power of ten at which a logarithmic axis begins for its smallest value, which is above 0.
int LowDecade(double value);

// A step of the series 1, 2, 5, 10 between 1e-5 and 1e9: from 1 on the next one below, else the next one above.
double RoundAxisStep(double value);

// The first step from `start` on whose ticks are more than `minSpacing` pixels apart. None above 1e9.
std::optional<double> FindAxisStep(double start, double pixelsPerUnit, int minSpacing);

// For the numbers of a linear axis, 0 to 6.
int AxisDecimals(double top, double bottom, int minSpacing, int axisPixels);

struct TAxisTick {
    double position = 0; // levels above the bottom of the count axis, or a channel
    std::string text;
};

// What the ticks have to fit into.
struct TCountAxisRoom {
    int pixels = 0; // from the bottom to the top of the whole axis
    int zoom = 1;
    int textHeight = 0;
    // The piece that can be seen, in pixels above the bottom.
    int from = 0;
    int to = 0;
};

struct TCountTicks {
    std::vector<TAxisTick> ticks; // ascending
    // What the margin keeps room for, so that it stays the same while the ticks change.
    int digits = 1;
    bool hasPoint = false;
};

TCountTicks ComputeCountTicks(const TCountRange& range, const TCountAxisRoom& room);
