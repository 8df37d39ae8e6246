#include "platform/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

namespace {

// One place of a pattern: "%-8.3f", "%2".
struct TPlace {
    int argument = 0; // 1 to 9: that argument; 0: the next one
    bool left = false;
    bool zeros = false;
    bool plus = false;
    bool prefix = false;
    bool wide = false; // an integer of 64 bits
    int width = 0;
    int precision = -1;
    char conversion = 's';
};

constexpr int MOST_CHARACTERS = 1000; // of a width or precision: more is a slip, not a wish

class CFormatter {
  public:
    CFormatter(std::string_view pattern, const std::vector<TTextArgument>& arguments)
        : m_pattern(pattern), m_arguments(arguments) {}

    std::string Format() {
        while (m_position < m_pattern.size()) {
            const size_t percent = std::min(m_pattern.find('%', m_position), m_pattern.size());
            m_result += m_pattern.substr(m_position, percent - m_position);
            m_position = percent;
            if (percent == m_pattern.size())
                break;
            if (Peek(1) == '%') {
                m_result += '%';
                m_position += 2;
            } else if (const std::optional<TPlace> place = ReadPlace()) {
                Fill(*place);
            } else {
                m_result += '%';
                m_position++;
            }
        }
        return std::move(m_result);
    }

  private:
    char Peek(size_t ahead = 0) const {
        return m_position + ahead < m_pattern.size() ? m_pattern[m_position + ahead] : '\0';
    }

    static bool IsDigit(char c) { return c >= '0' && c <= '9'; }
    static bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

    const TTextArgument* NextArgument() { return m_next < m_arguments.size() ? &m_arguments[m_next++] : nullptr; }

    int ReadNumber() {
        if (Peek() == '*') {
            m_position++;
            const TTextArgument* argument = NextArgument();
            const int64_t* number = argument ? std::get_if<int64_t>(&argument->Value()) : nullptr;
            return number ? static_cast<int>(std::clamp<int64_t>(*number, -MOST_CHARACTERS, MOST_CHARACTERS)) : 0;
        }
        int number = 0;
        while (IsDigit(Peek()))
            number = std::min(number * 10 + (m_pattern[m_position++] - '0'), MOST_CHARACTERS);
        return number;
    }

    // The place that begins at the present "%"; none, and nothing read, when none begins there.
    std::optional<TPlace> ReadPlace() {
        const size_t start = m_position;
        const size_t firstArgument = m_next;
        const std::optional<TPlace> place = ReadPrintfPlace();
        // A width of 1 says nothing: "%1s" is the first argument and a letter.
        const char number = start + 1 < m_pattern.size() ? m_pattern[start + 1] : '\0';
        const bool meansOne = number == '1' && start + 2 < m_pattern.size() && IsLetter(m_pattern[start + 2]);
        if (place && !meansOne)
            return place;
        m_position = start;
        m_next = firstArgument;
        if (number < '1' || number > '9')
            return std::nullopt;
        m_position += 2;
        return TPlace{.argument = number - '0'};
    }

    std::optional<TPlace> ReadPrintfPlace() {
        TPlace place;
        m_position++;
        // A blank is no flag here: "50 % of it" stays as it is.
        for (;; m_position++) {
            const char flag = Peek();
            if (flag == '-')
                place.left = true;
            else if (flag == '0')
                place.zeros = true;
            else if (flag == '+')
                place.plus = true;
            else if (flag == '#')
                place.prefix = true;
            else
                break;
        }
        place.width = ReadNumber();
        if (place.width < 0) {
            place.left = true;
            place.width = -place.width;
        }
        if (Peek() == '.') {
            m_position++;
            place.precision = ReadNumber();
        }
        static constexpr std::string_view LENGTHS[] = {"I64", "I32", "ll", "hh", "h", "l", "L"};
        for (const std::string_view length : LENGTHS) {
            if (m_pattern.substr(m_position).starts_with(length)) {
                place.wide = length == "I64" || length == "ll";
                m_position += length.size();
                break;
            }
        }
        place.conversion = Peek();
        if (!Is(place, "diuxXocsSfFeEgG"))
            return std::nullopt;
        m_position++;
        return place;
    }

    void Fill(const TPlace& place) {
        const size_t index = place.argument - 1;
        const TTextArgument* argument = place.argument == 0          ? NextArgument()
                                        : index < m_arguments.size() ? &m_arguments[index]
                                                                     : nullptr;
        if (!argument)
            return;
        const bool isText = std::holds_alternative<std::string>(argument->Value());
        if (isText || Is(place, "sSc"))
            FillText(place, *argument);
        else if (Is(place, "fFeEgG"))
            FillReal(place, *argument);
        else
            FillInteger(place, *argument);
    }

    static bool Is(const TPlace& place, std::string_view conversions) {
        return conversions.find(place.conversion) != std::string_view::npos;
    }

    void FillText(const TPlace& place, const TTextArgument& argument) {
        const bool isCharacter = place.conversion == 'c';
        std::string text;
        if (const auto* given = std::get_if<std::string>(&argument.Value()))
            text = *given;
        else if (const auto* real = std::get_if<double>(&argument.Value()))
            text = ShortestText(*real);
        else if (const auto number = std::get<int64_t>(argument.Value()); isCharacter)
            AppendCharacter(text, static_cast<char32_t>(number));
        else
            text = std::to_string(number);
        // The precision of a number's place does not cut the text that came instead.
        const int most = isCharacter ? 1 : Is(place, "sS") ? place.precision : -1;
        Pad(place, {}, most >= 0 ? CutText(text, most) : text, false);
    }

    void FillInteger(const TPlace& place, const TTextArgument& argument) {
        int64_t value = 0;
        if (const auto* real = std::get_if<double>(&argument.Value())) {
            if (!(std::abs(*real) < 9e18))
                return FillText(place, argument);
            value = static_cast<int64_t>(*real);
        } else {
            value = std::get<int64_t>(argument.Value());
        }

        const bool isSigned = place.conversion == 'd' || place.conversion == 'i';
        const int base = place.conversion == 'o' ? 8 : place.conversion == 'x' || place.conversion == 'X' ? 16 : 10;
        uint64_t magnitude = static_cast<uint64_t>(value);
        if (isSigned && value < 0)
            magnitude = 0 - magnitude;
        else if (value < 0 && value >= std::numeric_limits<int32_t>::min() && !place.wide)
            magnitude = static_cast<uint32_t>(value);

        char digits[64];
        std::string text(digits, std::to_chars(digits, std::end(digits), magnitude, base).ptr);
        if (static_cast<int>(text.size()) < place.precision)
            text.insert(0, place.precision - text.size(), '0');
        std::string sign = isSigned ? Sign(place, value < 0) : "";
        if (place.prefix && base == 16 && magnitude != 0)
            sign = "0x";
        if (place.conversion == 'X') {
            text = ToUpper(text);
            sign = ToUpper(sign);
        }
        Pad(place, sign, text, place.zeros && place.precision < 0);
    }

    void FillReal(const TPlace& place, const TTextArgument& argument) {
        const auto* real = std::get_if<double>(&argument.Value());
        const double value = real ? *real : static_cast<double>(std::get<int64_t>(argument.Value()));
        const char kind = static_cast<char>(place.conversion | 0x20);
        const auto format = kind == 'f'   ? std::chars_format::fixed
                            : kind == 'e' ? std::chars_format::scientific
                                          : std::chars_format::general;
        std::string text(std::numeric_limits<double>::max_exponent10 + MOST_CHARACTERS + 10, '\0');
        const int precision = place.precision < 0 ? 6 : place.precision;
        text.resize(std::to_chars(text.data(), text.data() + text.size(), std::abs(value), format, precision).ptr -
                    text.data());
        if (place.conversion != kind)
            text = ToUpper(text);
        Pad(place, Sign(place, std::signbit(value)), text, place.zeros && std::isfinite(value));
    }

    static std::string Sign(const TPlace& place, bool negative) { return negative ? "-" : place.plus ? "+" : ""; }

    static std::string ShortestText(double value) {
        char text[32];
        return {text, std::to_chars(text, std::end(text), value).ptr};
    }

    void Pad(const TPlace& place, const std::string& sign, const std::string& text, bool withZeros) {
        const size_t length = CountCharacters(text) + sign.size();
        const size_t missing = static_cast<size_t>(place.width) > length ? place.width - length : 0;
        if (!place.left && !withZeros)
            m_result.append(missing, ' ');
        m_result += sign;
        if (!place.left && withZeros)
            m_result.append(missing, '0');
        m_result += text;
        if (place.left)
            m_result.append(missing, ' ');
    }

    std::string_view m_pattern;
    const std::vector<TTextArgument>& m_arguments;
    std::string m_result;
    size_t m_position = 0;
    size_t m_next = 0;
};

} // namespace

std::string FormatArguments(std::string_view pattern, const std::vector<TTextArgument>& arguments) {
    return CFormatter(pattern, arguments).Format();
}
