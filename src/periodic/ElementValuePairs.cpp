#include "periodic/ElementValuePairs.h"

#include "common/FindBy.h"
#include "platform/Text.h"

static constexpr const char* EXTRA_ELEMENTS = "Extra Elements";
static constexpr const char* UNIT = "Unit";
static constexpr std::string_view PLUS_MINUS = "±";

TElementList ElementsOfList(const TElementValuePairs& list) {
    TElementList elements;
    for (const TElementValuePair& entry : list)
        elements.push_back(entry.number);
    return elements;
}

TElementValuePairs ListForElements(const TElementList& elements, const TElementValuePairs& list) {
    TElementValuePairs result;
    for (const int32_t number : elements) {
        const TElementValuePair* entry = FindBy(list, &TElementValuePair::number, number);
        result.push_back(entry ? *entry : TElementValuePair{number});
    }
    return result;
}

TElementValueList LoadExtraElements(const CSettings& settings) {
    TElementValueList list{{}, settings.GetText(EXTRA_ELEMENTS, UNIT, "%")};
    for (const std::string& name : settings.ValueNames(EXTRA_ELEMENTS)) {
        const int32_t number = ParseInt(name).value_or(0);
        const std::string text = settings.GetText(EXTRA_ELEMENTS, name);
        const size_t sign = text.find(PLUS_MINUS);
        const std::optional<double> value = ParseDouble(text.substr(0, sign));
        const std::optional<double> second = sign == text.npos ? 0 : ParseDouble(text.substr(sign + PLUS_MINUS.size()));
        if (number >= 1 && number <= ELEMENT_COUNT && value && second)
            list.items.push_back({number, *value, *second});
    }
    return list;
}

TStatus SaveExtraElements(CSettings& settings, const TElementValueList& list) {
    CSettings::CGroup group(settings);
    (void)settings.DeleteSection(EXTRA_ELEMENTS);
    (void)settings.SetText(EXTRA_ELEMENTS, UNIT, list.unit);
    for (const auto& [number, value, secondValue] : list.items)
        (void)settings.SetText(EXTRA_ELEMENTS, std::to_string(number),
                               SafeFormat("%.6f%s%.6f", value, PLUS_MINUS, secondValue));
    return group.End();
}
