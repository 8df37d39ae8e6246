#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// The chemical elements. Symbols run to 109, arrays with one place for each element to ELEMENT_COUNT: a symbol typed by
// a user needs a range check before it becomes an index.
constexpr int ELEMENT_COUNT = 104;
constexpr int LAST_ELEMENT = 109;

struct TElementInfo {
    int number;
    const char* symbol;
    const char* latinName;
};

// None outside 1 to LAST_ELEMENT.
const TElementInfo* GetElementInfo(int number);
// By symbol, without regard to case.
const TElementInfo* FindElementInfo(std::string_view symbol);

// One element and what belongs to it: a mass fraction, an intensity, a deduction.
struct TElementValue {
    int32_t number = 0;
    double value = 0;
    bool operator==(const TElementValue&) const = default;
};

// One element with two numbers: a mass fraction and its uncertainty, an intensity and its factor.
struct TElementValuePair {
    int32_t number = 0;
    double value = 0;
    double secondValue = 0;
    bool operator==(const TElementValuePair&) const = default;
};
