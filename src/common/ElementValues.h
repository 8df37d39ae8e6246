#pragma once

#include "common/ByteStream.h"
#include "common/ElementIndex.h"

#include <string>

// One value for each element under two names: in products the intensities of a standard sample for a method.
struct TElementValuesRecord {
    std::string firstName;  // the standard sample's
    std::string secondName; // the method's
    TElementValues values{};
    bool isSet = false; // whether the values were computed

    bool HasNamesOf(const TElementValuesRecord& other) const {
        return firstName == other.firstName && secondName == other.secondName;
    }
};

// The record as it stands in product files.
template<class TStream, class TRecord>
void ExchangeElementValues(TStream& stream, TRecord& record) {
    stream.Values(record.values);
    stream.Value(record.isSet);
    stream.Text(record.firstName);
    stream.Text(record.secondName);
}
