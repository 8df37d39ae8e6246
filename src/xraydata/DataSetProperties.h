#pragma once

#include "xraydata/XRayDataSet.h"

#include <string>
#include <string_view>
#include <vector>

// What a data set holds beside its tables, as rows of names and values in a file of its own or in the reference
// database. Numbers keep one decimal.
struct TDataSetProperty {
    std::string Name;
    std::string Value;
};

std::vector<TDataSetProperty> PropertiesOf(const TXRayDataSet& dataSet, std::string_view signature);

// Names are compared without regard to case, and unknown ones passed over. Of a number its beginning counts, "40 kV" is
// 40.
void ApplyProperty(TXRayDataSet& dataSet, std::string_view name, const std::string& value);
