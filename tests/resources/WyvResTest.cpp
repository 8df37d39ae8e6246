#include "resources/WyvRes.h"

#include "support/DialogChecks.h"

TEST(WyvRes, NoNumberStandsInTwoTables) {
    EXPECT_FALSE(WyvRes().HasDuplicates());
}

TEST(WyvRes, DialogsAreSound) {
    ExpectSoundDialogs(WyvRes());
}

TEST(WyvRes, HelpHasItsPages) {
    ExpectSoundHelp(WyvRes(), WYV_SOURCE_DIR "/src/resources/help");
}
