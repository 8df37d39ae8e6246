#pragma once

#include "view/Overview.h"

#include <QWidget>

class CWyvView;

// The overview pane under a plot: the whole spectrum with the part that the plot shows, which the mouse can move. Its
// header tells the visible channels, what is at the cursor, and the counts at the plot's edges.
class CStaticWyvView : public QWidget {
    Q_OBJECT

  public:
    explicit CStaticWyvView(CWyvView& view, QWidget* parent = nullptr);

    // One value of the header.
    struct TReading {
        QString caption; // empty: the place stays free
        QString value;
        QString widest; // what room is kept for, so that nothing jumps while the cursor moves
        enum class EKind { Plain, Energy, Element } kind = EKind::Plain;
    };
    // In columns of two, from the left. A narrow pane has none.
    std::vector<TReading> Readings() const;

    QSize minimumSizeHint() const override { return {0, OVERVIEW_HEADER_HEIGHT}; }

  protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

  private:
    QRect HeaderRect() const { return {0, 0, width(), OVERVIEW_HEADER_HEIGHT}; }
    bool IsDark() const { return palette().color(QPalette::Button).lightness() < 128; }
    void DrawSpectrum(QPainter& painter) const;
    void DrawHeader(QPainter& painter) const;
    void DrawRangeArrows(QPainter& painter) const;
    void DrawReadings(QPainter& painter) const;
    void DrawValue(QPainter& painter, QPoint place, const TReading& reading) const;
    void CentreMainViewAt(int x);
    void ShowCursor(QPoint point);

    CWyvView& m_view;
    bool m_isDragging = false;
};
