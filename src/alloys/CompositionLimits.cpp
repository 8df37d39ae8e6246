#include "alloys/CompositionLimits.h"

#include "common/LimitText.h"
#include "common/Numbers.h"
#include "platform/Text.h"

#include <algorithm>
#include <optional>

namespace AlloysDBSpace {

static std::optional<double> ParsePercent(std::string_view text) {
    const std::optional<double> number = ParseDouble(text);
    return number && *number >= 0 ? std::optional(*number / 100) : std::nullopt;
}

// The first "-" that is not the sign of an exponent.
static size_t FindRangeSeparator(std::string_view value) {
    size_t position = value.find('-');
    while (position != value.npos && position > 0 && (value[position - 1] == 'e' || value[position - 1] == 'E'))
        position = value.find('-', position + 1);
    return position;
}

ELimitFault ParseCompositionLimit(const ElementTable& elements, std::string_view text, AlloyElement& limit) {
    std::string plain(text);
    std::ranges::replace(plain, ',', '.');
    std::ranges::replace(plain, '%', ' ');
    const std::string compact = CompactLimit(plain);
    const size_t colon = compact.find(':');
    const size_t symbolEnd =
        std::min(colon != compact.npos ? colon : compact.find_first_of("<>+-.0123456789"), compact.size());
    const std::string_view value = std::string_view(compact).substr(symbolEnd + (colon != compact.npos));

    Element* element = elements.FindByName(compact.substr(0, symbolEnd));
    if (!element)
        return ELimitFault::UnknownElement;

    const size_t separator = FindRangeSeparator(value);
    std::optional<double> minimum = 0;
    std::optional<double> maximum = 1;
    if (value.starts_with('<')) {
        maximum = ParsePercent(value.substr(1));
    } else if (value.starts_with('>')) {
        minimum = ParsePercent(value.substr(1));
        if (minimum && *minimum > *maximum)
            minimum.reset();
    } else if (separator != value.npos) {
        minimum = ParsePercent(value.substr(0, separator));
        maximum = ParsePercent(value.substr(separator + 1));
        if (minimum && maximum && *maximum < *minimum)
            maximum.reset();
    } else {
        minimum = maximum = ParsePercent(value);
        if (!minimum)
            return ELimitFault::Value;
    }
    if (!minimum)
        return ELimitFault::Minimum;
    if (!maximum)
        return ELimitFault::Maximum;
    limit = {element, *minimum, *maximum};
    return ELimitFault::None;
}

std::string FormatCompositionLimit(const AlloyElement& limit, int decimals) {
    const std::string minimum = FormatDoubleTrimmed(limit.minConcentration * 100, decimals);
    const std::string maximum = FormatDoubleTrimmed(limit.maxConcentration * 100, decimals);
    const std::string symbol = limit.element->name + ": ";
    if (limit.minConcentration == limit.maxConcentration)
        return symbol + minimum;
    if (limit.minConcentration == 0)
        return symbol + "< " + maximum;
    if (limit.maxConcentration == 1)
        return symbol + "> " + minimum;
    return symbol + minimum + " - " + maximum;
}

} // namespace AlloysDBSpace
