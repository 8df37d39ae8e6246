#include "periodic/LineFields.h"

#include "common/Numbers.h"
#include "platform/Text.h"

#include <cmath>
#include <limits>

static constexpr int LINE_DECIMALS = 4;
static constexpr double PERCENT = 100;

static std::optional<double> ParseNonNegative(std::string_view text) {
    const std::optional<double> number = ParseDouble(TrimText(text));
    return number && *number >= 0 ? std::optional(std::abs(*number)) : std::nullopt; // "-0" is 0
}

static bool FitsSinglePrecision(double number) {
    return std::abs(number) <= std::numeric_limits<float>::max();
}

// The field shows its values multiplied by `scale`. Who types the original as it was shown gets all its digits back.
static std::optional<double> ReadLineField(std::string_view text, double shown, double original, double scale) {
    std::optional<double> value = ParseNonNegative(text);
    if (TrimText(text) == FormatDoubleFixed(shown * scale, LINE_DECIMALS))
        value = shown;
    else if (value && value == ParseDouble(FormatDoubleFixed(original * scale, LINE_DECIMALS)))
        value = original;
    else if (value)
        *value /= scale;
    return value && FitsSinglePrecision(*value * scale) ? value : std::nullopt;
}

std::string CLineFields::EnergyText() const {
    return FormatDoubleFixed(m_shown.Energy, LINE_DECIMALS);
}

std::string CLineFields::PercentText() const {
    return FormatDoubleFixed(m_shown.NewProbability * PERCENT, LINE_DECIMALS);
}

std::optional<float> CLineFields::ReadEnergy(std::string_view text) const {
    const std::optional<double> energy = ReadLineField(text, m_shown.Energy, m_original.Energy, 1);
    return energy ? std::optional(static_cast<float>(*energy)) : std::nullopt;
}

std::optional<double> CLineFields::ReadProbability(std::string_view percentText) const {
    return ReadLineField(percentText, m_shown.NewProbability, m_original.NewProbability, PERCENT);
}

std::optional<TLineValues> CLineFields::Read(std::string_view energyText, std::string_view percentText) const {
    const std::optional<float> energy = ReadEnergy(energyText);
    const std::optional<double> probability = ReadProbability(percentText);
    if (!energy || !probability)
        return std::nullopt;
    return TLineValues{m_shown.Xkey, *energy, *probability};
}

bool CLineFields::ShowsOriginal(std::string_view energyText, std::string_view percentText) const {
    const std::optional<TLineValues> values = Read(energyText, percentText);
    return values && IsSameEnergy(*values, m_original) && IsSameProbability(*values, m_original);
}
