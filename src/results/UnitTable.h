#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// One measurement unit. Values convert within a dimension only: the symbol of its base unit.
struct TUnit {
    std::string symbol;   // under which the unit is stored
    std::string title;    // behind a value
    std::string listName; // where units are chosen
    bool spaced = true;   // a blank stands between value and title
    std::string dimension;
    double factor = 1;         // from this unit to the base unit
    std::string valueCaption;  // of a column of values
    std::string passedCaption; // of the limits that let a sample pass, in a specification standard
    std::string failedCaption; // of those that let it fail
    double fullScale = 0;      // the whole sample in this unit; 0: not a fraction of a whole

    const char* Separator() const { return spaced ? " " : ""; }
};

// All units that the system knows.
class CUnitTable {
  public:
    explicit CUnitTable(std::vector<TUnit> units) : m_units(std::move(units)) {}

    const std::vector<TUnit>& Units() const { return m_units; }
    // With regard to case; "g/cm^2" is "g/cm2". Null when there is none.
    const TUnit* FindUnit(std::string_view symbol) const;
    // The symbol itself when there is no such unit.
    std::string ListNameOf(std::string_view symbol) const;
    // The whole sample in this unit; 0 when it is no part of a whole, or does not exist.
    double FullScaleOf(std::string_view symbol) const;

    // What a value in the first unit is multiplied by; none when a unit is missing or the dimensions differ.
    std::optional<double> GetConversionFactor(std::string_view fromSymbol, std::string_view toSymbol) const;
    // 1 instead of none.
    double GetConversionFactorOrOne(std::string_view fromSymbol, std::string_view toSymbol) const;

  private:
    std::vector<TUnit> m_units;
};

// With the texts of the current resource library.
CUnitTable BuildUnitTable();
// The program's table, built at the first call.
const CUnitTable& GetUnitTable();
