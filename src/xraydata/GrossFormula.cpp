#include "xraydata/GrossFormula.h"

#include "common/FindBy.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "xraydata/Ids.h"
#include "xraydata/Symbols.h"
#include "xraydata/TableRows.h"
#include "xraydata/XRayDataSet.h"

static constexpr std::string_view DIGITS = ".0123456789";
static constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";

// The characters at the start of the text that belong to the set, taken away from it.
static std::string_view TakeRun(std::string_view& text, std::string_view set) {
    const std::string_view run = text.substr(0, text.find_first_not_of(set));
    text.remove_prefix(run.size());
    return run;
}

std::optional<std::vector<TElementValue>> ParseGrossFormula(std::string_view formula) {
    std::string characters(formula);
    std::erase_if(characters, [](char c) { return DIGITS.find(c) == DIGITS.npos && LETTERS.find(c) == LETTERS.npos; });
    std::string_view rest = characters;
    std::vector<TElementValue> terms;
    while (!rest.empty()) {
        const int32_t number = ElementFromSymbol(TakeRun(rest, LETTERS));
        const double count = ParseDouble(TakeRun(rest, DIGITS)).value_or(0);
        if (number == 0 || count <= 0)
            return std::nullopt;
        if (TElementValue* earlier = FindBy(terms, &TElementValue::number, number))
            earlier->value += count; // as in Fe1O1O1H1
        else
            terms.push_back({number, count});
    }
    return terms;
}

static bool IsAbsorber(int32_t number) {
    return number >= 1 && number <= LAST_ABSORBER;
}

static TError FormulaError(int text, int32_t element, int32_t master) {
    return MakeError(text, ElementSymbol(element), ElementSymbol(master));
}

TResult<std::vector<TElementAssociation>> BuildAssociations(const std::vector<TElementCompound>& elements) {
    const auto weightOf = [&](int32_t number) {
        const TElementCompound* element = FindBy(elements, &TElementCompound::AtomicNumber, number);
        return element ? element->Weight : 0;
    };
    std::vector<TElementAssociation> associations;
    for (const auto& [master, weight, formula] : elements) {
        const std::optional<std::vector<TElementValue>> terms = ParseGrossFormula(formula);
        if (!terms)
            return FormulaError(IDS_FORMULA_INVALID, master, master);
        for (const TElementValue& term : *terms)
            if (!IsAbsorber(term.number))
                return FormulaError(IDS_FORMULA_UNKNOWN_ELEMENT, term.number, master);
        const TElementValue* own = FindBy(*terms, &TElementValue::number, master);
        if (!own && !terms->empty())
            return FormulaError(IDS_FORMULA_LACKS_ITS_ELEMENT, master, master);
        if (own && !(weight > 0))
            return TableError(TChemicalProperties::TABLE);
        for (const TElementValue& term : *terms)
            if (&term != own)
                associations.push_back(
                    {term.number, master, term.value * weightOf(term.number) / (own->value * weight), 0});
    }
    return associations;
}
