#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <variant>
#include <vector>

// Text in memory is UTF-8. Code pages exist only where bytes enter or leave.

// The user's code page (1250 to 1258), chosen by the language of the environment until SetAnsiCodePage names another.
int AnsiCodePage();
void SetAnsiCodePage(int codePage);

// Between a code page and UTF-8; page 0 is AnsiCodePage(). What the page lacks becomes "?"; bytes that are no UTF-8
// become U+FFFD, then "?". An unknown page converts as 1252.
std::string Utf8FromAnsi(std::string_view bytes, int codePage = 0);
std::string AnsiFromUtf8(std::string_view text, int codePage = 0);

// Whether the user's code page has all characters of the text.
bool FitsCodePage(std::string_view text);

// A text as files of the code page hold it. One that the page can hold stands there as it always has; any other stands
// whole in UTF-8 behind this mark.
constexpr std::string_view UTF8_MARK = "\xEF\xBB\xBF";
std::string StoredFromUtf8(std::string_view text);
std::string Utf8FromStored(std::string_view bytes);

// As AnsiFromUtf8, with at most `maxBytes` bytes, cut between characters.
std::string AnsiFromUtf8Limited(std::string_view text, size_t maxBytes, int codePage = 0);

std::u16string Utf16FromUtf8(std::string_view text);
std::string Utf8FromUtf16(std::u16string_view text);

// UTF-16LE bytes as they stand in files; an odd last byte is ignored.
std::string Utf16LeBytes(std::string_view text);
std::string Utf8FromUtf16LeBytes(std::string_view bytes);

// The character at the position, which moves past it; U+FFFD for a byte that belongs to none.
char32_t NextCharacter(std::string_view text, size_t& position);
void AppendCharacter(std::string& text, char32_t character);

// The first `maxCharacters` code points.
std::string CutText(std::string_view text, size_t maxCharacters);
size_t CountCharacters(std::string_view text);

// Case rules for texts and keys; the same under every locale.
std::string ToLower(std::string_view text);
std::string ToUpper(std::string_view text);
int CompareNoCase(std::string_view a, std::string_view b);
bool EqualNoCase(std::string_view a, std::string_view b);

// Without leading and trailing blanks, tabs and line ends.
std::string_view TrimText(std::string_view text);

// One argument of a numbered or formatted text.
class TTextArgument {
  public:
    TTextArgument(const char* text) : m_value(std::string(text ? text : "")) {}
    TTextArgument(std::string text) : m_value(std::move(text)) {}
    TTextArgument(std::string_view text) : m_value(std::string(text)) {}
    TTextArgument(double value) : m_value(value) {}
    template<class TInteger>
    requires std::is_integral_v<TInteger> || std::is_enum_v<TInteger> TTextArgument(TInteger value)
        : m_value(static_cast<int64_t>(value)) {}

    const std::variant<std::string, int64_t, double>& Value() const { return m_value; }

  private:
    std::variant<std::string, int64_t, double> m_value;
};

// Fills a pattern with arguments: printf's forms ("%s", "%-5d", "%.*f", "%I64d", "%%") in order, and "%1" to "%9" by
// number. An argument of another kind is converted; a missing one leaves its place empty. The decimal sign is ".".
std::string FormatArguments(std::string_view pattern, const std::vector<TTextArgument>& arguments);

template<class... TArguments>
std::string SafeFormat(std::string_view pattern, const TArguments&... arguments) {
    return FormatArguments(pattern, {TTextArgument(arguments)...});
}

// Strict parsers: the whole text must be one number; leading white space and a sign are accepted. ParseInt clamps to
// 32 bits. ParseDouble takes decimal forms only and refuses what a double cannot hold.
std::optional<int32_t> ParseInt(std::string_view text);
std::optional<double> ParseDouble(std::string_view text);
// The number with which a text begins ("40 kV"), 0 without one.
double LeadingNumber(std::string_view text);
