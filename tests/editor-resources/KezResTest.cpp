#include "editor-resources/KezRes.h"

#include "support/DialogChecks.h"

TEST(KezRes, DialogsAreSound) {
    ExpectSoundDialogs(KezGetResourceInstance());
}

TEST(KezRes, HasTheTextsThatWindowsAskFor) {
    EXPECT_FALSE(KezGetResourceInstance().HasDuplicates());
    for (const TTextResource& text : PlatformTexts)
        EXPECT_TRUE(KezGetResourceInstance().HasText(text.id)) << text.id;
}

TEST(KezRes, HelpHasItsPages) {
    ExpectSoundHelp(KezGetResourceInstance(), WYV_SOURCE_DIR "/src/editor-resources/help");
}
