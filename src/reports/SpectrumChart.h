#pragma once

#include "spectrum/Spectrum.h"

#include <QColor>
#include <QFont>
#include <QImage>

#include <span>
#include <string>
#include <vector>

// Spectra over an energy axis, with labels above their peaks, as a picture for reports. Sizes are pixels.

struct TChartLabel {
    std::string text;
    double energy = 0;    // keV
    double intensity = 0; // of two labels that would overlap, the stronger one is shown
};

enum class EChartMode { Dots, Columns, InvertingColumns, Line, Steps };

struct TChartCurve {
    const TSpectrum& spectrum;
    EChartMode mode;
    QColor colour;
    std::vector<TChartLabel> labels;
    QColor labelColour;
};

struct TChartAxisSettings {
    std::string caption;
    bool hasLine = true;
    bool hasTickLabels = true;
};

struct TChartSettings {
    QSize size;
    int margin = 0;
    QFont labelFont;
    QFont axisFont;
    QColor axisColour;
    TChartAxisSettings energyAxis;
    TChartAxisSettings countAxis;
    std::string title;
};

struct TChartTick {
    int position;
    QString text; // empty where the axis has its caption
};

struct TPlacedChartLabel {
    QString text;
    QRect box;
    QColor colour;
};

// Where everything goes. The axes meet at (left, bottom).
struct TChartLayout {
    int left = 0;
    int top = 0;
    int right = 0;
    int bottom = 0;
    std::vector<TChartTick> energyTicks; // none, and no caption, where there is no room
    std::vector<TChartTick> countTicks;
    std::vector<std::vector<int>> columns; // for each curve its heights, from the left to the end of its spectrum
    std::vector<TPlacedChartLabel> labels; // only the visible ones
};

TChartLayout LayOutSpectrumChart(std::span<const TChartCurve> curves, const TChartSettings& settings);

// On white. Null when the size is empty or there is no memory for it.
QImage RenderSpectrumChart(std::span<const TChartCurve> curves, const TChartSettings& settings);
