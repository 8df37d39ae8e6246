#include "view/LineMarkers.h"

#include "platform/Text.h"
#include "xraydata/LineLimits.h"
#include "xraydata/WyvDatabase.h"

#include <algorithm>
#include <cmath>

namespace {

struct TFamily {
    ESeries series;
    ELineFamily family;
    const char* name; // its lines are numbered after it
    const char* letter;
};

using TMarkerOrder = std::vector<TLineMarker*>;

} // namespace

static constexpr TFamily FAMILIES[] = {
    {SERIES_K, FAMILY_ALPHA, "KA", "α"}, {SERIES_K, FAMILY_BETA, "KB", "β"},  {SERIES_L, FAMILY_ALPHA, "LA", "α"},
    {SERIES_L, FAMILY_BETA, "LB", "β"},  {SERIES_L, FAMILY_GAMMA, "LG", "γ"},
};
static constexpr char LAST_LINE_DIGIT = '7';
static constexpr double OVERLAP_HALF_WIDTHS = 3;
static constexpr double HIDING_RATIO = 2;
static constexpr double EXPLAINED_SHARE = 0.95;

static double CountAt(const std::vector<uint32_t>& counts, double channel) {
    return channel > -1 && channel < static_cast<double>(counts.size()) && !counts.empty()
               ? counts[static_cast<size_t>(std::max(channel, 0.0))]
               : 0;
}

double TResultCounts::FitAt(double channel) const {
    return CountAt(fit, channel);
}

double TResultCounts::BackgroundAt(double channel) const {
    return CountAt(background, channel);
}

double TResultCounts::NetAtEnergy(double energy) const {
    const double channel = ChannelFromEnergy(energy, calibration.energy);
    return FitAt(channel) - BackgroundAt(channel);
}

static double OneForZero(double value) {
    return value == 0 ? 1 : value;
}

// The lines are those of one element.
static const TXrayRecord* FindFirstLine(std::span<const TXrayRecord> lines, const TFamily& family) {
    for (std::string name = family.name + std::string("0"); name.back() <= LAST_LINE_DIGIT; ++name.back()) {
        const auto found =
            std::ranges::find_if(lines, [&](const TXrayRecord& line) { return EqualNoCase(line.Line, name); });
        if (found != lines.end() && found->Use)
            return &*found;
    }
    return nullptr;
}

// The first marker that has counts under it comes to stand at them; the others keep their ratios to it.
static void NormalizeSeries(std::span<TLineMarker> markers, ESeries series, const TResultCounts& counts) {
    double factor = 0;
    for (TLineMarker& marker : markers) {
        if (marker.series != series)
            continue;
        if (factor == 0) {
            marker.height = OneForZero(marker.height);
            factor = counts.NetAtEnergy(marker.energy) / marker.height;
        }
        marker.height *= factor;
    }
}

static std::vector<TLineMarker>
CollectMarkers(const CDatabase& database, std::span<const TResultElementMarker> elements, const TResultCounts& counts) {
    std::string numbers = "0";
    for (const TResultElementMarker& element : elements)
        numbers += "," + std::to_string(element.number);
    const auto lines = SelectRecords<TXrayRecord>(database, "ANumb IN (" + numbers + ")", {}, "ANumb, rowid");
    if (!lines)
        return {};

    std::vector<TLineMarker> markers;
    for (const TResultElementMarker& element : elements) {
        const auto ownLines = std::ranges::equal_range(*lines, element.number, {}, &TXrayRecord::ANumb);
        const size_t first = markers.size();
        for (const TFamily& family : FAMILIES) {
            const bool isShown =
                family.series == SERIES_K ? IsKSeriesShown(element.number) : IsLSeriesShown(element.number);
            if (const TXrayRecord* line = isShown ? FindFirstLine(ownLines, family) : nullptr)
                markers.push_back({element.number, family.series, family.family, line->Energy,
                                   line->NewProbability * 100, element.intensity, element.series,
                                   SafeFormat("%s %s", ElementSymbol(element.number), SeriesName(family.series)),
                                   family.letter});
        }
        for (const ESeries series : {SERIES_K, SERIES_L})
            NormalizeSeries(std::span(markers).subspan(first), series, counts);
    }
    return markers;
}

static TMarkerOrder HighestFirst(std::vector<TLineMarker>& markers, double TLineMarker::*value) {
    TMarkerOrder order;
    for (TLineMarker& marker : markers)
        order.push_back(&marker);
    std::ranges::stable_sort(order, [value](auto* a, auto* b) { return a->*value > b->*value; });
    return order;
}

static bool IsOfAnalyticalSeries(const TLineMarker& marker) {
    return marker.analyticalSeries == SERIES_NONE || marker.analyticalSeries == marker.series;
}

// An alpha line in the peak of an earlier line of the order was normalised to counts that are not its own. Its series
// gets the share of that peak that the intensities of the two elements give it. `ofAlpha`: which earlier lines count.
static void SharePeaks(const TMarkerOrder& order, bool ofAlpha, const TDoubleTriple& width) {
    for (auto first = order.begin(); first != order.end(); ++first) {
        TLineMarker& peak = **first;
        if ((peak.family == FAMILY_ALPHA) != ofAlpha || !IsOfAnalyticalSeries(peak))
            continue;
        const double reach = OVERLAP_HALF_WIDTHS * WidthFromEnergy(peak.energy, width) / 2;
        for (TLineMarker* line : std::span(first + 1, order.end())) {
            if (line->family != FAMILY_ALPHA || line->weight == peak.weight || !IsOfAnalyticalSeries(*line) ||
                !(std::abs(line->energy - peak.energy) <= reach))
                continue;
            line->height = OneForZero(line->height);
            peak.weight = OneForZero(peak.weight);
            const double ratio = line->weight / peak.weight * (peak.height / line->height);
            for (TLineMarker* relative : order)
                if (relative->number == line->number && relative->series == line->series)
                    relative->height *= ratio;
        }
    }
}

static void SuppressHiddenLines(const TMarkerOrder& order, const TDoubleTriple& width) {
    for (auto first = order.begin(); first != order.end(); ++first) {
        const TLineMarker& peak = **first;
        const double half = OneForZero(WidthFromEnergy(peak.energy, width) / 2);
        for (TLineMarker* line : std::span(first + 1, order.end())) {
            const double distance = (line->energy - peak.energy) / half;
            if (std::abs(distance) <= OVERLAP_HALF_WIDTHS &&
                std::exp(-distance * distance / 2) * peak.height / OneForZero(line->height) > HIDING_RATIO)
                line->height = 0;
        }
    }
}

std::vector<TLineMarker> BuildLineMarkers(const CDatabase& database, std::span<const TResultElementMarker> elements,
                                          const TResultCounts& counts) {
    std::vector<TLineMarker> markers = CollectMarkers(database, elements, counts);
    const TDoubleTriple& width = counts.calibration.width;
    SharePeaks(HighestFirst(markers, &TLineMarker::weight), true, width);
    const TMarkerOrder byHeight = HighestFirst(markers, &TLineMarker::height);
    SharePeaks(byHeight, false, width);
    SuppressHiddenLines(byHeight, width);
    for (TLineMarker& marker : markers)
        if (marker.height != 0)
            marker.height = counts.NetAtEnergy(marker.energy);
    return markers;
}

bool IsPeakAbsent(const TResultCounts& counts, double lineEnergy, double probeEnergy, double extraCounts) {
    if (std::abs(probeEnergy - lineEnergy) > WidthFromEnergy(lineEnergy, counts.calibration.width))
        return true;
    const double channel = ChannelFromEnergy(probeEnergy, counts.calibration.energy) + 0.5;
    return extraCounts + counts.BackgroundAt(channel) > EXPLAINED_SHARE * counts.FitAt(channel);
}
