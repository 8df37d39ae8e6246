#include "editor/ui/AlloyClipboard.h"

#include "platform/Text.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

namespace Kez {

static const QString FORMAT = QStringLiteral("Sprax KEZ Alloys");

static bool Has(const QMimeData* data) {
    return data && data->hasFormat(FORMAT);
}

bool CopyToClipboard(std::string_view alloys) {
    auto* data = new QMimeData;
    data->setData(FORMAT, QByteArray::fromStdString(Utf16LeBytes(alloys) + std::string(2, '\0')));
    QGuiApplication::clipboard()->setMimeData(data);
    return PasteFromClipboard() == alloys;
}

bool CanPaste() {
    return Has(QGuiApplication::clipboard()->mimeData());
}

std::string PasteFromClipboard() {
    const QMimeData* data = QGuiApplication::clipboard()->mimeData();
    const std::string text = Has(data) ? Utf8FromUtf16LeBytes(data->data(FORMAT).toStdString()) : "";
    return text.substr(0, text.find('\0'));
}

} // namespace Kez
