#pragma once

#include "view/PlotLayout.h"

#include <QColor>
#include <QFont>
#include <QFontMetrics>

#include <unordered_map>

class QPainter;

// The fonts of a plot, in the family of the desktop.
class CPlotFonts {
  public:
    // Heights of the characters, in pixels.
    CPlotFonts(int textSize, int tailSize);

    const QFont& Font(EPlotFont font) const { return Face(font).font; }
    const QFontMetrics& Metrics(EPlotFont font) const { return Face(font).metrics; }
    QSize Extent(EPlotFont font, const std::string& text) const;
    // Valid as long as this object.
    TMeasureText Measure() const;

  private:
    struct TFace {
        explicit TFace(int pixelSize);

        QFont font;
        QFontMetrics metrics;
        mutable std::unordered_map<std::string, int> widths; // a layout asks for the same few again and again
    };

    const TFace& Face(EPlotFont font) const { return font == EPlotFont::LabelTail ? m_tail : m_text; }

    TFace m_text;
    TFace m_tail;
};

// What differs between a window and a page.
struct TPlotLook {
    bool isPage = false;
    int lineWidth = 1; // of all but the curves
    int curveWidth = 1;
    int tickLength = 0;
    QPoint numberDistance; // of the count numbers from their axis, and of the energies from theirs
    int axisY = 0;         // the row of the energy axis
    QColor axis;           // with its numbers
    QColor grid;
    QColor result;
    QColor labelText;
    QColor labelGround; // of their boxes, or else of a rim that keeps the letters apart from curves behind them
    bool hasLabelBoxes = false;
};

// Draws the parts of a plot. What does not touch the area may be left out, so that a narrow strip is drawn quickly.
class CPlotPainter {
  public:
    CPlotPainter(QPainter& painter, const TPlotLayout& layout, const CPlotFonts& fonts, const TPlotLook& look,
                 const QRect& area);

    void DrawResult(const TPlotResult& result);
    void DrawGrid();
    // Numbers that would reach beyond the given column are left out.
    void DrawScale(int right);
    void DrawCurve(const TPlotCurve& curve, const QColor& color);
    void DrawLabels();

    // Both ends belong to a line.
    void DrawVertical(int x, int y1, int y2, const QColor& color) { FillLine({x, y1}, {x, y2}, color); }
    void DrawHorizontal(int x1, int x2, int y, const QColor& color) { FillLine({x1, y}, {x2, y}, color); }
    // The point is on the side of the text that the alignment names; without one, its upper left corner.
    void DrawText(QPoint point, Qt::Alignment alignment, EPlotFont font, const std::string& text, const QColor& color);

  private:
    void FillLine(QPoint from, QPoint to, const QColor& color);
    template<class TRowsOf>
    void DrawColumns(int width, const QColor& color, TRowsOf rowsOf);
    void DrawPoints(const TPlotCurve& curve, const QColor& color);
    void DrawLine(const TPlotCurve& curve, const QColor& color);
    bool IsGap(const TPlotCurve& curve, int channel) const;

    QPainter& m_painter;
    const TPlotLayout& m_layout;
    const TPlotGeometry& m_geometry;
    const CPlotFonts& m_fonts;
    const TPlotLook& m_look;
    QRect m_area;
    TChannelSpan m_channels; // in the area
    double m_pixelRatio;
};
