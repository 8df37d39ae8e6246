#include "platform/ui/DialogItems.h"

#include "platform/ui/QtText.h"

#include <QComboBox>
#include <QFontMetrics>
#include <QRegularExpression>
#include <QTabWidget>

void FillComboBox(QComboBox& box, std::span<const TComboItem> items) {
    for (const TComboItem& item : items)
        box.addItem(QtText(item.text), item.data);
}

std::string MakeRepeatedTextForWidth(const QWidget& control, std::string_view pattern) {
    const QString piece = QtText(pattern.empty() ? "-" : pattern);
    const int width = control.fontMetrics().horizontalAdvance(piece);
    return piece.repeated(width > 0 ? (control.width() + width - 1) / width : 8).toStdString();
}

void ShowTabsOf(const QWidget& control) {
    for (QWidget* around = control.parentWidget(); around; around = around->parentWidget())
        if (auto* tabs = qobject_cast<QTabWidget*>(around))
            for (int tab = 0; tab < tabs->count(); ++tab)
                if (tabs->widget(tab)->isAncestorOf(&control))
                    tabs->setCurrentIndex(tab);
}

QFont CreateBoldFont(const QFont& font) {
    QFont bold = font;
    bold.setBold(true);
    return bold;
}

QString BreakableText(std::string_view text) {
    static const QRegularExpression piece(QStringLiteral("(\\S{30})(?=\\S)"));
    return QtText(text).replace(piece, QStringLiteral("\\1") + BREAK_MARK);
}
