#include "platform/Resources.h"

static constexpr TTextResource Texts[] = {
    {61184, "en"}, // the language of the texts: buttons and dialogs of Qt follow it
    {61699, "Save changes to %s?"},
    {61712, "Please enter a whole number."},
    {61713, "Please enter a number."},
    {61714, "Please enter a whole number from %d to %d."},
    {61715, "Please enter a number from %s to %s."},
    {61716, "Please enter no more than %d characters."},
};

const std::span<const TTextResource> PlatformTexts = Texts;
