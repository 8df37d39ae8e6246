#include "resources/WyvRes.h"

// Specification standards.
static constexpr TTextResource Texts[] = {
    // The usual markings of elements and samples, and what they are called where they are edited.
    {51078, "passed"},
    {51079, "failed"},
    {51120, "inconclusive"},
    {51081, "The sample meets the standard."},
    {51082, "The sample does not meet the standard."},
    {51121, "It cannot be decided whether the sample meets the standard."},
    {51092, "Element passed"},
    {51093, "Element failed"},
    {51122, "Element inconclusive"},
    {51095, "Sample passed"},
    {51096, "Sample failed"},
    {51123, "Sample inconclusive"},

    {51083, "The change of the standard \"%s\" could not be stored.\n%s"},
    {51084, "The standard in the file \"%s\" could not be read.\n%s"},
    {51085, "The file is damaged or holds no specification standard."},
    {51086, "The folder of the specification standards \"%s\" could not be created.\n%s"},
    {51097, "Standard %d"},
    {51098, "The title needs a letter or a digit."},
    {51099, "Another standard has this title already."},
    {51117, "This standard is read-only and cannot be changed."},
    {51118, "This standard is read-only and cannot be deleted."},

    {51890, " ± "}, // between a value and its uncertainty
};

const std::span<const TTextResource> ProductTexts = Texts;
