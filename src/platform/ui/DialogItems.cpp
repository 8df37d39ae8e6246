#include "platform/ui/DialogItems.h"

#include "platform/ui/QtText.h"

#include <QComboBox>
#include <QRegularExpression>

void FillComboBox(QComboBox& box, std::span<const TComboItem> items) {
    for (const TComboItem& item : items)
        box.addItem(QtText(item.text), item.data);
}

QFont CreateBoldFont(const QFont& font) {
    QFont bold = font;
    bold.setBold(true);
    return bold;
}

QString BreakableText(std::string_view text) {
    // Best behind a folder's name.
    static const QRegularExpression piece(QStringLiteral("(?=\\S{31})(\\S{1,29}/|\\S{30})"));
    return QtText(text).replace(piece, QStringLiteral("\\1") + BREAK_MARK);
}
