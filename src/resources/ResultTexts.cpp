#include "resources/WyvRes.h"

// Units, fineness and the fields of a sample.
static constexpr TTextResource Texts[] = {
    // Captions of values, of the limits that let a sample pass and of those that let it fail.
    {50785, "Concentration"},
    {50960, "Thickness"},
    {50962, "Fraction"},
    {50963, "Mass per area"},
    {51131, "Accepted concentration"},
    {51132, "Accepted thickness"},
    {51133, "Accepted fraction"},
    {51134, "Accepted mass per area"},
    {51135, "Rejected concentration"},
    {51136, "Rejected thickness"},
    {51137, "Rejected fraction"},
    {51138, "Rejected mass per area"},

    {51680, "fraction of 1"},
    {51681, "%"},
    {51682, "‰"}, // "?" where the language cannot show it; the next text then stands for it
    {51683, "per mille"},
    {51684, "ppm"},
    {51685, "g/t"},
    {51686, "µg/g"},
    {51687, "karat"},
    {51690, "kg/m2"},
    {51691, "g/m2"},
    {51692, "g/cm2"},
    {51693, "mg/cm2"},
    {51700, "kg/m3"},
    {51701, "mg/l"},
    {51702, "µg/m3"},
    {51710, "m"},
    {51711, "cm"},
    {51712, "µm"},
    {51713, "µin"},

    // Behind a number, with the blank between them.
    {51892, " karat"},
    {51893, " ‰"},

    {51463, "The file \"%s\" could not be read.\n%s"},
    {51464, "The file \"%s\" could not be written.\n%s"},
    {51852, "Please enter a value."},
    {51859, "Please enter a whole number."},
    {51864, "Please enter a number."},
};

const std::span<const TTextResource> ResultTexts = Texts;
