#pragma once

#include <cstdint>
#include <string>

// A text with the number that it stands for: a choice in a list, the printed name of an element.
struct TKeyedText {
    int32_t key = 0;
    std::string text;

    bool operator==(const TKeyedText&) const = default;
};
