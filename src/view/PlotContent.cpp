#include "view/PlotContent.h"

#include "common/Colors.h"
#include "document/WyvDoc.h"
#include "products/ProductSession.h"
#include "services/Services.h"

#include <algorithm>
#include <cmath>

std::optional<int> TPlotContent::FirstUnexcitedChannel(TChannelSpan span) const {
    for (int channel = span.first; tubeVoltage && channel <= span.last; ++channel)
        if (EnergyFromChannel(channel, calibration.energy) > *tubeVoltage)
            return channel;
    return std::nullopt;
}

double TPlotContent::LargestValueAt(int channel) const {
    if (channel < 0 || channel >= channels)
        return 0;
    double largest = isOwnShown ? std::max(own.values[channel], 0.0) : 0;
    for (const TPlotCurve& curve : comparisons)
        largest = std::max(largest, curve.values[channel]);
    return largest;
}

static std::vector<double> FiniteValues(std::span<const double> values, size_t channels) {
    std::vector<double> finite(channels);
    for (size_t i = 0; i < std::min(values.size(), channels); ++i)
        finite[i] = std::isfinite(values[i]) ? values[i] : 0;
    return finite;
}

static std::vector<double> NetCounts(std::span<const uint32_t> counts, std::span<const uint32_t> background,
                                     bool subtracted, size_t channels) {
    std::vector<double> net(counts.begin(), counts.end());
    net.resize(channels);
    for (size_t i = 0; subtracted && i < std::min(background.size(), channels); ++i)
        net[i] -= background[i];
    return net;
}

static TPlotResult MakeResult(const CWyvDoc& document, size_t channels) {
    const CShownResult& shown = document.ShownResult();
    const auto fit = shown.FitCounts();
    const auto background = shown.BackgroundCounts();
    TPlotResult result{
        .fit = {FiniteValues(shown.FitCurve(), channels),
                NetCounts(fit, background, document.IsBackgroundSubtracted(), channels)},
        .background = FiniteValues(shown.BackgroundCurve(), channels),
        .countScale = document.Comparison().Own().ScaleFactor,
        .counts = {document.GetSpectrum().calibration,
                   {fit.begin(), fit.end()},
                   {background.begin(), background.end()}},
    };
    if (const CWyvDatabase* database = document.Services().products.Database().Get())
        result.markers = BuildLineMarkers(*database, shown.Elements(), result.counts);
    return result;
}

TPlotContent MakePlotContent(const CWyvDoc& document) {
    const TSpectrum& spectrum = document.GetSpectrum();
    const size_t channels = spectrum.ChannelCount();
    const auto curveOf = [&](const TCompareSpectrum& entry) {
        return TPlotCurve{FiniteValues(entry.Values, channels),
                          NetCounts(entry.Counts, entry.Background, document.IsBackgroundSubtracted(), channels),
                          ColorFromNumber(entry.Colour), entry.DrawMode};
    };
    const CComparison& comparison = document.Comparison();
    TPlotContent content{
        .channels = spectrum.ChannelCount(),
        .calibration = spectrum.calibration,
        .isEmpty = !document.HasSpectrum(),
        .own = curveOf(comparison.Own()),
        .isOwnShown = comparison.IsDrawn(comparison.Own()),
    };
    if (content.isEmpty)
        std::ranges::fill(content.own.values, 0);
    for (const TCompareSpectrum& entry : std::span(comparison.Entries()).subspan(1))
        if (comparison.IsDrawn(entry))
            content.comparisons.push_back(curveOf(entry));
    if (document.ShownResult().IsShown())
        content.result = MakeResult(document, channels);

    const CProduct* product = document.Services().products.Registry().ActiveProduct();
    if (!product || product->Settings().GetFlag(ESetting::ControlEnable))
        content.tubeVoltage = spectrum.voltage;
    return content;
}

TExtremes ComputeExtremes(const TPlotContent& content, TChannelSpan span) {
    TExtremes extremes;
    const auto visit = [&](const TPlotCurve& curve, bool setsFirstMinimum) {
        for (int i = span.first; i <= span.last; ++i) {
            const double value = curve.values[i];
            extremes.maximum = std::max(extremes.maximum, value);
            extremes.maximumCount = std::max(extremes.maximumCount, curve.counts[i]);
            if (value != 0 && (value < extremes.minimum || (extremes.minimum == 0 && setsFirstMinimum)))
                extremes.minimum = value;
            if (value > 0 && (value < extremes.smallestPositive || extremes.smallestPositive == 0))
                extremes.smallestPositive = value;
        }
    };
    if (content.isOwnShown)
        visit(content.own, true);
    if (content.result)
        visit(content.result->fit, false);
    for (const TPlotCurve& curve : content.comparisons)
        visit(curve, true);
    return extremes;
}
