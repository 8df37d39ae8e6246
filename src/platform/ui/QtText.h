#pragma once

#include <QString>

#include <string_view>

// UTF-8 for Qt; back with toStdString.
inline QString QtText(std::string_view text) {
    return QString::fromUtf8(text.data(), static_cast<qsizetype>(text.size()));
}
