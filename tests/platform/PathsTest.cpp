#include "platform/Files.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace fs = std::filesystem;

TEST(Paths, StoredFormHasBackslashes) {
    EXPECT_EQ(PathFromStored("Зразки\\a/b.prd"), fs::path("Зразки/a/b.prd"));
    EXPECT_EQ(StoredPath("Зразки/b.prd"), "Зразки\\b.prd");
}

TEST(Paths, SamePathIgnoresCaseAndSeparators) {
    EXPECT_TRUE(SamePath("/Data/Проба/x.wyv", "/data\\проба\\.\\sub\\..\\X.WYV"));
    EXPECT_TRUE(SamePath("/Data/", "/data"));
    EXPECT_TRUE(SamePath("a.wyv", fs::current_path() / "A.wyv"));
    EXPECT_FALSE(SamePath("/data/a.wyv", "/data/b.wyv"));

    const CTemporaryFolder folder;
    ASSERT_TRUE(ReplaceWholeFile(folder / "a.wyv", ""));
    EXPECT_TRUE(SamePath(folder / "a.wyv", folder / "A.wyv"));
    ASSERT_TRUE(ReplaceWholeFile(folder / "A.wyv", ""));
    EXPECT_FALSE(SamePath(folder / "a.wyv", folder / "A.wyv")) << "two files by now";
}

TEST(Paths, FindsFilesWithoutRegardToCase) {
    const CTemporaryFolder folder;
    fs::create_directories(folder / "Products/Золото");
    ASSERT_TRUE(ReplaceWholeFile(folder / "Products/Золото/Ring.prd", ""));
    EXPECT_EQ(FindPathNoCase(folder / "products/ЗОЛОТО/RING.PRD"), folder / "Products/Золото/Ring.prd");
    EXPECT_EQ(FindPathNoCase(folder / "products/other/ring.prd"), folder / "products/other/ring.prd");
}

TEST(Paths, Masks) {
    struct TCase {
        const char* name;
        const char* mask;
        bool matches;
    };
    const TCase cases[] = {
        {"X.DB", "*.db", true},
        {"x.dbx", "*.db", false},
        {"Makefile", "*.*", true},
        {"", "*", true},
        {"Проба1.wyv", "проба?.*", true},
        {"Проба.wyv", "проба?.*", false},
        {"a.tar.tar", "*.tar", true},
        {"abcbd", "a*b?", true},
        {"abc", "ab", false},
        {"ab", "abc", false},
    };
    for (const TCase& test : cases)
        EXPECT_EQ(MatchesMask(test.name, test.mask), test.matches) << test.name << " " << test.mask;
}

TEST(DataRoot, GetsWhatTheProgramNeedsAndKeepsWhatIsThere) {
    const CTemporaryFolder root;
    const std::string before = std::getenv("WYV_DATA_ROOT");
    setenv("WYV_DATA_ROOT", root.Path().c_str(), 1);
    EXPECT_EQ(DataRoot(), root.Path());

    const fs::path relative = "PlatformTest/Default.txt";
    const fs::path installed = InstalledData() / relative;
    fs::create_directories(installed.parent_path());
    ASSERT_TRUE(ReplaceWholeFile(installed, "installed"));
    EXPECT_TRUE(ProvideInstalledFile(relative));
    EXPECT_EQ(*ReadWholeFile(root.Path() / relative), "installed");
    ASSERT_TRUE(ReplaceWholeFile(root.Path() / relative, "changed"));
    EXPECT_TRUE(ProvideInstalledFile(relative));
    EXPECT_EQ(*ReadWholeFile(root.Path() / relative), "changed");
    EXPECT_EQ(ProvideInstalledFile("PlatformTest/None.txt").Error().code, ERROR_FILE_MISSING);

    fs::remove_all(installed.parent_path());
    setenv("WYV_DATA_ROOT", before.c_str(), 1);
}
