#include "resources/WyvRes.h"

#include "support/DialogChecks.h"
#include "support/HelpChecks.h"

#include "acquisition/Ids.h"
#include "app/Ids.h"
#include "platform/Commands.h"
#include "services/CommandIds.h"

static constexpr const char* HELP = WYV_SOURCE_DIR "/src/resources/help";

TEST(WyvRes, DialogsAreSound) {
    ExpectSoundDialogs(WyvRes());
}

TEST(WyvRes, NoFloatingWindowTakesAnAccessKeyOfTheMenuBar) {
    ExpectOwnAccessKeys(WyvRes(), {IDR_MAIN_FRAME, IDR_OPERATOR_FRAME}, {IDD_ACQUISITION_BAR});
}

TEST(WyvRes, HelpHasItsPages) {
    ExpectSoundHelp(WyvRes(), HELP);
}

TEST(WyvRes, HelpKnowsTheMenus) {
    ExpectHelpKnowsMenus(WyvRes(), HELP, {IDR_MAIN_FRAME},
                         {ID_FILE_RECENT_FIRST, ID_ALLOY_DATABASE_FIRST, ID_WINDOW_FIRST});
}
