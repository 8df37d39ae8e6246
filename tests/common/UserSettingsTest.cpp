#include "common/UserSettings.h"

#include "support/Fixture.h"

#include <gtest/gtest.h>

class UserSettingsTest : public testing::Test {
  protected:
    // What the store holds: an integer is written as it is, a text in quotes.
    template<class T>
    std::string Stored(const TUserSetting<T>& row, const std::type_identity_t<T>& value) {
        EXPECT_TRUE(Set(settings, row, value));
        EXPECT_EQ(Get(settings, row), value);
        const std::optional<std::string> text = settings.FindText(row.section, row.name);
        return text ? "'" + *text + "'" : std::to_string(settings.GetInt(row.section, row.name, -99));
    }

    CTemporaryFolder folder;
    CSettings settings{folder / "settings", CSettings::MAIN_ROOT};
};

TEST_F(UserSettingsTest, EachKindKeepsItsStoredForm) {
    EXPECT_EQ(Stored(SHOW_GRID, false), "0");
    EXPECT_EQ(Stored(LOCATE_CORNERS, false), "'false'");
    EXPECT_EQ(Stored(LOW_CUT_CHANNEL, 12), "12");
    EXPECT_EQ(Stored(DRIVE_START_STEP, -7), "'-7'");
    EXPECT_EQ(Stored(DRAW_MODE, EDrawMode{2}), "2");
    EXPECT_EQ(Stored(SQUARE_ZOOM, 1.25), "'1.25'");
    EXPECT_EQ(Stored(COPIES_FOLDER, "/data/copies"), "'/data/copies'");
    EXPECT_EQ(Stored(LAST_SAVE_FOLDER, "/data/a\\b/"), "'/data/a\\b/'");
}

TEST_F(UserSettingsTest, MissingAndUnusableValuesTakeTheirDefault) {
    EXPECT_TRUE(Get(settings, SHOW_GRID) && Get(settings, LOCATE_CORNERS));
    EXPECT_EQ(Get(settings, COPIES_NAME), "temp");
    for (const char* stored : {"0", "-1", "wide"}) {
        ASSERT_TRUE(settings.SetText(SQUARE_SIDE.section, SQUARE_SIDE.name, stored));
        EXPECT_EQ(Get(settings, SQUARE_SIDE), 5) << stored;
    }
    for (const int stored : {-1, 3}) {
        ASSERT_TRUE(settings.SetInt(DRAW_MODE.section, DRAW_MODE.name, stored));
        EXPECT_EQ(Get(settings, DRAW_MODE), EDrawMode{1}) << stored;
    }
    ASSERT_TRUE(settings.SetText(LOCATE_CORNERS.section, LOCATE_CORNERS.name, "perhaps"));
    EXPECT_TRUE(Get(settings, LOCATE_CORNERS));
}
