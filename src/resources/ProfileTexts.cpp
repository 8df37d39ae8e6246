#include "resources/WyvRes.h"

// The instrument's description.
static constexpr TTextResource Texts[] = {
    {51531, "%s mm spot"},
};

const std::span<const TTextResource> ProfileTexts = Texts;
