#pragma once

#include "platform/Resources.h"

#include <QFont>

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

class QComboBox;

// Small functions that dialogs share.

// An item of a combo box, with a value that the program knows it by.
struct TComboItem {
    TComboItem(std::string_view itsText, int32_t itsData) : text(itsText), data(itsData) {}
    TComboItem(int textId, int32_t itsData) : text(LoadText(textId)), data(itsData) {}

    std::string text;
    int32_t data;
};

// Appends the items; QComboBox::findData finds them.
void FillComboBox(QComboBox& box, std::span<const TComboItem> items);

QFont CreateBoldFont(const QFont& font);

// For a label that wraps: words without an end, like paths, get marks at which they may be broken.
constexpr QChar BREAK_MARK = u'\u200B';
QString BreakableText(std::string_view text);
