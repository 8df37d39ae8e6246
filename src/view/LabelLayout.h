#pragma once

#include "view/PlotContent.h"
#include "view/PlotGeometry.h"

#include <QRect>

#include <functional>
#include <string>
#include <vector>

enum class EPlotFont { Axis, LabelHead, LabelTail };
using TMeasureText = std::function<QSize(EPlotFont, const std::string&)>;

// The label of a line marker: its head, and its tail set lower, like a subscript.
struct TPlacedLabel {
    std::string head;
    std::string tail;
    int x = 0; // the left edge
    int y = 0; // the lower edge of the head
    QSize size;
    QPoint tailOffset;

    QRect Rect() const { return {QPoint(x, y - size.height()), size}; }
};

struct TLabelRoom {
    QRect peaks;     // a peak whose top lies elsewhere gets no label
    int ceiling = 0; // labels above this row come down
    int right = 0;   // a label is not moved beyond this column
    bool withBoxes = false;
};

// Puts a label on the peak of each marker, the highest first. One that meets an earlier label is moved once; it is left
// out when that does not help, and when its peak is too low or belongs to a neighbour. The order is that of the
// markers.
std::vector<TPlacedLabel> PlaceLabels(const TPlotResult& result, const TPlotGeometry& geometry, const TLabelRoom& room,
                                      const TMeasureText& measure);
