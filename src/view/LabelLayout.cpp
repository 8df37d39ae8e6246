#include "view/LabelLayout.h"

#include "common/Numbers.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace {

struct TCandidate : TPlacedLabel {
    const TLineMarker* marker = nullptr;
    int peakPixels = 0; // of the peak above its base
    bool isVisible = false;
};

} // namespace

// In pixels.
static constexpr int BOX_LIFT = 3;
static constexpr int TOP_GAP = 4;
static constexpr int DUPLICATE_DISTANCE = 5;
static constexpr int LOWEST_PEAK = 4;
static constexpr int BASELINE_GAP = 5;
// What two labels overlap by less than twice these is mended by a move in that direction.
static constexpr int VERTICAL_SLACK = 6;
static constexpr int HORIZONTAL_SLACK = 8;

static constexpr int TAIL_DROP_DIVISOR = 5; // of the head's height

static TCandidate PlaceOnPeak(const TLineMarker& marker, const TPlotResult& result, const TPlotGeometry& geometry,
                              const TLabelRoom& room, const TMeasureText& measure) {
    TCandidate label{{marker.labelHead, marker.labelTail}, &marker};
    const QSize head = measure(EPlotFont::LabelHead, label.head);
    const QSize tail = measure(EPlotFont::LabelTail, label.tail);
    label.tailOffset = {head.width() + 1, head.height() / TAIL_DROP_DIVISOR};
    label.size = {label.tailOffset.x() + tail.width(), std::max(head.height(), label.tailOffset.y() + tail.height())};

    const int channel =
        BoundedIndex(ChannelFromEnergy(marker.energy, result.counts.calibration.energy), geometry.channels);
    const double background = result.background[channel];
    label.x = geometry.X(channel);
    label.y = geometry.Y(marker.height / result.countScale + background);
    label.peakPixels = (geometry.range.logarithmic ? geometry.baseline : geometry.Y(background)) - label.y;
    // A logarithmic axis lifts every line to the height of the background, also one that is lost in its noise.
    const double leastHeight = geometry.range.logarithmic ? std::sqrt(result.counts.BackgroundAt(channel)) : 0;
    label.isVisible = marker.height > leastHeight && room.peaks.contains(label.x, label.y);
    if (room.withBoxes)
        label.y -= BOX_LIFT;
    return label;
}

static bool Overlap(const TCandidate& a, const TCandidate& b, int shrinkX, int shrinkY) {
    const QMargins shrink(shrinkX, shrinkY, shrinkX, shrinkY);
    const QRect first = a.Rect() - shrink;
    const QRect second = b.Rect() - shrink;
    return first.isValid() && second.isValid() && first.intersects(second);
}

// False when the label cannot get out of the other's way.
static bool MoveAside(TCandidate& label, const TCandidate& other, const TPlotGeometry& geometry,
                      const TLabelRoom& room) {
    if (!Overlap(label, other, 0, VERTICAL_SLACK)) {
        if (label.y < other.y) {
            label.y = other.y - other.size.height() - 1;
            return label.Rect().top() >= room.ceiling;
        }
        label.y = other.y + label.size.height() + 1;
        return label.y + BASELINE_GAP <= geometry.baseline;
    }
    if (Overlap(label, other, HORIZONTAL_SLACK, VERTICAL_SLACK))
        return false;
    if (label.x < other.x) {
        label.x = other.x - label.size.width() - 1;
        return label.x >= room.peaks.left();
    }
    label.x = other.x + other.size.width() + 1;
    return label.x <= room.right;
}

static bool FindPlace(TCandidate& label, std::span<TCandidate* const> earlier, const TPlotResult& result,
                      const TPlotGeometry& geometry, const TLabelRoom& room) {
    const TCandidate* nearest = nullptr; // in the order, of those in its way
    for (const TCandidate* other : earlier) {
        if (!other->isVisible)
            continue;
        if (!IsPeakAbsent(result.counts, other->marker->energy, label.marker->energy, label.marker->height))
            return false;
        if (Overlap(label, *other, 0, 0))
            nearest = other;
    }
    return !nearest || (MoveAside(label, *nearest, geometry, room) &&
                        std::ranges::none_of(earlier, [&label](const TCandidate* other) {
                            return other->isVisible && Overlap(label, *other, 0, 0);
                        }));
}

std::vector<TPlacedLabel> PlaceLabels(const TPlotResult& result, const TPlotGeometry& geometry, const TLabelRoom& room,
                                      const TMeasureText& measure) {
    std::vector<TCandidate> labels;
    for (const TLineMarker& marker : result.markers)
        labels.push_back(PlaceOnPeak(marker, result, geometry, room, measure));

    std::vector<TCandidate*> order;
    for (TCandidate& label : labels)
        order.push_back(&label);
    std::ranges::stable_sort(order, {}, [](const TCandidate* label) { return std::pair(label->y, label->x); });

    for (TCandidate& label : labels)
        if (const int top = label.Rect().top() - room.ceiling; top < TOP_GAP)
            label.y += 1 + std::abs(top);

    // The highest label hides no neighbour here.
    for (size_t i = 1; i < order.size(); ++i)
        for (size_t later = i + 1; order[i]->isVisible && later < order.size(); ++later)
            if (std::abs(order[later]->x - order[i]->x) < DUPLICATE_DISTANCE)
                order[later]->isVisible = false;

    for (size_t i = 0; i < order.size(); ++i) {
        TCandidate& label = *order[i];
        label.isVisible = label.isVisible && label.peakPixels >= LOWEST_PEAK &&
                          FindPlace(label, std::span(order).first(i), result, geometry, room);
    }

    std::vector<TPlacedLabel> placed;
    for (const TCandidate& label : labels)
        if (label.isVisible)
            placed.push_back(label);
    return placed;
}
