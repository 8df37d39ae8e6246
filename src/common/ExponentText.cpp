#include "common/ExponentText.h"

#include "platform/Text.h"

std::string FormatWithLongExponent(double value, int decimals) {
    constexpr std::string_view SHORT_EXPONENT = "e+00";
    std::string text = SafeFormat(SafeFormat("%%.%de", decimals), value);
    if (const size_t mark = text.find('e'); mark != text.npos && text.size() - mark == SHORT_EXPONENT.size())
        text.insert(text.size() - 2, 1, '0');
    return text;
}
