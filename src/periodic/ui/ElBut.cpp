#include "periodic/ui/ElBut.h"

#include "common/Elements.h"
#include "platform/ui/DialogItems.h"
#include "platform/ui/QtText.h"

#include <QMouseEvent>
#include <QPainter>
#include <QStyleOptionFocusRect>
#include <qdrawutil.h>

CElBut::CElBut(CElButtonHandler& handler, int z, const QColor& selectedColor, QWidget* parent)
    : QAbstractButton(parent), m_handler(handler), m_z(z), m_selectedColor(selectedColor) {
    if (const TElementInfo* element = GetElementInfo(z))
        setText(QtText(element->symbol));
}

void CElBut::mousePressEvent(QMouseEvent* event) {
    const bool wasChosen = m_handler.IsChosenElement(m_z);
    if (!wasChosen)
        m_handler.SetCurrentElement(m_z);
    if (event->button() == Qt::RightButton || (event->button() == Qt::LeftButton && wasChosen))
        m_handler.SetElementSelected(m_z, !m_handler.IsElementSelected(m_z));
    QAbstractButton::mousePressEvent(event);
}

void CElBut::paintEvent(QPaintEvent*) {
    const bool isCurrent = m_handler.IsCurrentElement(m_z);
    const bool isSelected = m_handler.IsElementSelected(m_z);
    QPainter painter(this);
    painter.fillRect(rect(), isSelected ? m_selectedColor : palette().color(QPalette::Button));
    painter.setPen(isSelected ? Qt::black : palette().color(QPalette::ButtonText));

    // The number stands above the symbol where there is room for both.
    const int line = fontMetrics().height();
    QRect place = rect().adjusted(3, 2, -3, -2);
    if (place.height() >= 2 * line) {
        painter.drawText(place, Qt::AlignLeft | Qt::AlignTop, QString::number(m_z));
        place.setTop(place.top() + line);
    }
    painter.setFont(CreateBoldFont(font()));
    painter.drawText(place, Qt::AlignCenter, text());

    if (m_handler.GetElementStranger(m_z)) {
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor(192, 0, 0));
        const int size = height() / 3;
        painter.drawPolygon(QPolygon({{width() - size, 0}, {width(), 0}, {width(), size}}));
    }
    qDrawShadePanel(&painter, rect(), palette(), isCurrent);
    if (isCurrent) {
        QStyleOptionFocusRect focus;
        focus.initFrom(this);
        focus.state |= QStyle::State_KeyboardFocusChange;
        focus.rect = rect().adjusted(3, 3, -3, -3);
        style()->drawPrimitive(QStyle::PE_FrameFocusRect, &focus, &painter, this);
    }
}
