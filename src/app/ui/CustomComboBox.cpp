#include "app/ui/CustomComboBox.h"

#include "platform/ui/QtText.h"

#include <QStylePainter>

CCustomComboBox::CCustomComboBox(QWidget* parent) : QComboBox(parent) {}

void CCustomComboBox::AddItem(std::string_view text, bool bold) {
    addItem(QtText(text));
    SetItemBold(text, bold);
}

void CCustomComboBox::SetItemBold(std::string_view text, bool bold) {
    QFont itemFont = font();
    itemFont.setBold(bold);
    setItemData(findText(QtText(text), Qt::MatchExactly | Qt::MatchCaseSensitive), itemFont, Qt::FontRole);
}

// The closed box does not look at the font of its entry. A font of its own would change its width.
void CCustomComboBox::paintEvent(QPaintEvent*) {
    QStyleOptionComboBox option;
    initStyleOption(&option);
    QStylePainter painter(this);
    painter.drawComplexControl(QStyle::CC_ComboBox, option);
    QFont shown = font();
    shown.setBold(currentData(Qt::FontRole).value<QFont>().bold());
    painter.setFont(shown);
    painter.drawControl(QStyle::CE_ComboBoxLabel, option);
}
