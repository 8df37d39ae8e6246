#include "common/Sha256.h"

#include <QCryptographicHash>

std::string Sha256(std::string_view bytes) {
    const auto length = static_cast<qsizetype>(bytes.size());
    return QCryptographicHash::hash(QByteArray::fromRawData(bytes.data(), length), QCryptographicHash::Sha256)
        .toStdString();
}
