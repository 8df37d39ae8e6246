#include "platform/Text.h"
#include "support/CodePage.h"
#include "support/Fixture.h"

#include "platform/ui/Application.h"

#include <gtest/gtest.h>

TEST(Application, TakesTheCodePageFromTheSettings) {
    const CCodePage before(1252);
    const CTemporaryFolder folder;
    CSettings settings(folder / "settings", "Root");
    ASSERT_TRUE(settings.SetInt("Properties", "CodePage", 1251));
    const CResourceLibrary resources;
    const CApplication application(resources, settings);
    EXPECT_EQ(AnsiFromUtf8("Ж"), "\xC6");
}
