#include "resources/WyvRes.h"

#include "app/Ids.h"
#include "platform/DialogParts.h"

using namespace DialogParts;

static const TDialogResource DIALOGS[] = {
    {IDD_ABOUT, "About Wyv", Column{Place{IDC_ABOUT_PICTURE}}, {.help = "main-window"}},
};

const std::span<const TDialogResource> AppDialogs = DIALOGS;

static constexpr THelpTopicResource TOPICS[] = {
    {IDH_FIRST_STEPS, "first-steps"},
    {IDH_MAIN_WINDOW, "main-window"},
    {IDH_KEYS, "keys"},
};

const std::span<const THelpTopicResource> AppHelpTopics = TOPICS;
