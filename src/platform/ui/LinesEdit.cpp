#include "platform/ui/LinesEdit.h"

#include <QMimeData>

CLinesEdit::CLinesEdit(const QString& text, QWidget* parent) : QPlainTextEdit(text, parent) {
    setTabChangesFocus(true);
}

// An empty clipboard has no formats, and Qt 6.4 looks at the first one without asking.
void CLinesEdit::insertFromMimeData(const QMimeData* source) {
    if (!source->formats().isEmpty())
        QPlainTextEdit::insertFromMimeData(source);
}
