#pragma once

#include "common/KeyedText.h"
#include "products/SettingRecords.h"

#include <functional>
#include <variant>

using TChoices = std::vector<TKeyedText>;

// Null when there is none. Texts are compared without regard to case.
const TKeyedText* FindChoiceByKey(const TChoices& choices, int32_t key);
const TKeyedText* FindChoiceByText(const TChoices& choices, std::string_view text);
// After the last choice, and after a text that is none, comes the first.
const TKeyedText* NextChoiceAfterText(const TChoices& choices, std::string_view text);

// The value in a row of a property grid, which can show itself as a text and be set from one.
class TPropertyValue {
  public:
    // The first alternative is that of a heading. Those from the optional number on are records.
    using TContent = std::variant<std::monostate, bool, int32_t, double, std::string, std::optional<double>,
                                  TElementList, std::vector<TElementValue>, TAcidEtchCorrections>;
    using TFormatter = std::function<std::string(const TContent&)>;
    using TParser = std::function<std::optional<TContent>(std::string_view)>; // none: the text is refused

    TPropertyValue() = default;
    // A flag, an integer, a real or a text. The first two may be shown as one of some choices.
    explicit TPropertyValue(TContent content, TChoices choices = {})
        : m_content(std::move(content)), m_choices(std::move(choices)) {}
    // A record. One without a parser is edited in a dialog.
    TPropertyValue(TContent record, TFormatter formatter, TParser parser)
        : m_content(std::move(record)), m_formatter(std::move(formatter)), m_parser(std::move(parser)) {}

    // Null when the value is of another kind.
    template<class T>
    T* As() {
        return std::get_if<T>(&m_content);
    }
    template<class T>
    const T* As() const {
        return std::get_if<T>(&m_content);
    }

    bool IsHeading() const { return As<std::monostate>(); }
    bool IsDialogEdited() const { return m_formatter && !m_parser; }
    const TChoices& Choices() const { return m_choices; }

    std::string Format() const;
    // On failure the value is unchanged. So it is by the text that Format gives, which may be rounded; headings and
    // records for dialogs are unchanged by any text.
    bool Parse(std::string_view text);
    // Reals are equal within 1e-8. Choices do not count.
    bool Equals(const TPropertyValue& other) const;

  private:
    std::optional<TContent> ParseContent(std::string_view text) const;

    TContent m_content;
    TChoices m_choices;
    TFormatter m_formatter;
    TParser m_parser;
};

struct TPropertyItem {
    int id = 0; // also the number of its label
    std::string label;
    TPropertyValue value;

    bool operator==(const TPropertyItem& other) const { return id == other.id && value.Equals(other.value); }
};

using TPropertyItems = std::vector<TPropertyItem>;

int FindPropertyItemIndex(const TPropertyItems& items, int id); // -1 when there is none
TPropertyItem* FindPropertyItem(TPropertyItems& items, int id); // null then
