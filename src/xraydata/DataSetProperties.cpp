#include "xraydata/DataSetProperties.h"

#include "common/LocalTime.h"
#include "common/Numbers.h"
#include "platform/Text.h"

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
