#include "common/ui/ClipboardText.h"

#include "platform/ui/QtText.h"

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

void CopyTextToClipboard(std::string_view text) {
    if (!text.empty())
        QGuiApplication::clipboard()->setText(QtText(text));
}
