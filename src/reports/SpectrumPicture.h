#pragma once

#include "reports/SpectrumChart.h"
#include "results/AnalysisResult.h"
#include "results/ImageData.h"

#include <optional>

// The picture of a result's spectrum that templates ask for.

constexpr int ALL_SPECTRA = -1;

// One for each spectrum that the index asks for, with labels like "Fe Ka". They refer to the spectra.
std::vector<TChartCurve> MakeReportCurves(const TResultSpectra& spectra, int index,
                                          std::span<const TResultLineMarker> markers);

// No side gets more than 2400 pixels. Margin and letters follow the height that was asked for.
TChartSettings MakeReportChartSettings(QSize requested);

// None when there is no such spectrum, or the picture cannot be made.
std::optional<CImageData> RenderBitmapToPng(const TResultSpectra& spectra, int index,
                                            std::span<const TResultLineMarker> markers, QSize requested);
