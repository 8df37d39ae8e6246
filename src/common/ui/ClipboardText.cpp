#include "common/ui/ClipboardText.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

bool IsClipboardTextAvailable() {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    return data && data->hasText();
}

std::optional<std::string> GetClipboardText() {
    if (!IsClipboardTextAvailable())
        return std::nullopt;
    return QGuiApplication::clipboard()->text().toStdString();
}
