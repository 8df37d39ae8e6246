#include "options/PropertyValue.h"

#include "common/FindBy.h"
#include "common/Numbers.h"
#include "platform/Text.h"

#include <cmath>

static constexpr double REAL_TOLERANCE = 1e-8;

const TKeyedText* FindChoiceByKey(const TChoices& choices, int32_t key) {
    return FindBy(choices, &TKeyedText::key, key);
}

const TKeyedText* FindChoiceByText(const TChoices& choices, std::string_view text) {
    const auto found =
        std::ranges::find_if(choices, [&](const TKeyedText& choice) { return EqualNoCase(choice.text, text); });
    return found == choices.end() ? nullptr : &*found;
}

const TKeyedText* NextChoiceAfterText(const TChoices& choices, std::string_view text) {
    if (choices.empty())
        return nullptr;
    const TKeyedText* choice = FindChoiceByText(choices, text);
    return choice && choice != &choices.back() ? choice + 1 : &choices.front();
}

std::string TPropertyValue::Format() const {
    if (m_formatter)
        return m_formatter(m_content);
    const auto choiceOr = [this](int32_t key, std::string plain) {
        const TKeyedText* choice = FindChoiceByKey(m_choices, key);
        return m_choices.empty() ? plain : choice ? choice->text : "?";
    };
    if (const bool* flag = As<bool>())
        return choiceOr(*flag, BoolToText(*flag));
    if (const int32_t* integer = As<int32_t>())
        return choiceOr(*integer, std::to_string(*integer));
    if (const double* real = As<double>())
        return FormatDoubleTrimmed(*real);
    return As<std::string>() ? *As<std::string>() : std::string();
}

template<class T>
static std::optional<TPropertyValue::TContent> ContentOf(const std::optional<T>& value) {
    if (!value)
        return std::nullopt;
    return TPropertyValue::TContent(std::in_place_type<T>, *value);
}

std::optional<TPropertyValue::TContent> TPropertyValue::ParseContent(std::string_view text) const {
    if (As<std::string>())
        return std::string(text);
    text = TrimText(text);
    if (m_parser)
        return m_parser(text);
    if (!m_choices.empty()) {
        const TKeyedText* choice = FindChoiceByText(m_choices, text);
        if (!choice)
            return std::nullopt;
        return As<bool>() ? TContent(choice->key != 0) : TContent(choice->key);
    }
    if (As<bool>())
        return ContentOf(ParseBoolText(text));
    return As<int32_t>() ? ContentOf(ParseInt(text)) : ContentOf(ParseDouble(text));
}

bool TPropertyValue::Parse(std::string_view text) {
    if (IsHeading() || IsDialogEdited() || text == Format())
        return true;
    const std::optional<TContent> content = ParseContent(text);
    if (content)
        m_content = *content;
    return content.has_value();
}

bool TPropertyValue::Equals(const TPropertyValue& other) const {
    if (As<double>() && other.As<double>())
        return std::abs(*As<double>() - *other.As<double>()) < REAL_TOLERANCE;
    return m_content == other.m_content;
}

int FindPropertyItemIndex(const TPropertyItems& items, int id) {
    const TPropertyItem* item = FindBy(items, &TPropertyItem::id, id);
    return item ? static_cast<int>(item - items.data()) : -1;
}

TPropertyItem* FindPropertyItem(TPropertyItems& items, int id) {
    return FindBy(items, &TPropertyItem::id, id);
}
