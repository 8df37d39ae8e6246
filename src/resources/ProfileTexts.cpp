#include "resources/WyvRes.h"

#include "profile/Ids.h"

// The instrument's description.
static constexpr TTextResource TEXTS[] = {
    {IDS_COLLIMATOR_SPOT, "%s mm spot"},
};

const std::span<const TTextResource> ProfileTexts = TEXTS;
