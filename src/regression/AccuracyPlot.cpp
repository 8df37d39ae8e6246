#include "regression/AccuracyPlot.h"

#include "platform/Resources.h"
#include "platform/Text.h"
#include "regression/Ids.h"
#include "regression/MethodTexts.h"

#include <algorithm>
#include <cmath>

// In pixels.
static constexpr int MARGIN = 15;
static constexpr int MARK_DISTANCE = 4; // from the edge
static constexpr int MOUSE_REACH = 4;

bool TAccuracyPoint::IsOutlier() const {
    return error > 0 && std::abs(calculated - certified) > error;
}

// Intensities that are due to be computed again count too: while a fit stands, they are those that it was made from.
static const TElementValues* FindLastIntensities(const CProduct& product, const std::string& sample,
                                                 const std::string& method) {
    for (const TElementValuesRecord& record : product.IntensityRecords())
        if (record.firstName == sample && record.secondName == method)
            return &record.values;
    return nullptr;
}

static double Calculate(const TAnalyteFit& fit, const TElementValues& intensities) {
    const auto valueOf = [&](int32_t input) {
        const std::optional<TElementIndex> element = TElementIndex::FromAtomicNumber(input);
        return element ? intensities[*element] : 1;
    };
    double sum = 0;
    for (const TEceCell& term : fit.terms)
        sum += term.Coeff * valueOf(term.InputA) * valueOf(term.InputB);
    return sum;
}

TAccuracyData CollectAccuracyData(const CProduct& product, const CProductMethod& method, const TAnalyteFit& fit) {
    const TElementIndex analyte = fit.element;
    TAccuracyData data{.errorRms = method.FitStatistics.ResidualRms[analyte],
                       .combinedError = method.FitStatistics.TotalError[analyte],
                       .unitSuffix = GetUnitSuffix(product.GetMeasurementUnit())};
    for (const CStandardSample& sample : product.Samples()) {
        const TElementValues* intensities = FindLastIntensities(product, sample.Name, method.Name);
        if (intensities && sample.IsCertified(analyte))
            data.points.push_back({sample.Name, sample.Certified[analyte], Calculate(fit, *intensities),
                                   std::max(sample.CertifiedErrors[analyte], 0.0),
                                   !method.IsExcluded(analyte, sample.Name)});
    }
    return data;
}

// It is at least as wide as the band of the combined error, and never empty.
static std::pair<double, double> RangeOf(const TAccuracyData& data, double TAccuracyPoint::*value) {
    static constexpr double SMALLEST_SPAN = 1e-7;
    const auto [lowest, highest] = std::ranges::minmax_element(data.points, {}, value);
    double from = (*lowest).*value;
    double to = (*highest).*value;
    if (2 * data.combinedError + from > to) {
        const double centre = (from + to) / 2;
        from = centre - data.combinedError;
        to = centre + data.combinedError;
    }
    return to - from < SMALLEST_SPAN ? std::pair(from - SMALLEST_SPAN, to + SMALLEST_SPAN) : std::pair(from, to);
}

CAccuracyLayout::CAccuracyLayout(const TAccuracyData& data, int side) : m_data(data), m_side(side) {
    const auto certified = RangeOf(data, &TAccuracyPoint::certified);
    const auto calculated = RangeOf(data, &TAccuracyPoint::calculated);
    m_minimum = std::min(certified.first, calculated.first);
    m_maximum = std::max(certified.second, calculated.second);
}

// Error bars can be of any length, and a damaged product may hold what is no number. The result always makes an int.
double CAccuracyLayout::Pixels(double span) const {
    const double pixels = span * (m_side - 2 * MARGIN) / (m_maximum - m_minimum);
    return pixels > 0 ? std::min<double>(pixels, m_side) : 0;
}

double CAccuracyLayout::X(double concentration) const {
    return MARGIN + Pixels(concentration - m_minimum);
}

double CAccuracyLayout::Y(double concentration) const {
    return m_side - X(concentration);
}

static int SquaredDistance(QPoint a, QPoint b) {
    return QPoint::dotProduct(a - b, a - b);
}

std::vector<CAccuracyLayout::TSpot> CAccuracyLayout::SpotsAt(QPoint mouse) const {
    std::vector<TSpot> spots;
    for (const TAccuracyPoint& point : m_data.points)
        spots.push_back({QPoint(int(X(point.certified)), int(Y(point.calculated))), &point});
    for (const double end : {m_maximum, m_minimum}) {
        spots.push_back({QPoint(int(X(end)), m_side - MARK_DISTANCE), nullptr, end});
        spots.push_back({QPoint(MARK_DISTANCE, int(Y(end))), nullptr, end});
    }
    std::erase_if(spots,
                  [&](const TSpot& spot) { return SquaredDistance(spot.anchor, mouse) > MOUSE_REACH * MOUSE_REACH; });
    return spots;
}

static std::string DescribePoint(const TAccuracyPoint& point) {
    static constexpr double LOWEST_SHOWN_VALUE = -0.5;
    if (point.calculated < LOWEST_SHOWN_VALUE)
        return point.sample;
    const std::string name = SafeFormat("%s: %s\n", LoadText(IDS_ACCURACY_SAMPLE), point.sample);
    if (!point.included)
        return SafeFormat("%s\n%s", name, LoadText(IDS_ACCURACY_EXCLUDED));
    return SafeFormat("%s%s: %s\n%s: %s", name, LoadText(IDS_ACCURACY_CERTIFIED), FormatShortNumber(point.certified),
                      LoadText(IDS_ACCURACY_CALCULATED), FormatShortNumber(point.calculated));
}

std::string CAccuracyLayout::TipAt(QPoint mouse) const {
    const std::vector<TSpot> spots = SpotsAt(mouse);
    const auto nearest =
        std::ranges::min_element(spots, {}, [&](const TSpot& spot) { return SquaredDistance(spot.anchor, mouse); });
    if (nearest == spots.end())
        return {};
    return nearest->point ? DescribePoint(*nearest->point) : FormatShortNumber(nearest->mark) + m_data.unitSuffix;
}

int LargePlotSide(int areaWidth, int areaHeight, int extraWidth, int extraHeight) {
    return std::min(areaWidth - extraWidth * 3 / 2, areaHeight - extraHeight * 3 / 2);
}
