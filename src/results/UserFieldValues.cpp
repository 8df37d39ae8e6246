#include "common/FindBy.h"
#include "platform/Text.h"
#include "results/Ids.h"
#include "results/UserFields.h"

#include <algorithm>

std::string GetUserFieldValue(const TUserFieldValues& values, std::string_view name) {
    const TUserFieldValue* found = FindBy(values, &TUserFieldValue::name, name);
    return found ? found->value : "";
}

void SetUserFieldValue(TUserFieldValues& values, std::string_view name, std::string_view value) {
    if (TUserFieldValue* found = FindBy(values, &TUserFieldValue::name, name))
        found->value = value;
    else
        values.push_back({std::string(name), std::string(value)});
}

std::optional<int> ValidateUserFieldValue(const TUserField& field, std::string_view value) {
    if (value.empty())
        return field.mandatory ? std::optional<int>(IDS_USER_FIELD_NEEDS_VALUE) : std::nullopt;
    if (field.type == EUserFieldType::Integer && !ParseInt(value))
        return IDS_USER_FIELD_NEEDS_INTEGER;
    if (field.type == EUserFieldType::Real && !ParseDouble(value))
        return IDS_USER_FIELD_NEEDS_NUMBER;
    return std::nullopt;
}

std::string FormatUserFieldsText(const TUserFieldValues& values, bool includeEmpty, std::string_view nameSeparator,
                                 std::string_view itemTerminator, bool terminateLast) {
    std::string text;
    for (const TUserFieldValue& value : values) {
        if (value.value.empty() && !includeEmpty)
            continue;
        text += value.name;
        text += nameSeparator;
        text += value.value;
        if (terminateLast || &value != &values.back())
            text += itemTerminator;
    }
    return text;
}

std::optional<TTextRange> ParseUserFieldsText(std::string_view text, std::string_view nameSeparator,
                                              std::string_view itemTerminator, bool trim, TUserFieldValues& values) {
    const auto part = [&](std::string_view piece) { return std::string(trim ? TrimText(piece) : piece); };
    TUserFieldValues parsed;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find(itemTerminator, start), text.size());
        const std::string_view piece = text.substr(start, end - start);
        const size_t separator = piece.find(nameSeparator);
        if (!piece.empty() && separator == std::string_view::npos)
            return TTextRange{start, end};
        if (!piece.empty())
            parsed.push_back({part(piece.substr(0, separator)), part(piece.substr(separator + nameSeparator.size()))});
        start = end + itemTerminator.size();
    }
    values = std::move(parsed);
    return std::nullopt;
}
