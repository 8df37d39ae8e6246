#pragma once

#include <QColor>

#include <cstdint>

// Files and settings hold colours as numbers 0x00BBGGRR.
constexpr int32_t NO_COLOR = static_cast<int32_t>(0xFF000000);

inline QColor ColorFromNumber(int32_t number) {
    return number == NO_COLOR ? QColor() : QColor(number & 255, number >> 8 & 255, number >> 16 & 255);
}

inline int32_t NumberOfColor(const QColor& color) {
    return color.isValid() ? color.blue() << 16 | color.green() << 8 | color.red() : NO_COLOR;
}
