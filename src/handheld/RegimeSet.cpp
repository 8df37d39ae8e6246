#include "handheld/RegimeSet.h"

#include "platform/Text.h"
#include "profile/ProfileAccess.h"

#include <cmath>

using TXRayRegime = THandheldRegimeSet::TXRayRegime;

TResult<THandheldRegimeSet> ReadHandheldRegimeSet(const CRapiConnection& device, const THandheldDataSet& dataSet) {
    const TResult<THardwareProfile> profile = CFetchedFiles(device).FetchProfile(dataSet);
    if (!profile)
        return profile.Error();
    const TResult<THandheldKey> xrayKeys = ReadHandheldKey(device, HANDHELD_XRAY_REGIMES, 1);
    if (!xrayKeys)
        return xrayKeys.Error();
    const TResult<THandheldKey> calibrKeys = ReadHandheldKey(device, HANDHELD_CALIBR_REGIMES, 1);
    if (!calibrKeys)
        return calibrKeys.Error();

    THandheldRegimeSet regimes{*profile};
    for (const THandheldKey& key : xrayKeys->keys) {
        const auto number = [&](const std::string& name) { return key.Number(name).value_or(0); };
        regimes.xrayRegimes.push_back({key.name, ResolveFilterText(*profile, key.Text("Filter"), key.name).value_or(-1),
                                       number("Voltage"), ReadLowCountRates(key, *profile, number)});
    }
    for (const THandheldKey& key : calibrKeys->keys)
        regimes.calibrRegimes.push_back({key.name, key.Text("XRayRegime")});
    return regimes;
}

// In kV: another filter counts as much as 10 kV, and a filter against none outweighs every voltage.
static double RegimeDistance(const THardwareProfile& profile, const TXRayRegime& known, const TModePassRegime& wanted) {
    static constexpr double OTHER_FILTER = 10, FILTER_AGAINST_NONE = 100;
    const TProfileFilter* a = GetProfileFilter(profile, known.filter);
    const TProfileFilter* b = GetProfileFilter(profile, wanted.filter);
    const bool onlyOneFilters = a && b && IsProfileFilterEmpty(*a) != IsProfileFilterEmpty(*b);
    return std::abs(known.voltage - wanted.voltage) + (onlyOneFilters ? FILTER_AGAINST_NONE : 0) +
           (known.filter != wanted.filter ? OTHER_FILTER : 0);
}

void FindClosestRegimes(const THandheldRegimeSet& handheld, TModePassRegime& regime) {
    const std::vector<TXRayRegime>& known = handheld.xrayRegimes;
    const auto distance = [&](const TXRayRegime& xray) { return RegimeDistance(handheld.profile, xray, regime); };

    double least = std::numeric_limits<double>::infinity();
    for (const THandheldRegimeSet::TCalibrRegime& calibration : handheld.calibrRegimes) {
        const auto xray = std::ranges::find_if(
            known, [&](const TXRayRegime& candidate) { return EqualNoCase(candidate.name, calibration.xrayRegime); });
        if (xray != known.end() && distance(*xray) < least) {
            least = distance(*xray);
            regime.calibrRegime = calibration.name;
        }
    }
    const auto closest = std::ranges::min_element(known, {}, distance);
    if (closest != known.end() && closest->lowCountRates.rate != 0)
        regime.lowCountRates = closest->lowCountRates;
}
