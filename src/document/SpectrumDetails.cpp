#include "document/SpectrumDetails.h"

#include "document/WyvDoc.h"
#include "platform/Resources.h"
#include "services/Ids.h"

std::string FormatDeviceText(const CWyvDoc& document) {
    const TDocumentProperties& properties = document.GetProperties();
    if (properties.deviceDescription.empty())
        return properties.deviceSerial;
    return SafeFormat("%s (%s)", properties.deviceSerial, properties.deviceDescription);
}

TUserFieldValues CollectFurtherProperties(const CWyvDoc& document) {
    static constexpr double ZERO_CELSIUS = 273.15; // K
    const auto degrees = [](double celsius) { return SafeFormat("%.1f %s", celsius, LoadText(IDS_UNIT_CELSIUS)); };
    TUserFieldValues lines;

    const CPropertyStore& store = document.GetPropertyStore();
    for (const auto& [name, key] : {std::pair("dppSlot", "DppSlot"), std::pair("task", "Task")})
        if (store.HasValue("Properties", key))
            lines.push_back({name, std::to_string(int64_t{store.GetInt("Properties", key, 0)} + 1)});

    const TSpectrum& spectrum = document.GetSpectrum();
    const TAtmosphere& air = spectrum.atmosphere;
    if (air.flags & ATMOSPHERE_PRESSURE)
        lines.push_back({"airPressure", SafeFormat("%.3f kPa", air.pressure / 1000)});
    if (air.flags & ATMOSPHERE_HUMIDITY)
        lines.push_back({"airHumidity", SafeFormat("%.1f%%", air.humidity * 100)});
    if (air.flags & ATMOSPHERE_TEMPERATURE)
        lines.push_back({"airTemp", degrees(air.temperature)});
    if (spectrum.dppTemperature != 0)
        lines.push_back({"dppBoardTemp", degrees(spectrum.dppTemperature - ZERO_CELSIUS)});
    if (spectrum.detectorTemperature != 0)
        lines.push_back({"detCrystalTemp", degrees(spectrum.detectorTemperature - ZERO_CELSIUS)});
    return lines;
}
