#include "platform/ui/UpDown.h"

#include <QLineEdit>

CUpDown::CUpDown(QWidget* parent) : QAbstractSpinBox(parent) {
    lineEdit()->hide();
    setFocusPolicy(Qt::NoFocus);
}
