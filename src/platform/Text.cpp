#include "platform/Text.h"

#include <QChar>

#include <charconv>
#include <cmath>
#include <limits>

static constexpr char32_t REPLACEMENT = 0xFFFD;

static bool IsSurrogate(char32_t character) {
    return character >= 0xD800 && character < 0xE000;
}

char32_t NextCharacter(std::string_view text, size_t& position) {
    const auto lead = static_cast<unsigned char>(text[position++]);
    if (lead < 0x80)
        return lead;
    if (lead < 0xC2 || lead > 0xF4)
        return REPLACEMENT;

    static constexpr char32_t SMALLEST[] = {0, 0x80, 0x800, 0x10000};
    const int following = lead >= 0xF0 ? 3 : lead >= 0xE0 ? 2 : 1;
    if (text.size() - position < static_cast<size_t>(following))
        return REPLACEMENT;
    char32_t character = lead & (0x3F >> following);
    for (int i = 0; i < following; i++) {
        const auto byte = static_cast<unsigned char>(text[position + i]);
        if ((byte & 0xC0) != 0x80)
            return REPLACEMENT;
        character = character << 6 | (byte & 0x3F);
    }
    if (character < SMALLEST[following] || character > 0x10FFFF || IsSurrogate(character))
        return REPLACEMENT;
    position += following;
    return character;
}

void AppendCharacter(std::string& text, char32_t character) {
    if (character > 0x10FFFF || IsSurrogate(character))
        character = REPLACEMENT;
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    const int following = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    text += static_cast<char>((0xFF00 >> (following + 1)) | (character >> (6 * following)));
    for (int i = following - 1; i >= 0; i--)
        text += static_cast<char>(0x80 | (character >> (6 * i) & 0x3F));
}

std::u16string Utf16FromUtf8(std::string_view text) {
    std::u16string result;
    result.reserve(text.size());
    for (size_t position = 0; position < text.size();) {
        const char32_t character = NextCharacter(text, position);
        if (QChar::requiresSurrogates(character)) {
            result += static_cast<char16_t>(QChar::highSurrogate(character));
            result += static_cast<char16_t>(QChar::lowSurrogate(character));
        } else {
            result += static_cast<char16_t>(character);
        }
    }
    return result;
}

// `unitAt` gives each of the code units by its index.
template<class TUnitAt>
static void AppendUtf16(std::string& text, size_t count, TUnitAt unitAt) {
    for (size_t i = 0; i < count; i++) {
        const char16_t unit = unitAt(i);
        if (unit < 0x80)
            text += static_cast<char>(unit);
        else if (QChar::isHighSurrogate(unit) && i + 1 < count && QChar::isLowSurrogate(unitAt(i + 1)))
            AppendCharacter(text, QChar::surrogateToUcs4(unit, unitAt(++i)));
        else
            AppendCharacter(text, unit);
    }
}

std::string Utf8FromUtf16(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    AppendUtf16(result, text.size(), [text](size_t i) { return text[i]; });
    return result;
}

std::string Utf16LeBytes(std::string_view text) {
    std::string result;
    result.reserve(text.size() * 2);
    for (const char16_t unit : Utf16FromUtf8(text)) {
        result += static_cast<char>(unit & 0xFF);
        result += static_cast<char>(unit >> 8);
    }
    return result;
}

// Whole files come this way, and fresh memory costs them more than the conversion: so nothing is copied on the way.
std::string Utf8FromUtf16LeBytes(std::string_view bytes) {
    std::string result;
    result.reserve(bytes.size());
    AppendUtf16(result, bytes.size() / 2, [bytes](size_t i) -> char16_t {
        return static_cast<unsigned char>(bytes[2 * i]) | static_cast<unsigned char>(bytes[2 * i + 1]) << 8;
    });
    return result;
}

std::string CutText(std::string_view text, size_t maxCharacters) {
    size_t position = 0;
    while (position < text.size() && maxCharacters-- > 0)
        NextCharacter(text, position);
    return std::string(text.substr(0, position));
}

size_t CountCharacters(std::string_view text) {
    size_t count = 0;
    for (size_t position = 0; position < text.size(); count++)
        NextCharacter(text, position);
    return count;
}

static char LowerAscii(char c) {
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + ('a' - 'A')) : c;
}

static char UpperAscii(char c) {
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - ('a' - 'A')) : c;
}

static bool IsAscii(char c) {
    return static_cast<unsigned char>(c) < 0x80;
}

template<char ConvertAscii(char), char32_t Convert(char32_t)>
static std::string ConvertCase(std::string_view text) {
    std::string result;
    result.reserve(text.size());
    for (size_t position = 0; position < text.size();) {
        if (IsAscii(text[position]))
            result += ConvertAscii(text[position++]);
        else
            AppendCharacter(result, Convert(NextCharacter(text, position)));
    }
    return result;
}

std::string ToLower(std::string_view text) {
    return ConvertCase<LowerAscii, QChar::toLower>(text);
}

std::string ToUpper(std::string_view text) {
    return ConvertCase<UpperAscii, QChar::toUpper>(text);
}

int CompareNoCase(std::string_view a, std::string_view b) {
    const auto next = [](std::string_view text, size_t& position) -> char32_t {
        if (IsAscii(text[position]))
            return LowerAscii(text[position++]);
        return QChar::toCaseFolded(NextCharacter(text, position));
    };
    size_t inA = 0;
    size_t inB = 0;
    while (inA < a.size() && inB < b.size()) {
        const char32_t fromA = next(a, inA);
        const char32_t fromB = next(b, inB);
        if (fromA != fromB)
            return fromA < fromB ? -1 : 1;
    }
    return static_cast<int>(inA < a.size()) - static_cast<int>(inB < b.size());
}

bool EqualNoCase(std::string_view a, std::string_view b) {
    return CompareNoCase(a, b) == 0;
}

static constexpr std::string_view WHITE_SPACE = " \t\r\n\v\f";

std::string_view TrimText(std::string_view text) {
    const size_t first = text.find_first_not_of(WHITE_SPACE);
    if (first == std::string_view::npos)
        return {};
    return text.substr(first, text.find_last_not_of(WHITE_SPACE) - first + 1);
}

// What follows leading white space and a plus sign, as std::from_chars wants it.
static std::string_view NumberPart(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(WHITE_SPACE), text.size()));
    if (text.size() > 1 && text[0] == '+' && text[1] != '-')
        text.remove_prefix(1);
    return text;
}

std::optional<int32_t> ParseInt(std::string_view text) {
    text = NumberPart(text);
    int32_t value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error == std::errc::invalid_argument || end != text.data() + text.size())
        return std::nullopt;
    if (error == std::errc::result_out_of_range)
        return text[0] == '-' ? std::numeric_limits<int32_t>::min() : std::numeric_limits<int32_t>::max();
    return value;
}

std::optional<double> ParseDouble(std::string_view text) {
    text = NumberPart(text);
    double value = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size() || !std::isfinite(value))
        return std::nullopt;
    return value;
}

double LeadingNumber(std::string_view text) {
    text = NumberPart(text);
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return std::isfinite(value) ? value : 0;
}
