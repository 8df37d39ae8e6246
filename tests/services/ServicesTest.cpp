#include "support/TestServices.h"

#include "common/Paths.h"
#include "services/DisplayColors.h"
#include "services/StoredSelection.h"
#include "services/TemporaryFiles.h"

namespace fs = std::filesystem;

TEST(Services, AnEmptyDataRootGetsAllThatTheProgramNeedsWithoutAMessage) {
    CTestServices test;
    EXPECT_TRUE(test.Services().products.Database().GetXrayData());
    EXPECT_FALSE(ListFiles(StandardsFolder()).empty());
    EXPECT_FALSE(ListFiles(DataRoot() / "Alloys").empty());
    EXPECT_TRUE(test.Questions().told.empty());
}

TEST(Services, TheSpectrumColourIsStoredUnderItsNameWithACyrillicLetter) {
    CTestApplication test(WyvRes());
    ASSERT_TRUE(test.Settings().SetInt("Colors", "Spectrum", 0x0000FF));
    TDisplayColors colors = ReadDisplayColors(test.Settings());
    EXPECT_EQ(colors[EDisplayColor::Spectrum], QColor(255, 255, 0));
    EXPECT_EQ(colors[EDisplayColor::SelectedElement], QColor(255, 173, 91));

    colors[EDisplayColor::Spectrum] = QColor(1, 2, 3);
    ASSERT_TRUE(WriteDisplayColors(test.Settings(), colors));
    EXPECT_EQ(test.Settings().GetInt("Colors", Utf8FromAnsi("Spe\xF1trum", 1251)), 0x030201);
    EXPECT_EQ(ReadDisplayColors(test.Settings()), colors);
}

TEST(Services, MarksAreStoredAsOneCharacterForEachElement) {
    CTestApplication test(WyvRes());
    const std::pair<std::string, TElementList> cases[] = {
        {"", {}}, {"10x1", {1, 4}}, {std::string(103, '0') + "111", {104}}};
    for (const auto& [stored, elements] : cases) {
        ASSERT_TRUE(test.Settings().SetText("Properties", "Selection", stored));
        EXPECT_EQ(LoadUserMarks(test.Settings()), elements);
    }
    ASSERT_TRUE(SaveUserMarks(test.Settings(), {2, 104}));
    EXPECT_EQ(test.Settings().GetText("Properties", "Selection"), "01" + std::string(101, '0') + "1");
}

TEST(Services, AScheduledFileThatIsInUseStaysScheduled) {
    CTestApplication test(WyvRes());
    const fs::path done = test.Folder() / "done", used = test.Folder() / "used";
    ASSERT_TRUE(ReplaceWholeFile(done, "") && ReplaceWholeFile(used, ""));
    for (const fs::path& path : {done, used, test.Folder() / "gone"})
        ScheduleFileDeletion(test.Settings(), path);

    const TResult<CFileLock> lock = CFileLock::Take(used);
    DeleteScheduledFiles(test.Settings());
    EXPECT_FALSE(fs::exists(done));
    EXPECT_TRUE(fs::exists(used));
    EXPECT_EQ(test.Settings().ValueNames("FilesToDelete"), std::vector{used.string()});
}
