#include "view/ui/SpectrumPrinter.h"

#include "document/WyvDoc.h"
#include "periodic/Ids.h"
#include "platform/Resources.h"
#include "platform/ui/QtText.h"
#include "services/Ids.h"
#include "view/Ids.h"
#include "view/ui/WyvView.h"

#include <QGraphicsView>
#include <QPageSetupDialog>
#include <QPainter>
#include <QPrintDialog>
#include <QPrintPreviewDialog>
#include <QPrinter>

static constexpr int POINTS_PER_INCH = 72;
static constexpr int TEXT_SIZE = 9 * PAGE_RESOLUTION / POINTS_PER_INCH;
static constexpr int TAIL_SIZE = 7 * PAGE_RESOLUTION / POINTS_PER_INCH;
static constexpr int LINE_WIDTH = 7;
static constexpr int CURVE_WIDTH = 3;
static constexpr QColor LIGHT_GREY(0xC8, 0xC8, 0xC8);

TPrintedPlot::TPrintedPlot(const CWyvView& view) : plot(view.Plot()), title(view.GetDocument().GetTitle()) {
    const TScaleSettings& scale = view.GetDocument().GetScaleSettings();
    if (!plot.settings.showScale)
        return;
    if (!scale.on)
        scaleNote = LoadText(IDS_AXIS_COUNTS);
    else if (scale.by == ERelativeScale::LiveTime || scale.by == ERelativeScale::RealTime)
        scaleNote = LoadText(IDS_AXIS_COUNT_RATE);
}

static void DrawPage(QPainter& painter, const TPrintedPlot& printed, const TPage& page) {
    const TPlot& plot = printed.plot;
    const CPlotFonts fonts(TEXT_SIZE, TAIL_SIZE);
    const TPageLayout layout = LayOutPage(plot, page, fonts.Measure());
    const QRect& box = layout.geometry.box;
    const TPlotLook look{
        .isPage = true,
        .lineWidth = LINE_WIDTH,
        .curveWidth = CURVE_WIDTH,
        .tickLength = PAGE_TICK_LENGTH,
        .numberDistance = {PAGE_NUMBER_DISTANCE, PAGE_NUMBER_DISTANCE},
        .axisY = box.bottom(),
        .axis = Qt::black,
        .grid = LIGHT_GREY,
        .result = LIGHT_GREY,
        .labelText = Qt::black,
        .labelGround = Qt::white,
        .hasLabelBoxes = plot.settings.showLabelBoxes,
    };
    const QRect area({}, page.size);
    painter.setClipRect(area);
    painter.setRenderHint(QPainter::Antialiasing); // in a preview the lines are thinner than a pixel
    CPlotPainter draw(painter, layout, fonts, look, area);
    const auto write = [&](QPoint point, Qt::Alignment alignment, const std::string& text) {
        draw.DrawText(point, alignment, EPlotFont::Axis, text, Qt::black);
    };

    if (const TPlotResult* result = plot.content.DrawnResult())
        draw.DrawResult(*result);
    if (plot.settings.showGrid)
        draw.DrawGrid();
    if (plot.settings.showScale) {
        draw.DrawScale(box.right() - fonts.Extent(EPlotFont::Axis, page.energyUnit + " ").width() / 2);
        if (!layout.energyTicks.empty())
            write({box.right(), box.bottom() + PAGE_NUMBER_DISTANCE}, Qt::AlignHCenter, page.energyUnit);
    }
    if (plot.content.isOwnShown)
        draw.DrawCurve(plot.content.own, Qt::black);
    draw.DrawLabels();

    write({box.left(), layout.footerY}, Qt::AlignLeft, SafeFormat("%s: %s", LoadText(IDS_SPECTRUM), printed.title));
    write({box.right(), layout.footerY}, Qt::AlignRight, LoadText(IDS_PLOT_FOOTER_FIRST));
    write({box.right(), layout.footerY + 2 * PAGE_TICK_LENGTH}, Qt::AlignRight, LoadText(IDS_PLOT_FOOTER_SECOND));
    write({box.left() + PAGE_TICK_LENGTH, box.top()}, Qt::AlignVCenter, page.scaleNote);
}

bool PrintPlot(const TPrintedPlot& printed, QPrinter& printer) {
    QPainter painter;
    if (!painter.begin(&printer))
        return false;
    const double scale = static_cast<double>(printer.resolution()) / PAGE_RESOLUTION;
    painter.scale(scale, scale);
    const QRect area = printer.pageLayout().paintRectPixels(PAGE_RESOLUTION);
    DrawPage(painter, printed, {area.size(), area.topLeft(), LoadText(IDS_UNIT_KEV), printed.scaleNote});
    return painter.end() && printer.printerState() != QPrinter::Error;
}

CSpectrumPrinter::CSpectrumPrinter(CQuestions& questions) : m_questions(questions) {}

CSpectrumPrinter::~CSpectrumPrinter() = default;

QPrinter& CSpectrumPrinter::Printer() {
    if (!m_printer)
        m_printer = std::make_unique<QPrinter>(QPrinter::HighResolution);
    m_printer->setPageOrientation(QPageLayout::Landscape);
    return *m_printer;
}

void CSpectrumPrinter::PrintOrTell(const TPrintedPlot& printed, QPrinter& printer) {
    if (!PrintPlot(printed, printer))
        m_questions.Tell({IDS_PLOT_NOT_PRINTED});
}

void CSpectrumPrinter::SetUp(QWidget* parent) {
    QPageSetupDialog(&Printer(), parent).exec();
}

void CSpectrumPrinter::Print(const TPrintedPlot& printed, QWidget* parent) {
    Printer().setDocName(QtText(printed.title));
    QPrintDialog dialog(m_printer.get(), parent);
    dialog.setOption(QAbstractPrintDialog::PrintPageRange, false);
    if (dialog.exec() == QDialog::Accepted)
        PrintOrTell(printed, *m_printer);
}

void CSpectrumPrinter::Preview(const TPrintedPlot& printed, QWidget* parent) {
    Printer().setDocName(QtText(printed.title));
    QPrintPreviewDialog dialog(m_printer.get(), parent);
    QObject::connect(&dialog, &QPrintPreviewDialog::paintRequested,
                     [&](QPrinter* printer) { PrintOrTell(printed, *printer); });
    // At "Fit width" the page is as wide as the scroll bar leaves it. One that comes when the page is too high makes it
    // fit, goes, and comes again without end.
    if (auto* pages = dialog.findChild<QGraphicsView*>())
        pages->setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
    if (parent)
        dialog.resize(parent->size() * 0.8);
    dialog.exec();
}
