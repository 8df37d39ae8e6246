#include "acquisition/ui/TextProgressCtrl.h"

#include <QPainter>

#include <algorithm>
#include <utility>

static constexpr int WHOLE = 100;

CTextProgressCtrl::CTextProgressCtrl(QWidget* parent) : QWidget(parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void CTextProgressCtrl::SetPos(int percent) {
    const int position = std::clamp(percent, 0, WHOLE);
    if (std::exchange(m_position, position) != position)
        update();
}

void CTextProgressCtrl::SetColors(const TColors& colors) {
    m_colors = colors;
    update();
}

QString CTextProgressCtrl::ShownText() const {
    return QString::number(m_position) + u'%';
}

QSize CTextProgressCtrl::sizeHint() const {
    return {12 * fontMetrics().averageCharWidth(), fontMetrics().height() * 3 / 2};
}

void CTextProgressCtrl::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const auto paintPart = [&](const QRect& part, const QColor& fill, const QColor& text) {
        painter.setClipRect(part);
        painter.fillRect(part, fill);
        painter.setPen(text);
        painter.drawText(rect(), Qt::AlignCenter | Qt::TextSingleLine, ShownText());
        painter.setPen(palette().color(QPalette::Mid));
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    };
    const int split = width() * m_position / WHOLE;
    paintPart({0, 0, split, height()}, m_colors.bar, m_colors.textOverBar);
    paintPart({split, 0, width() - split, height()}, m_colors.background, m_colors.textOverBackground);
}
