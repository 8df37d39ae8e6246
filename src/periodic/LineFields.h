#pragma once

#include "periodic/LineOriginals.h"

#include <optional>
#include <string>
#include <string_view>

// The two fields of the line editor. They show fewer digits than the database holds, so a text that the user has left
// alone stands for the stored number and not for its own. A negative number reads as nothing, and so does one that the
// database could not hold.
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
