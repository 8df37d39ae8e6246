#include "resources/WyvRes.h"

// The X-ray reference database.
static constexpr TTextResource Texts[] = {
    {51233, "The X-ray data of \"%s\" cannot be loaded.\n%s"},
    {51234, "The table \"%s\" is missing or damaged."},
    {51235, "The file was made by a former version of the program, whose databases can no longer be read."},
    {51238, "The X-ray reference database \"%s\" cannot be opened.\n%s"},
    {51239, "The formula of the compound of %s is not valid. Every element needs a symbol and a number, like Al2O3 or "
            "Si1O2."},
    {51240, "X-ray data contain no element %s, which stands in the formula of the compound of %s."},
    {51241, "The formula of the compound of %s does not contain %s itself."},
    {51618, "The X-ray reference database could not be changed."},
};

const std::span<const TTextResource> XrayDataTexts = Texts;
