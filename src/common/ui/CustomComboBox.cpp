#include "common/ui/CustomComboBox.h"

#include "platform/ui/QtText.h"

CCustomComboBox::CCustomComboBox(QWidget* parent) : QComboBox(parent) {
    connect(this, &QComboBox::currentIndexChanged, this, &CCustomComboBox::ShowCurrentFont);
}

void CCustomComboBox::AddItem(std::string_view text, bool bold) {
    addItem(QtText(text));
    SetItemBold(text, bold);
}

void CCustomComboBox::SetItemBold(std::string_view text, bool bold) {
    QFont itemFont = font();
    itemFont.setBold(bold);
    setItemData(findText(QtText(text), Qt::MatchExactly | Qt::MatchCaseSensitive), itemFont, Qt::FontRole);
    ShowCurrentFont();
}

// The closed box does not look at the font of its entry.
void CCustomComboBox::ShowCurrentFont() {
    QFont shown = font();
    shown.setBold(currentData(Qt::FontRole).value<QFont>().bold());
    setFont(shown);
}
