#include "resources/WyvRes.h"

static constexpr TTextResource Texts[] = {
    {50812, "Warning"},
};

const std::span<const TTextResource> CommonTexts = Texts;
