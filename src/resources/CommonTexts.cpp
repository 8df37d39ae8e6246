#include "resources/WyvRes.h"

static constexpr TTextResource Texts[] = {
    {50812, "The new product has its own copy of the reference database. Changes to its data do not affect other "
            "products."},
    {50992, "English"}, // the language of these texts
    {51184, "Error"},
    {51185, "Please note"},
    {51186, "Information"},
    {51189, "The acid-etch correction will be applied to the result.\n\nContinue?"},
    {57344, "Wyv"},
    {57345, "Ready"},
};

const std::span<const TTextResource> CommonTexts = Texts;
