#include "common/LimitText.h"

#include "platform/Text.h"

#include <QChar>

// What documents have in place of "-", "<" and ">".
static char16_t PlainSign(char16_t c) {
    static constexpr std::u16string_view dashes = u"\u2010\u2011\u2012\u2013\u2014\u2212";
    return c == u'\u2264' ? u'<' : c == u'\u2265' ? u'>' : dashes.find(c) != dashes.npos ? u'-' : c;
}

std::string CompactLimit(std::string_view text) {
    const auto isFigure = [](char16_t c) { return c == u'.' || (c >= u'0' && c <= u'9'); };
    std::u16string compact;
    bool isApart = false;
    for (const char16_t c : Utf16FromUtf8(text)) {
        if (QChar(c).isSpace()) {
            isApart = true;
            continue;
        }
        if (isApart && isFigure(c) && !compact.empty() && isFigure(compact.back()))
            compact += u' ';
        compact += PlainSign(c);
        isApart = false;
    }
    return Utf8FromUtf16(compact);
}
