#include "xraydata/DataSetProperties.h"

#include "common/Numbers.h"
#include "platform/Text.h"

#include <charconv>
#include <cmath>
#include <ctime>

static std::string LocalTimeText() {
    const std::time_t now = std::time(nullptr);
    std::tm local{};
    localtime_r(&now, &local);
    char text[32];
    return {text, std::strftime(text, sizeof text, "%Y-%m-%d %H:%M", &local)};
}

std::vector<TDataSetProperty> PropertiesOf(const TXRayDataSet& dataSet, std::string_view signature) {
    return {{"Signature", std::string(signature)},
            {"Version", "1.6"},
            {"Created", LocalTimeText()},
            {"IncidenceAngle", FormatDoubleFixed(dataSet.IncidenceAngle, 1)},
            {"TakeoffAngle", FormatDoubleFixed(dataSet.TakeoffAngle, 1)},
            {"Anode", dataSet.Anode},
            {"Voltage", FormatDoubleFixed(dataSet.Voltage, 1)},
            {"Filter", dataSet.Filter}};
}

static double LeadingNumber(std::string_view text) {
    text = TrimText(text);
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return std::isfinite(value) ? value : 0;
}

void ApplyProperty(TXRayDataSet& dataSet, std::string_view name, const std::string& value) {
    static constexpr struct {
        const char* name;
        double TXRayDataSet::*value;
    } Numbers[] = {{"IncidenceAngle", &TXRayDataSet::IncidenceAngle},
                   {"TakeoffAngle", &TXRayDataSet::TakeoffAngle},
                   {"Voltage", &TXRayDataSet::Voltage}};
    for (const auto& number : Numbers)
        if (EqualNoCase(name, number.name))
            dataSet.*number.value = LeadingNumber(value);
    if (EqualNoCase(name, "Anode"))
        dataSet.Anode = value;
    if (EqualNoCase(name, "Filter"))
        dataSet.Filter = value;
}
