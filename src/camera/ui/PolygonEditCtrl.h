#pragma once

#include <QImage>
#include <QPolygon>
#include <QWidget>

// A picture, as large as it fits, with a closed polygon whose numbered corners the user drags.
class CPolygonEditCtrl final : public QWidget {
    Q_OBJECT

  public:
    explicit CPolygonEditCtrl(QWidget* parent = nullptr);

    // The points are pixels of the picture. A null picture empties it.
    void SetPolygon(const QImage& picture, const QPolygon& points = {});
    const QPolygon& Points() const { return m_points; }
    QPoint PlaceOf(QPoint point) const; // in the widget

  Q_SIGNALS:
    void PointMoved(int index);

  private:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

    QRect PicturePlace() const;
    double Zoom() const;
    int HandleRadius() const;

    QImage m_picture;
    QPixmap m_scaled; // as it was painted last
    QPolygon m_points;
    int m_dragged = -1;
};
