#include "editor/FindAlloy.h"

#include "alloys/CompositionLimits.h"
#include "common/Numbers.h"
#include "common/TextSearch.h"

#include <algorithm>
#include <cmath>

namespace Kez {

static constexpr const char* SECTION = "Find";

static constexpr struct {
    bool TFindAlloySettings::*member;
    const char* name;
} FLAGS[] = {
    {&TFindAlloySettings::byComposition, "ByComposition"},
    {&TFindAlloySettings::wholeText, "MatchWhole"},
    {&TFindAlloySettings::inNames, "LookAtNames"},
    {&TFindAlloySettings::inDescriptions, "LookAtDescriptions"},
    {&TFindAlloySettings::inCompositions, "LookAtCompositions"},
    {&TFindAlloySettings::inStandards, "LookAtStandards"},
    {&TFindAlloySettings::inCountries, "LookAtCountries"},
};

TFindAlloySettings LoadFindSettings(const CSettings& settings) {
    TFindAlloySettings find;
    for (const auto& [member, name] : FLAGS)
        find.*member = settings.GetInt(SECTION, name, find.*member) != 0;
    find.text = settings.GetText(SECTION, "What");
    const int count = settings.GetInt(SECTION, "ElN");
    for (int i = 1; i <= count; i++) {
        const std::string name = SafeFormat("El%d", i);
        const auto number = ParseInt(settings.GetText(SECTION, name + ".at"));
        const auto minimum = ParseDouble(settings.GetText(SECTION, name + ".min"));
        const auto maximum = ParseDouble(settings.GetText(SECTION, name + ".max"));
        if (!number || !minimum || !maximum)
            break;
        find.conditions.push_back({*number, *minimum, *maximum});
    }
    return find;
}

void StoreFindSettings(const TFindAlloySettings& find, CSettings& settings) {
    const CSettings::CGroup group(settings);
    for (const auto& [member, name] : FLAGS)
        (void)settings.SetInt(SECTION, name, find.*member);
    (void)settings.SetText(SECTION, "What", find.text);
    (void)settings.SetInt(SECTION, "ElN", static_cast<int32_t>(find.conditions.size()));
    int i = 0;
    for (const TCompositionCondition& condition : find.conditions) {
        const std::string name = SafeFormat("El%d", ++i);
        (void)settings.SetText(SECTION, name + ".at", std::to_string(condition.atomicNumber));
        (void)settings.SetText(SECTION, name + ".min", FormatDoubleTrimmed(condition.minimum));
        (void)settings.SetText(SECTION, name + ".max", FormatDoubleTrimmed(condition.maximum));
    }
}

bool IsValid(const TFindAlloySettings& find) {
    if (find.byComposition)
        return !find.conditions.empty() && std::ranges::all_of(find.conditions, [](const TCompositionCondition& one) {
            return one.atomicNumber > 0 && one.maximum >= one.minimum;
        });
    return !find.text.empty() &&
           (find.inNames || find.inDescriptions || find.inCompositions || find.inStandards || find.inCountries);
}

static bool Overlap(const TCompositionCondition& wanted, const AlloyElement& limit) {
    static constexpr double EQUAL = 1e-8;
    if (std::abs(wanted.minimum - limit.minConcentration) <= EQUAL ||
        std::abs(wanted.maximum - limit.maxConcentration) <= EQUAL)
        return true;
    // Ranges that only touch do not overlap.
    return wanted.minimum < limit.minConcentration ? limit.minConcentration < wanted.maximum
                                                   : wanted.minimum < limit.maxConcentration;
}

static bool HasComposition(const Alloy& alloy, const std::vector<TCompositionCondition>& conditions) {
    return std::ranges::all_of(conditions, [&](const TCompositionCondition& condition) {
        const AlloyElement* limit = alloy.FindElement(condition.atomicNumber);
        return limit && Overlap(condition, *limit);
    });
}

static bool HasText(const TAlloyRow& row, const TFindAlloySettings& find) {
    const auto fits = [&](std::string_view text) {
        return find.wholeText ? EqualNoCase(text, find.text) : FindNoCase(text, find.text) != text.npos;
    };
    const Alloy& alloy = *row.alloy;
    return (find.inNames && fits(alloy.name)) || (find.inDescriptions && fits(alloy.description)) ||
           (find.inCompositions &&
            std::ranges::any_of(alloy.elements, fits,
                                [](const AlloyElement& limit) { return FormatCompositionLimit(limit); })) ||
           std::ranges::any_of(row.standards, [&](const Standard* standard) {
               return (find.inStandards && fits(standard->name)) ||
                      (find.inCountries && standard->country && fits(standard->country->name));
           });
}

bool IsMatch(const TAlloyRow& row, const TFindAlloySettings& find) {
    return find.byComposition ? HasComposition(*row.alloy, find.conditions) : HasText(row, find);
}

} // namespace Kez
