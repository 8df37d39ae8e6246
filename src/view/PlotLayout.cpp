#include "view/PlotLayout.h"

#include "common/Numbers.h"
#include "view/EnergyAxis.h"

#include <algorithm>

// Of a window, in pixels.
static constexpr int FREE_TOP = 10; // above the highest value
static constexpr int BOTTOM_MARGIN = 24;
static constexpr int BOTTOM_MARGIN_WITHOUT_SCALE = 5;
static constexpr int AXIS_GAP = 4;     // between the lowest value and the energy axis
static constexpr int NUMBER_ROOM = 10; // in the left margin, beside the numbers

static constexpr int PAPER_MARGIN = PagePixels(15);
static constexpr int FOOTER_GAP = PagePixels(4);

static bool HasAxes(const TViewSettings& settings) {
    return settings.showScale || settings.showGrid;
}

TCountRange TPlot::CountRange() const {
    return ComputeCountRange(
        all, visible, {settings.logScale, viewport.IsScaledToVisible(), viewport.ZoomY() == 0, HasAxes(settings)});
}

// Sets the count ticks for the vertical geometry, and gives the width of their numbers.
static int LayOutCountAxis(TPlotLayout& layout, const TPlot& plot, const TMeasureText& measure) {
    if (!HasAxes(plot.settings))
        return 0;
    const TPlotGeometry& geometry = layout.geometry;
    const QSize digit = measure(EPlotFont::Axis, "0");
    TCountTicks axis = ComputeCountTicks(geometry.range, {geometry.height, std::max(plot.viewport.ZoomY(), 1),
                                                          digit.height(), geometry.baseline - geometry.box.bottom(),
                                                          geometry.baseline - geometry.box.top()});
    int width = axis.digits * digit.width() + (axis.hasPoint ? measure(EPlotFont::Axis, ".").width() : 0);
    for (const TAxisTick& tick : axis.ticks)
        width = std::max(width, measure(EPlotFont::Axis, tick.text).width());
    layout.countTicks = std::move(axis.ticks);
    return width;
}

static void LayOutEnergies(TPlotLayout& layout, const TPlot& plot, TLabelRoom room, const TMeasureText& measure) {
    if (HasAxes(plot.settings))
        layout.energyTicks =
            ComputeEnergyTicks(layout.geometry, plot.viewport.Visible(), plot.content.calibration.energy,
                               [&](const std::string& text) { return measure(EPlotFont::Axis, text).width(); });
    room.withBoxes = plot.settings.showLabelBoxes;
    if (const TPlotResult* result = plot.content.DrawnResult(); result && plot.settings.showLabels)
        layout.labels = PlaceLabels(*result, layout.geometry, room, measure);
}

TPlotLayout LayOutWindow(TPlot& plot, const TMeasureText& measure) {
    if (plot.content.channels == 0)
        return {};
    CViewport& viewport = plot.viewport;
    const QSize size = viewport.Size();
    const int bottomMargin = plot.settings.showScale ? BOTTOM_MARGIN : BOTTOM_MARGIN_WITHOUT_SCALE;
    const int plotBottom = viewport.ScrollSize().height() - bottomMargin;
    const int scrollY = viewport.ScrollPosition().y();

    TPlotLayout layout{{
        .channels = plot.content.channels,
        .range = plot.CountRange(),
        .baseline = plotBottom - scrollY,
        .height = std::max(plotBottom - FREE_TOP, 1),
        .box = QRect(0, 0, size.width(), size.height() - bottomMargin + AXIS_GAP),
        .floor = size.height() - bottomMargin,
    }};
    const int numbers = LayOutCountAxis(layout, plot, measure);
    const int leftMargin = plot.settings.showScale ? numbers + NUMBER_ROOM : 0;
    viewport.SetLeftMargin(leftMargin);

    TPlotGeometry& geometry = layout.geometry;
    const int scrollX = viewport.ScrollPosition().x();
    geometry.box.setLeft(leftMargin);
    geometry.originX = leftMargin - scrollX;
    geometry.width = viewport.PlotWidth();

    // Peaks to the right of the window and above it count too, so that labels keep their places while it scrolls.
    const QRect peaks(QPoint(leftMargin, -scrollY - geometry.height),
                      QPoint(geometry.originX + geometry.width, geometry.floor));
    LayOutEnergies(layout, plot, {peaks, -scrollY, geometry.width - scrollX}, measure);
    return layout;
}

TPageLayout LayOutPage(const TPlot& plot, const TPage& page, const TMeasureText& measure) {
    const CViewport& viewport = plot.viewport;
    const bool withScale = plot.settings.showScale;
    const int textHeight = withScale ? measure(EPlotFont::Axis, "0").height() : 0;
    const int belowAxis = PAGE_NUMBER_DISTANCE + textHeight + FOOTER_GAP;
    const auto offsetOnPage = [](int position, int onPage, int inWindow) {
        return RoundToLong(static_cast<double>(position) * onPage / inWindow);
    };

    TPageLayout layout;
    TPlotGeometry& geometry = layout.geometry;
    geometry = {.channels = plot.content.channels, .range = plot.CountRange(), .rounding = 0.5};

    const int top = std::max(PAPER_MARGIN - page.offset.y(), 0) + (page.scaleNote.empty() ? 0 : textHeight / 2);
    geometry.floor =
        page.size.height() - PAPER_MARGIN - (withScale ? belowAxis : 0) - FOOTER_GAP - 2 * PAGE_TICK_LENGTH;
    geometry.box = QRect(QPoint(0, top), QPoint(0, geometry.floor));
    geometry.height = std::max(geometry.floor - top, 1) * std::max(viewport.ZoomY(), 1);
    geometry.baseline = top + geometry.height -
                        offsetOnPage(viewport.ScrollPosition().y(), geometry.height, viewport.ScrollSize().height());
    layout.footerY = geometry.floor + belowAxis;
    if (geometry.channels == 0)
        return layout;

    const int numbers = LayOutCountAxis(layout, plot, measure);
    const int left =
        std::max(PAPER_MARGIN - page.offset.x(), 0) + (withScale ? numbers + NUMBER_ROOM + PAGE_NUMBER_DISTANCE : 0);
    const int right = page.size.width() - PAPER_MARGIN -
                      (withScale ? measure(EPlotFont::Axis, page.energyUnit).width() + NUMBER_ROOM : 0);
    geometry.box.setLeft(left);
    geometry.box.setRight(right);
    // The window's plot box becomes the page's.
    const int windowBox = std::max(viewport.PlotWidth() - viewport.ScrollLimit().x(), 1);
    const int pageBox = std::max(right - left, 1);
    geometry.width = offsetOnPage(viewport.PlotWidth(), pageBox, windowBox);
    geometry.originX = left - offsetOnPage(viewport.ScrollPosition().x(), pageBox, windowBox);

    LayOutEnergies(layout, plot, {geometry.box, 0, right}, measure);
    std::erase_if(layout.labels,
                  [&](const TPlacedLabel& label) { return label.y + label.tailOffset.y() > geometry.floor; });
    return layout;
}
