#pragma once

#include "periodic/LineOriginals.h"

#include <optional>
#include <string>
#include <string_view>

// The numbers of the reference data as texts in fields. A field shows fewer digits than the database holds, so a text
// that the user has left alone stands for the stored number and not for its own.

// A number that is not below 0, with or without blanks around it.
std::optional<double> ParseNonNegative(std::string_view text);

std::string CoefficientText(double coefficient);
std::optional<double> ReadCoefficient(std::string_view text, double stored);

// The two fields of the line editor. They read as nothing when the database could not hold their number.
class CLineFields {
  public:
    CLineFields(const TLineValues& stored, const TLineValues& original) : m_shown(stored), m_original(original) {}

    // From now on the fields show the original values.
    void Restore() { m_shown = m_original; }

    std::string EnergyText() const;  // keV
    std::string PercentText() const; // the probability

    std::optional<float> ReadEnergy(std::string_view text) const;
    std::optional<double> ReadProbability(std::string_view percentText) const;
    std::optional<TLineValues> Read(std::string_view energyText, std::string_view percentText) const;

    bool ShowsOriginal(std::string_view energyText, std::string_view percentText) const;

  private:
    TLineValues m_shown;
    TLineValues m_original;
};
