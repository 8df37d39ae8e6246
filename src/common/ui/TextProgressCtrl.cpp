#include "common/ui/TextProgressCtrl.h"

#include "platform/ui/QtText.h"

#include <QPainter>

#include <algorithm>

CTextProgressCtrl::CTextProgressCtrl(QWidget* parent) : QWidget(parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void CTextProgressCtrl::SetRange(int lower, int upper) {
    m_lower = lower;
    m_upper = upper;
    update();
}

int CTextProgressCtrl::SetPos(int position) {
    if (position != m_position)
        update();
    return std::exchange(m_position, position);
}

void CTextProgressCtrl::SetText(std::string_view text) {
    if (std::exchange(m_text, QtText(text)) != m_text)
        update();
}

void CTextProgressCtrl::ShowText(bool show) {
    if (std::exchange(m_showText, show) != show)
        update();
}

void CTextProgressCtrl::SetColors(const TColors& colors) {
    m_colors = colors;
    update();
}

// Rounded down.
int CTextProgressCtrl::ShareOf(int whole) const {
    const int64_t done = int64_t{std::clamp(m_position, m_lower, m_upper)} - m_lower;
    return static_cast<int>(whole * done / (int64_t{m_upper} - m_lower));
}

QString CTextProgressCtrl::ShownText() const {
    if (!m_showText || m_lower >= m_upper)
        return {};
    return m_text.isEmpty() ? QString::number(ShareOf(100)) + u'%' : m_text;
}

QSize CTextProgressCtrl::sizeHint() const {
    return {12 * fontMetrics().averageCharWidth(), fontMetrics().height() * 3 / 2};
}

void CTextProgressCtrl::paintEvent(QPaintEvent*) {
    if (m_lower >= m_upper)
        return;
    QPainter painter(this);
    const auto paintPart = [&](const QRect& part, const QColor& fill, const QColor& text) {
        painter.setClipRect(part);
        painter.fillRect(part, fill);
        painter.setPen(text);
        painter.drawText(rect(), Qt::AlignCenter | Qt::TextSingleLine, ShownText());
        painter.setPen(palette().color(QPalette::Mid));
        painter.drawRect(rect().adjusted(0, 0, -1, -1));
    };
    const int split = ShareOf(width());
    paintPart({0, 0, split, height()}, m_colors.bar, m_colors.textOverBar);
    paintPart({split, 0, width() - split, height()}, m_colors.background, m_colors.textOverBackground);
}
