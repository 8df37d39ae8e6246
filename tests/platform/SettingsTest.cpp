#include "platform/Settings.h"

#include "platform/Database.h"
#include "platform/Files.h"
#include "support/Fixture.h"
#include "support/Process.h"

#include <gtest/gtest.h>

#include <csignal>

using TNames = std::vector<std::string>;

TEST(Settings, KeepValuesByNameWithoutRegardToCase) {
    const CTemporaryFolder folder;
    {
        CSettings settings(folder / "new/Settings.db", CSettings::MAIN_ROOT);
        ASSERT_FALSE(settings.OpenError());
        ASSERT_TRUE(settings.SetText("Проба", "C:\\Data\\Золото", "Au ‰"));
        ASSERT_TRUE(settings.SetInt("Window", "Width", -5));
        ASSERT_TRUE(settings.SetBinary("Window", "Place", std::string_view("\0\1", 2)));
        ASSERT_TRUE(settings.SetText("Window", "Number", " 42"));
        ASSERT_TRUE(settings.SetText("Window", "Empty", ""));
    }
    const CSettings settings(folder / "new/Settings.db", "software\\TORNHALE\\Sprax4");
    EXPECT_EQ(settings.GetText("проба", "c:\\data\\ЗОЛОТО"), "Au ‰");
    EXPECT_EQ(settings.GetInt("WINDOW", "width"), -5);
    EXPECT_EQ(settings.GetInt("Window", "Number"), 42);
    EXPECT_EQ(settings.GetBinary("Window", "Place"), std::string("\0\1", 2));
    EXPECT_EQ(settings.FindText("Window", "Empty"), "");
    EXPECT_TRUE(settings.HasValue("Window", "Empty"));

    // Missing, or of another kind.
    EXPECT_EQ(settings.FindText("Window", "Width"), std::nullopt);
    EXPECT_EQ(settings.GetInt("Window", "Place", 7), 7);
    EXPECT_EQ(settings.GetInt("Проба", "C:\\Data\\Золото", 7), 7);
    EXPECT_EQ(settings.GetBinary("Window", "Number"), std::nullopt);
    EXPECT_EQ(settings.GetText("Window", "None", "otherwise"), "otherwise");
    EXPECT_FALSE(settings.HasValue("None", "None"));
}

TEST(Settings, SectionsHoldSectionsInOrder) {
    const CTemporaryFolder folder;
    CSettings settings(folder / "Settings.db", "Root");
    for (const char* section : {"Modes\\Gold", "Modes", "Modes\\alloys\\Deep", "Modes\\Alloys", "Modes2", "modes]x"})
        for (const char* name : {"b", "A"})
            ASSERT_TRUE(settings.SetInt(section, name, 1));
    ASSERT_TRUE(settings.SetInt("MODES\\gold", "B", 2));
    ASSERT_TRUE(settings.SetInt("MODES\\gold", "c", 3));

    EXPECT_EQ(settings.ValueNames("modes\\GOLD"), (TNames{"b", "A", "c"}));
    EXPECT_EQ(settings.Section("Modes\\").GetInt("Gold", "b"), 2);
    EXPECT_EQ(settings.Root("Other").ValueNames("Modes"), TNames());

    ASSERT_TRUE(settings.DeleteValue("Modes\\Gold", "B"));
    EXPECT_EQ(settings.ValueNames("Modes\\Gold"), (TNames{"A", "c"}));
    ASSERT_TRUE(settings.DeleteSection("modes"));
    for (const char* section : {"Modes", "Modes\\Gold", "Modes\\Alloys\\Deep"})
        EXPECT_EQ(settings.ValueNames(section), TNames()) << section;
    for (const char* section : {"Modes2", "modes]x"})
        EXPECT_EQ(settings.ValueNames(section), (TNames{"b", "A"})) << section;
}

TEST(Settings, GroupsAreStoredTogether) {
    const CTemporaryFolder folder;
    CSettings settings(folder / "Settings.db", "Root");
    const CSettings elsewhere(folder / "./Settings.db", "Root"); // a connection of its own
    {
        const CSettings::CGroup outer(settings);
        {
            const CSettings::CGroup inner(settings);
            ASSERT_TRUE(settings.SetInt("s", "a", 1));
        }
        EXPECT_EQ(settings.GetInt("s", "a"), 1);
        EXPECT_EQ(elsewhere.GetInt("s", "a"), 0);
    }
    EXPECT_EQ(elsewhere.GetInt("s", "a"), 1);
}

// The callers of single values inside a group leave it to its end to tell of a failure.
TEST(Settings, AGroupIsStoredWholeOrTellsWhyNot) {
    const CTemporaryFolder folder;
    CSettings settings(folder / "Settings.db", "Root");
    ASSERT_TRUE(settings.SetInt("s", "a", 1));
    TResult<CDatabase> other = CDatabase::Open(folder / "Settings.db", EOpenDatabase::ReadWrite);
    ASSERT_TRUE(other);
    ASSERT_TRUE(other->Execute("CREATE TRIGGER Refusal BEFORE INSERT ON Entries WHEN NEW.Name = 'refused'"
                               " BEGIN SELECT RAISE(ABORT, 'no room'); END"));

    CSettings::CGroup group(settings);
    for (const char* name : {"a", "refused", "b"})
        (void)settings.SetInt("s", name, 2);
    EXPECT_FALSE(group.End());
    EXPECT_EQ(settings.GetInt("s", "a"), 1);
    EXPECT_FALSE(settings.HasValue("s", "b"));

    CSettings::CGroup next(settings);
    (void)settings.SetInt("s", "a", 3);
    EXPECT_TRUE(next.End());
    EXPECT_EQ(settings.GetInt("s", "a"), 3);
}

TEST(Settings, TwoProgramsLoseNothing) {
    const CTemporaryFolder folder;
    static constexpr int COUNT = 1000;
    const auto write = [&](const char* section) {
        CSettings settings(folder / "Settings.db", "Root");
        bool good = !settings.OpenError();
        for (int i = 0; i < COUNT; i++)
            good &= settings.SetInt(section, std::to_string(i), i).IsOk();
        return good;
    };
    const pid_t other = fork();
    if (other == 0)
        _exit(write("first") ? 0 : 1);
    EXPECT_EQ(RunInProcess([&] { return write("second"); }), 0);
    int status = -1;
    waitpid(other, &status, 0);
    EXPECT_EQ(status, 0);

    const CSettings settings(folder / "Settings.db", "Root");
    for (const char* section : {"first", "second"}) {
        EXPECT_EQ(settings.ValueNames(section).size(), size_t(COUNT));
        for (int i = 0; i < COUNT; i++)
            ASSERT_EQ(settings.GetInt(section, std::to_string(i), -1), i);
    }
}

TEST(Settings, AreReadableAfterAKillInTheMiddle) {
    const CTemporaryFolder folder;
    const int status = RunInProcess([&] {
        CSettings settings(folder / "Settings.db", "Root");
        for (int i = 0; i < 100; i++)
            (void)settings.SetInt("kept", std::to_string(i), i);
        const CSettings::CGroup group(settings);
        for (int i = 0; i < 5000; i++)
            (void)settings.SetText("lost", std::to_string(i), std::string(100, 'x'));
        raise(SIGKILL);
        return true;
    });
    EXPECT_TRUE(WIFSIGNALED(status));
    CSettings settings(folder / "Settings.db", "Root");
    ASSERT_FALSE(settings.OpenError());
    EXPECT_EQ(settings.ValueNames("kept").size(), 100u);
    EXPECT_EQ(settings.ValueNames("lost").size(), 0u);
    EXPECT_TRUE(settings.SetInt("kept", "more", 1));
}

TEST(Settings, LiveInMemoryWhenTheFileCannotBeOpened) {
    const CTemporaryFolder folder;
    const auto file = folder / "Settings.db";
    std::filesystem::create_directory(file);
    ASSERT_TRUE(CSettings(file, "Root").SetInt("s", "a", 5));
    const CSettings settings(file, "Root");
    ASSERT_TRUE(settings.OpenError());
    EXPECT_NE(settings.OpenError()->text.find(file), std::string::npos);
    EXPECT_EQ(settings.GetInt("s", "a"), 5);
}

// In both cases a part of the file is lost: its beginning, or a page that only some values need.
TEST(Settings, BeginAnewBesideADamagedFile) {
    for (const size_t damagedAt : {0, 4096}) {
        const CTemporaryFolder folder;
        const auto file = folder / "Settings.db";
        {
            CSettings settings(file, "Root");
            for (int i = 0; i < 1000; i++)
                ASSERT_TRUE(settings.SetInt("s", std::to_string(i), i));
        }
        std::string damaged = *ReadWholeFile(file);
        damaged.replace(damagedAt, 4096, 4096, '\0');
        ASSERT_TRUE(ReplaceWholeFile(file, damaged));
        ASSERT_TRUE(ReplaceWholeFile(folder / "Settings.db.damaged", "an earlier one"));

        // Whichever of two programs comes second finds the first one's file.
        const pid_t other = fork();
        if (other == 0)
            _exit(CSettings(file, "Root").SetInt("s", "a", 1) ? 0 : 1);
        EXPECT_EQ(RunInProcess([&] { return CSettings(file, "Root").SetInt("s", "b", 2).IsOk(); }), 0);
        int status = -1;
        waitpid(other, &status, 0);
        EXPECT_EQ(status, 0);

        const CSettings settings(file, "Root");
        EXPECT_FALSE(settings.OpenError());
        EXPECT_EQ(settings.DamagedFile(), "");
        EXPECT_EQ(settings.GetInt("s", "a"), 1);
        EXPECT_EQ(settings.GetInt("s", "b"), 2);
        EXPECT_EQ(settings.ValueNames("s").size(), 2u);
        EXPECT_EQ(*ReadWholeFile(folder / "Settings.db.damaged2"), damaged);
        EXPECT_FALSE(std::filesystem::exists(folder / "Settings.db.damaged3"));
    }
}
