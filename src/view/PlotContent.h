#pragma once

#include "document/CompareSpectrum.h"
#include "view/CountAxis.h"
#include "view/LineMarkers.h"
#include "view/Viewport.h"

#include <QColor>

#include <optional>
#include <vector>

class CWyvDoc;

// All vectors here have a value for each channel, and every value is finite.

struct TPlotCurve {
    std::vector<double> values; // as they are drawn
    std::vector<double> counts; // before the scaling, but without a subtracted background
    QColor color;
    EDrawMode mode = EDrawMode::Line;
};

struct TPlotResult {
    TPlotCurve fit;
    std::vector<double> background; // as it is drawn; 0 where it is subtracted
    double countScale = 1;          // counts for each drawn unit
    TResultCounts counts;
    std::vector<TLineMarker> markers;
};

// What the plot of a document shows. It is a copy, so that painting and printing never depend on what happens to the
// document meanwhile.
struct TPlotContent {
    int channels = 0;
    TSpectrumCalibration calibration;
    bool isEmpty = true;               // nothing was measured yet
    std::optional<double> tubeVoltage; // kV; none where the program does not control the tube
    TPlotCurve own;
    bool isOwnShown = true;
    std::vector<TPlotCurve> comparisons; // those that are shown
    std::optional<TPlotResult> result;

    // The result is drawn only with its spectrum.
    const TPlotResult* DrawnResult() const { return result && isOwnShown ? &*result : nullptr; }
    // The first of the channels that lies above the tube's voltage.
    std::optional<int> FirstUnexcitedChannel(TChannelSpan span) const;
    // Of all shown spectra; 0 outside them.
    double LargestValueAt(int channel) const;
};

TPlotContent MakePlotContent(const CWyvDoc& document);

// Of the shown spectra and the result's fit. The fit only lowers a minimum that the own spectrum has set, or one below
// 0.
TExtremes ComputeExtremes(const TPlotContent& content, TChannelSpan span);
