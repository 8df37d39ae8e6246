#include "handheld/ModeSettings.h"

#include "common/TextSearch.h"
#include "handheld/DataSet.h"
#include "platform/Text.h"
#include "profile/ProfileAccess.h"
#include "profile/ProfileTexts.h"
#include "xraydata/Symbols.h"

std::optional<int> ResolveFilterText(const THardwareProfile& profile, std::string_view text, std::string_view regime) {
    if (const std::optional<int32_t> position = ParseInt(text))
        return position;
    for (int position = 1; position <= PROFILE_SLOTS; position++) {
        const TProfileFilter* filter = GetProfileFilter(profile, position);
        if (!filter)
            continue;
        const std::string description =
            IsProfileFilterEmpty(*filter) ? "no_filter" : FormatFilterDescription(*filter, false);
        if (EqualNoCase(text, "auto") ? FindNoCase(regime, description) != std::string::npos
                                      : EqualNoCase(text, description))
            return position;
    }
    return std::nullopt;
}

TLowCountRates ReadLowCountRates(const THandheldKey& regime, const THardwareProfile& profile,
                                 const std::function<double(const std::string& name)>& required) {
    TLowCountRates rates{.collimatorSpecific = regime.Flag("Work.LowCR.CollimatorSpecific")};
    for (int position = 1; rates.collimatorSpecific && position <= PROFILE_SLOTS; position++)
        if (GetProfileCollimator(profile, position))
            rates.byCollimator[position - 1] = required(SafeFormat("Work.LowCR.C%d", position));
    rates.rate = required("Work.LowCR");
    return rates;
}

std::optional<double> GetMainLineEnergy(const TXRayDataSet& dataSet, int32_t element) {
    const int32_t series = dataSet.GetAnalyticalSeries(element);
    const TCharacterLine* line = series == SERIES_NONE ? nullptr : dataSet.FindLine(element, MainLineOfSeries(series));
    return line ? std::optional(line->Energy) : std::nullopt;
}
