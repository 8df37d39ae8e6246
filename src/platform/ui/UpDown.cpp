#include "platform/ui/UpDown.h"

#include "platform/Text.h"
#include "platform/ui/QtText.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QStyleOptionSpinBox>

#include <algorithm>

CUpDown::CUpDown(QWidget* parent) : QAbstractSpinBox(parent) {
    lineEdit()->hide();
    setFocusPolicy(Qt::NoFocus);
}

void CUpDown::SetField(QWidget& field) {
    m_field = &field;
    field.installEventFilter(this);
}

void CUpDown::SetRange(double lowest, double highest) {
    m_range = {lowest, highest};
}

void CUpDown::stepBy(int steps) {
    auto* field = qobject_cast<QLineEdit*>(m_field);
    if (field && field->isReadOnly())
        return;
    if (field && m_range) {
        const std::optional<double> number = ParseDouble(TrimText(field->text().toStdString()));
        const double next = number ? *number + steps : m_range->lowest;
        field->selectAll();
        field->insert(QtText(SafeFormat("%.12g", std::clamp(next, m_range->lowest, m_range->highest))));
    }
    Q_EMIT Stepped(steps);
}

QSize CUpDown::sizeHint() const {
    QStyleOptionSpinBox option;
    initStyleOption(&option);
    const QRect arrow = style()->subControlRect(QStyle::CC_SpinBox, &option, QStyle::SC_SpinBoxUp, this);
    return {arrow.width() + 1, (m_field ? m_field->sizeHint() : QAbstractSpinBox::sizeHint()).height()};
}

bool CUpDown::eventFilter(QObject* watched, QEvent* event) {
    if (watched != m_field || event->type() != QEvent::KeyPress || !isEnabled() || isHidden())
        return false;
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (key != Qt::Key_Up && key != Qt::Key_Down)
        return false;
    stepBy(key == Qt::Key_Up ? 1 : -1);
    return true;
}
