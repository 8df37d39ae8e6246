#pragma once

#include <QScrollArea>

// Shows its content whole where there is room for it, and scrolls it elsewhere. A control in it that gets the focus by
// a key comes into view.
class CScrollArea : public QScrollArea {
    Q_OBJECT

  public:
    // With a number of lines it is no higher than these, and may shrink to a few.
    explicit CScrollArea(int lines = 0, QWidget* parent = nullptr);

    void SetLimit(const QSize& limit);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

  protected:
    bool viewportEvent(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    QSize Limited(QSize content) const;

    int m_lines;
    QSize m_limit{QWIDGETSIZE_MAX, QWIDGETSIZE_MAX};
    bool m_scrollsDown = false; // then the bar stands beside the content, not on it
};

// Scrolls what is around the widget until it is in sight.
void BringIntoView(QWidget& widget);
