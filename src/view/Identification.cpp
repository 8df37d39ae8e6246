#include "view/Identification.h"

#include "common/Numbers.h"
#include "platform/Text.h"
#include "xraydata/WyvDatabase.h"

#include <algorithm>
#include <span>

// The main line first.
static constexpr const char* K_LINES[] = {"KA1", "KA2", "KB1", "KB2", "KB3"};
static constexpr const char* L_LINES[] = {"LA1", "LA2", "LB1", "LB2", "LG1"};
static constexpr double IMPLAUSIBLE_INTENSITY = 10;

static std::string ElementText(const CDatabase& database, int32_t number, EElementRepresentation representation) {
    const auto element = FindRecord<TChemicalProperties>(database, "AtNumb = ?", {number});
    if (!element)
        return ElementSymbol(number);
    switch (representation) {
    case EElementRepresentation::Symbol:
        return element->Symbol;
    case EElementRepresentation::SymbolAndMass:
        return SafeFormat("%s-%d", element->Symbol, RoundToLong(element->AtWt));
    default:
        return element->Name;
    }
}

std::optional<TIdentifiedElement> IdentifyElementAtCursor(const CDatabase& database, int channel,
                                                          const TSpectrumCalibration& calibration, ESeries series,
                                                          EElementRepresentation representation) {
    const std::span<const char* const> names = series == SERIES_L ? L_LINES : K_LINES;
    const double energy = EnergyFromChannel(channel, calibration.energy);
    const double half = WidthFromEnergy(energy, calibration.width) / 2;
    const auto main = FindRecord<TXrayRecord>(database, "Energy >= ? AND Energy <= ? AND Line = ? AND Use",
                                              {energy - half, energy + half, std::string_view(names[0])});
    if (!main)
        return std::nullopt;

    TIdentifiedElement element{main->ANumb, ElementText(database, main->ANumb, representation)};
    element.lines.push_back({names[0], ChannelFromEnergy(main->Energy, calibration.energy)});
    const auto lines = SelectRecords<TXrayRecord>(database, "ANumb = ? AND Use", {main->ANumb});
    if (!lines)
        return element;
    for (const char* name : names.subspan(1)) {
        const auto line = std::ranges::find_if(*lines, [name](const auto& row) { return EqualNoCase(row.Line, name); });
        if (line == lines->end())
            continue;
        if (const double intensity = line->Effect * line->NewProbability; intensity < IMPLAUSIBLE_INTENSITY)
            element.lines.push_back({name, ChannelFromEnergy(line->Energy, calibration.energy), intensity});
    }
    return element;
}
