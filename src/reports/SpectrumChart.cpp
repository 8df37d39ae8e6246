#include "reports/SpectrumChart.h"

#include "common/Numbers.h"

#include <QFontMetrics>
#include <QPainter>

#include <cmath>
#include <limits>

static constexpr double TOLERANCE = 1e-8;

namespace {

// All distances follow the size of a digit.
struct TTextMeasure {
    explicit TTextMeasure(const QFont& font)
        : metrics(font), height(std::max(metrics.height(), 1)), digit(std::max(metrics.horizontalAdvance(u'0'), 1)) {}

    int Width(const std::string& text) const { return metrics.horizontalAdvance(QString::fromStdString(text)); }
    int Gap() const { return height / 3; }
    int HalfTick() const { return height / 6; }

    QFontMetrics metrics;
    int height;
    int digit;
};

struct TChartRanges {
    double lowest = std::numeric_limits<double>::infinity(); // keV
    double highest = -std::numeric_limits<double>::infinity();
    uint32_t counts = 0;

    double Span() const { return highest - lowest; }
    // Not so with an empty spectrum, or one whose calibration makes no sense.
    bool HasEnergies() const { return Span() > TOLERANCE && std::isfinite(Span()); }
};

} // namespace

static TChartRanges FindRanges(std::span<const TChartCurve> curves) {
    TChartRanges ranges;
    for (const TChartCurve& curve : curves) {
        const std::span<const uint32_t> counts = curve.spectrum.Counts();
        const TDoubleTriple scale = counts.empty() ? TDoubleTriple() : curve.spectrum.calibration.energy;
        ranges.lowest = std::min(ranges.lowest, EnergyFromChannel(0, scale));
        ranges.highest = std::max(ranges.highest, EnergyFromChannel(curve.spectrum.ChannelCount(), scale));
        ranges.counts = std::max(ranges.counts, counts.empty() ? 0 : std::ranges::max(counts));
    }
    return ranges;
}

// The smallest round step that is not below `least`.
static double NiceStep(double least, std::initializer_list<double> mantissas) {
    if (least <= TOLERANCE)
        return 1;
    const double magnitude = std::pow(10, std::ceil(std::log10(least)));
    for (const double mantissa : mantissas)
        if (least / magnitude <= mantissa)
            return mantissa * magnitude;
    return magnitude;
}

static std::vector<double> TickValues(double lowest, double highest, double step) {
    const double first = std::ceil(lowest / step - TOLERANCE);
    const int count = RoundToNearestInt(std::floor(highest / step + TOLERANCE) - first + 1);
    std::vector<double> values;
    for (int i = 0; i < count; i++)
        values.push_back((first + i) * step);
    return values;
}

// Also makes room for the numbers on the left.
static void LayOutCountAxis(TChartLayout& layout, const TChartRanges& ranges, const std::string& caption,
                            const TTextMeasure& text) {
    const double countsPerPixel = static_cast<double>(ranges.counts) / (layout.bottom - layout.top);
    const double least = std::max((text.height + text.height / 2) * countsPerPixel, 1.0);
    // The labels have no decimals, so a step of 2.5 counts would be misnamed.
    const double step = NiceStep(least, {least > 10 ? 0.25 : 0.5, 0.5});
    const double captionLimit = layout.top + 1.7 * text.height;
    std::string number;
    for (const double value : TickValues(0, ranges.counts, step)) {
        const int y = layout.bottom - (value == 0 ? 0 : RoundToNearestInt(value / countsPerPixel));
        number = FormatDoubleFixed(value, 0);
        layout.countTicks.push_back({y, y > captionLimit ? QString::fromStdString(number) : QString()});
    }
    layout.left += text.Gap() + std::max(text.Width(number), text.Width(caption));
}

static void LayOutEnergyAxis(TChartLayout& layout, const TChartRanges& ranges, const std::string& caption,
                             const TTextMeasure& text) {
    const double pixelsPerKev = (layout.right - layout.left) / ranges.Span();
    const int wholeDigits = ranges.highest < 10    ? 1
                            : ranges.highest < 100 ? 2
                                                   : RoundToNearestInt(std::ceil(std::log10(ranges.highest)));
    // Finer steps need more decimals, and those more room.
    double step = 1;
    int decimals = 0;
    for (int digits = wholeDigits;; digits++) {
        step = NiceStep((digits + 1.5) * text.digit / pixelsPerKev, {0.2, 0.5});
        decimals = step >= 1 ? 0 : -RoundToNearestInt(std::floor(std::log10(step) + TOLERANCE));
        if (digits >= wholeDigits + decimals)
            break;
    }
    const int captionLimit =
        layout.right - (text.digit * (wholeDigits + decimals) / 2 + text.Width(caption) + text.digit);
    for (const double value : TickValues(ranges.lowest, ranges.highest, step)) {
        const int x = layout.left + RoundToNearestInt((value - ranges.lowest) * pixelsPerKev);
        layout.energyTicks.push_back(
            {x, QString::fromStdString(x < captionLimit ? FormatDoubleTrimmed(value, 3) : "")});
    }
}

// A column shows the highest of its channels, so that no peak is lost between two columns.
static std::vector<int> ColumnHeights(const TSpectrum& spectrum, const TChartRanges& ranges, QSize plot) {
    const std::span<const uint32_t> counts = spectrum.Counts();
    const auto channelAt = [&](int column) {
        const double energy = ranges.lowest + ranges.Span() * column / plot.width();
        return std::floor(CalibChannelFromEnergy(energy, spectrum.calibration.energy) + TOLERANCE);
    };
    std::vector<int> heights;
    const int channels = spectrum.ChannelCount();
    for (int column = 0; column < plot.width() && channels > 0 && channelAt(column) < channels; column++) {
        const double end = column + 1 == plot.width() ? channels : channelAt(column + 1);
        const int from = BoundedIndex(channelAt(column), channels);
        const int to = std::max(BoundedIndex(end, channels + 1), from + 1);
        const int64_t highest = end < 0 ? 0 : std::ranges::max(counts.subspan(from, to - from));
        heights.push_back(highest == 0 ? 0 : static_cast<int>(plot.height() * highest / ranges.counts));
    }
    return heights;
}

static void PlaceLabels(TChartLayout& layout, std::span<const TChartCurve> curves, const TChartRanges& ranges,
                        const TTextMeasure& text) {
    std::vector<std::pair<double, TPlacedChartLabel>> candidates;
    for (size_t i = 0; i < curves.size(); i++) {
        const std::vector<int>& heights = layout.columns[i];
        const int count = static_cast<int>(heights.size());
        for (const TChartLabel& label : curves[i].labels) {
            const double place = (layout.right - layout.left) * (label.energy - ranges.lowest) / ranges.Span();
            if (!(place >= 0 && place < count) || std::isnan(label.intensity))
                continue;
            const int before = BoundedIndex(place, count);
            const int after = BoundedIndex(std::ceil(place), count);
            const int column = heights[after] > heights[before] ? after : before;
            const int width = text.Width(label.text);
            const QRect box(layout.left + column - width / 2,
                            layout.bottom - heights[column] - text.Gap() - text.height, width, text.height);
            candidates.push_back({label.intensity, {QString::fromStdString(label.text), box, curves[i].labelColour}});
        }
    }
    std::ranges::stable_sort(candidates, [](const auto& a, const auto& b) { return a.first > b.first; });

    const QMargins blank(0, text.height / 10, 0, text.height / 10); // above and below the letters
    for (const auto& candidate : candidates) {
        const auto overlaps = [&](const TPlacedChartLabel& shown) {
            return (shown.box - blank).intersects(candidate.second.box - blank);
        };
        if (std::ranges::none_of(layout.labels, overlaps))
            layout.labels.push_back(candidate.second);
    }
}

TChartLayout LayOutSpectrumChart(std::span<const TChartCurve> curves, const TChartSettings& settings) {
    const TTextMeasure axisText(settings.axisFont);
    const TTextMeasure labelText(settings.labelFont);
    const TChartRanges ranges = FindRanges(curves);
    const bool hasLabels = std::ranges::any_of(curves, [](const TChartCurve& curve) { return !curve.labels.empty(); });

    TChartLayout layout;
    layout.top = settings.margin + (hasLabels ? labelText.height : 0);
    const int below = settings.energyAxis.hasTickLabels ? axisText.Gap() + axisText.height : 0;
    layout.bottom = std::max(settings.size.height() - settings.margin - below, layout.top);
    layout.left = settings.margin;
    if (settings.countAxis.hasTickLabels && layout.bottom > layout.top)
        LayOutCountAxis(layout, ranges, settings.countAxis.caption, axisText);
    layout.right = std::max(settings.size.width() - settings.margin, layout.left);

    layout.columns.resize(curves.size());
    if (layout.right == layout.left || !ranges.HasEnergies())
        return layout;
    if (settings.energyAxis.hasTickLabels)
        LayOutEnergyAxis(layout, ranges, settings.energyAxis.caption, axisText);
    for (size_t i = 0; i < curves.size(); i++)
        layout.columns[i] =
            ColumnHeights(curves[i].spectrum, ranges, {layout.right - layout.left, layout.bottom - layout.top});
    PlaceLabels(layout, curves, ranges, labelText);
    return layout;
}

static void DrawCurve(QPainter& painter, const TChartCurve& curve, std::span<const int> heights, QPoint origin) {
    painter.setPen(curve.colour);
    if (curve.mode == EChartMode::InvertingColumns)
        painter.setCompositionMode(QPainter::RasterOp_NotSourceXorDestination);
    QPoint previous;
    for (int column = 0; column < std::ssize(heights); column++) {
        const QPoint point = origin + QPoint(column, -heights[column]);
        if (curve.mode == EChartMode::Columns || curve.mode == EChartMode::InvertingColumns)
            painter.fillRect(point.x(), point.y(), 1, heights[column], curve.colour);
        else if (curve.mode == EChartMode::Dots || column == 0)
            painter.drawPoint(point);
        else
            painter.drawLine(curve.mode == EChartMode::Steps ? QPoint(point.x(), previous.y()) : previous, point);
        previous = point;
    }
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
}

// The alignment says which side of the text touches the point.
static void DrawText(QPainter& painter, QPoint point, int alignment, const QString& text) {
    painter.drawText(QRectF(point, QSizeF(0, 0)), alignment | Qt::TextDontClip | Qt::TextSingleLine, text);
}

static void DrawAxes(QPainter& painter, const TChartLayout& layout, const TChartSettings& settings) {
    const TTextMeasure text(settings.axisFont);
    painter.setFont(settings.axisFont);
    painter.setPen(settings.axisColour);

    const int below = layout.bottom + text.Gap();
    if (settings.energyAxis.hasLine)
        painter.drawLine(layout.left, layout.bottom, layout.right, layout.bottom);
    if (!layout.energyTicks.empty())
        DrawText(painter, {layout.right, below}, Qt::AlignRight, QString::fromStdString(settings.energyAxis.caption));
    for (const auto& [x, number] : layout.energyTicks) {
        painter.drawLine(x, layout.bottom - text.HalfTick(), x, layout.bottom + text.HalfTick());
        DrawText(painter, {x, below}, Qt::AlignHCenter, number);
    }

    const int beside = layout.left - text.Gap();
    if (settings.countAxis.hasLine)
        painter.drawLine(layout.left, layout.top, layout.left, layout.bottom);
    if (!layout.countTicks.empty())
        DrawText(painter, {beside, layout.top}, Qt::AlignRight, QString::fromStdString(settings.countAxis.caption));
    for (const auto& [y, number] : layout.countTicks) {
        painter.drawLine(layout.left - text.HalfTick(), y, layout.left + text.HalfTick(), y);
        DrawText(painter, {beside, y}, Qt::AlignRight | Qt::AlignVCenter, number);
    }

    DrawText(painter, {layout.right, settings.margin}, Qt::AlignRight, QString::fromStdString(settings.title));
}

QImage RenderSpectrumChart(std::span<const TChartCurve> curves, const TChartSettings& settings) {
    QImage picture(settings.size, QImage::Format_RGB32);
    if (picture.isNull())
        return picture;
    picture.fill(Qt::white);
    const TChartLayout layout = LayOutSpectrumChart(curves, settings);
    QPainter painter(&picture);
    for (size_t i = 0; i < curves.size(); i++)
        DrawCurve(painter, curves[i], layout.columns[i], {layout.left, layout.bottom});
    painter.setFont(settings.labelFont);
    for (const TPlacedChartLabel& label : layout.labels) {
        painter.setPen(label.colour);
        DrawText(painter, label.box.topLeft(), Qt::AlignLeft, label.text);
    }
    DrawAxes(painter, layout, settings);
    painter.end();
    return picture;
}
