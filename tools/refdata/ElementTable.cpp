#include "refdata/ElementTable.h"

#include "common/Csv.h"
#include "common/TextLists.h"
#include "platform/Text.h"
#include "refdata/Physics.h"

namespace {

enum EColumn {
    NUMBER,
    SYMBOL,
    NAME,
    WEIGHT,
    CRYSTAL,
    ORBITALS,
    MELTING_POINT,
    BOILING_POINT,
    OXIDATION_STATES,
    COLUMN_COUNT
};

// Below every temperature there is.
constexpr float NOT_KNOWN = -1000;

float Temperature(const std::string& text) {
    return static_cast<float>(ParseDouble(text).value_or(NOT_KNOWN));
}

} // namespace

TResult<std::vector<TChemicalProperties>> ReadElementTable(std::string_view table) {
    std::vector<TChemicalProperties> elements;
    const TStringList lines = SplitStringList(table, "\n");
    for (int32_t number = 1; number < std::ssize(lines); ++number) { // the first line holds the names of the columns
        TCsvRow row = CsvParseLine(lines[number], {});
        row.resize(COLUMN_COUNT);
        if (ParseInt(row[NUMBER].text) != number)
            return TError{ERROR_DAMAGED, SafeFormat("Line %d is not that of element %d.", number + 1, number)};
        const double density = DensityOf(number);
        elements.push_back({.AtNumb = number,
                            .Symbol = row[SYMBOL].text,
                            .Name = row[NAME].text,
                            .AtWt = static_cast<float>(ParseDouble(row[WEIGHT].text).value_or(0)),
                            .Density = static_cast<float>(density > 0 ? density : -1),
                            .Xtal = row[CRYSTAL].text,
                            .ConcentrationCoeff = 1,
                            .FillOrbital = row[ORBITALS].text,
                            .Melt = Temperature(row[MELTING_POINT].text),
                            .Boil = Temperature(row[BOILING_POINT].text),
                            .OxStates = row[OXIDATION_STATES].text});
    }
    return elements;
}
