#include "common/ui/StyledText.h"

#include <QWidget>

void ApplyStyledStatic(QWidget& label, const TStyledStaticDefinition& style) {
    QFont font = label.font();
    if (style.face)
        font.setFamily(QString::fromUtf8(style.face));
    if (style.size != -1)
        font.setPointSizeF(style.size >= 0 ? style.size : -style.size / 100.0);
    if (style.flags != -1) {
        font.setBold(style.flags & TEXT_BOLD);
        font.setItalic(style.flags & TEXT_ITALIC);
        font.setUnderline(style.flags & TEXT_UNDERLINE);
        font.setStrikeOut(style.flags & TEXT_STRIKE_OUT);
    }
    label.setFont(font);

    QPalette palette = label.palette();
    if (style.textColor != -1)
        palette.setColor(label.foregroundRole(), ColorFromNumber(style.textColor));
    if (style.backgroundColor != -1) {
        palette.setColor(label.backgroundRole(), ColorFromNumber(style.backgroundColor));
        label.setAutoFillBackground(true);
    }
    label.setPalette(palette);
}
