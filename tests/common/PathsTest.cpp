#include "common/Paths.h"
#include "platform/Text.h"
#include "support/CodePage.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include <sys/stat.h>

namespace fs = std::filesystem;

static std::vector<std::string> Names(const std::vector<fs::path>& paths) {
    std::vector<std::string> names;
    for (const fs::path& path : paths)
        names.push_back(path.filename());
    return names;
}

static void MakeFile(const fs::path& path) {
    std::ofstream(path) << "content";
}

TEST(Folders, ListWhatMatches) {
    const CTemporaryFolder folder;
    for (const char* name : {"b.PRD", "a.prd", "C.prd", "a.mdb"})
        MakeFile(folder / name);
    ASSERT_TRUE(CreateDirectoryPath(folder / "Sub.prd/deeper/"));
    EXPECT_TRUE(CreateDirectoryPath(folder / "Sub.prd/deeper/"));
    EXPECT_EQ(Names(ListFiles(folder.Path(), "*.prd")), (std::vector<std::string>{"a.prd", "b.PRD", "C.prd"}));
    EXPECT_EQ(Names(ListFolders(folder.Path())), (std::vector<std::string>{"Sub.prd"}));
    EXPECT_TRUE(ListFiles(folder / "missing").empty());
    EXPECT_EQ(CreateDirectoryPath(folder / "a.prd/below").Error().code, SystemError(ENOTDIR).code);
}

TEST(Folders, AreRemovedWithoutFollowingLinks) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(CreateDirectoryPath(folder / "tree/sub"));
    ASSERT_TRUE(CreateDirectoryPath(folder / "other"));
    MakeFile(folder / "other/kept");
    MakeFile(folder / "tree/sub/read-only");
    fs::permissions(folder / "tree/sub/read-only", fs::perms::owner_read);
    fs::create_directory_symlink(folder / "other", folder / "tree/sub/link");
    EXPECT_TRUE(RemoveTree(folder / "tree"));
    EXPECT_FALSE(fs::exists(folder / "tree"));
    EXPECT_TRUE(FileExists(folder / "other/kept"));
    EXPECT_FALSE(FileExists(folder / "other"));
    EXPECT_FALSE(RemoveTree(folder / "tree"));
}

TEST(Folders, ComeWithANewDataRootOnce) {
    const CTemporaryFolder root;
    const std::string before = std::getenv("WYV_DATA_ROOT");
    setenv("WYV_DATA_ROOT", (root / "new").c_str(), 1);
    const fs::path installed = InstalledData() / "CommonTest";
    fs::create_directories(installed / "inner");
    std::ofstream(installed / "inner/file.txt") << "installed";

    EXPECT_TRUE(ProvideInstalledFolder("CommonTest"));
    EXPECT_TRUE(fs::remove(DataRoot() / "CommonTest/inner/file.txt"));
    EXPECT_TRUE(ProvideInstalledFolder("CommonTest"));
    EXPECT_FALSE(fs::exists(DataRoot() / "CommonTest/inner/file.txt"));
    EXPECT_FALSE(ProvideInstalledFolder("CommonTestNone"));
    EXPECT_EQ(ListFolders(DataRoot()), std::vector<fs::path>{DataRoot() / "CommonTest"});

    fs::remove_all(installed);
    setenv("WYV_DATA_ROOT", before.c_str(), 1);
}

TEST(Paths, AreSeenFromABaseFolder) {
    struct TCase {
        const char *path, *base, *absolute;
    };
    for (const auto& [path, base, absolute] : {TCase{"../x", "/data/sub", "/data/x"},
                                               {"x/./y/", "/data", "/data/x/y"},
                                               {"/data/", "/other", "/data"},
                                               {"/", "/other", "/"},
                                               {"", "/data", ""}})
        EXPECT_EQ(MakeAbsolutePath(path, base), absolute) << path;
    EXPECT_EQ(MakeAbsolutePath("x", "sub"), fs::current_path() / "sub/x");

    for (const auto& [relative, base, path] : {TCase{"x.mdb", "/data/DB", "/data/DB/x.mdb"},
                                               {"../Other/x.mdb", "/data/DB/", "/data/Other/x.mdb"},
                                               {"/media/x.mdb", "/data/DB", "/media/x.mdb"}}) {
        EXPECT_EQ(MakeRelativePath(path, base), relative);
        EXPECT_EQ(MakeAbsolutePath(relative, base), path);
    }
}

TEST(Paths, StoredOnesLeadToTheirFileAlsoWhereOtherLettersAreUsual) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(CreateDirectoryPath(folder / "DB"));
    for (const char* name : {"Олово.mdb", "Étain.mdb", "Свинец.mdb", "Ñâèíåö.mdb", "Tin.mdb"})
        MakeFile(folder / "DB" / name);
    const struct {
        int writtenIn;
        int readIn;
        const char* stored;
        const char* found;
    } cases[] = {
        {1251, 1252, "..\\DB\\Олово.mdb", "Олово.mdb"},
        {1251, 1250, "..\\db\\олово.MDB", "Олово.mdb"},
        {1252, 1251, "..\\DB\\Étain.mdb", "Étain.mdb"},
        {1251, 1252, "..\\DB\\Свинец.mdb", "Ñâèíåö.mdb"}, // as it reads here
        {1251, 1252, "..\\DB\\Медь.mdb", "Ìåäü.mdb"},     // is missing
        {1252, 1251, "..\\DB\\TIN.mdb", "Tin.mdb"},
    };
    for (const auto& [writtenIn, readIn, stored, found] : cases) {
        const CCodePage page(readIn);
        EXPECT_EQ(FindStoredPath(Utf8FromAnsi(AnsiFromUtf8(stored, writtenIn)), folder / "Products"),
                  folder / "DB" / found)
            << stored;
    }
}

TEST(Paths, AnyTextBecomesTheNameOfAFileInItsFolder) {
    const auto letters = [](int count) {
        std::string text;
        while (count-- > 0)
            text += "ж"; // two bytes
        return text;
    };
    const std::pair<std::string, std::string> cases[] = {
        {"Проба 1/2: \"a\"?", "Проба 1_2_ _a__"},
        {".", "_"},
        {"..", "__"},
        {"../x", ".._x"},
        {std::string("a\tb\n\0\x7F", 6), "a_b___"},
        {letters(115), letters(115)},
        {"x" + letters(200), "x" + letters(114)},
        {letters(200) + ".wyv", letters(113) + ".wyv"},
    };
    const CTemporaryFolder folder;
    for (const auto& [text, name] : cases) {
        EXPECT_EQ(ReplaceInvalidFileNameChars(text), name);
        const fs::path file = folder / (name + " (99).wyv");
        EXPECT_TRUE(ReplaceWholeFile(file, "content")) << name;
        EXPECT_TRUE(CFileLock::Take(file)) << name;
    }
    EXPECT_EQ(FileNameOfSample(".925 ring/1"), "_925 ring_1") << "else it is hidden";
}

TEST(Paths, TellWhyAFileCannotBeOpened) {
    const CTemporaryFolder folder;
    const fs::path file = folder / "alloys.db";
    EXPECT_EQ(FileCanBeOpened(file).Error().code, ERROR_FILE_MISSING);
    EXPECT_FALSE(FileCanBeOpened(folder.Path()));
    MakeFile(file);
    EXPECT_TRUE(FileCanBeOpened(file));

    TResult<CFileLock> lock = CFileLock::Take(file);
    ASSERT_TRUE(lock);
    EXPECT_EQ(FileCanBeOpened(file).Error().code, ERROR_IN_USE);
    EXPECT_EQ(WaitForFileLock(file, std::chrono::milliseconds(0)).Error().code, ERROR_IN_USE);
    std::jthread other([&] { lock->Release(); });
    EXPECT_TRUE(WaitForFileLock(file, std::chrono::minutes(1)));
}

TEST(Programs, GetTheirArgumentsAsTheyAre) {
    const CTemporaryFolder folder;
    const fs::path script = folder / "program";
    const fs::path pipe = folder / "pipe";
    std::ofstream(script) << "#!/bin/sh\nout=$1; shift\nprintf '%s\\n' \"$@\" >\"$out\"\n";
    fs::permissions(script, fs::perms::owner_all);
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);

    ASSERT_TRUE(StartProgram(script, {pipe, "a b.db", "$(id); \"x\"", ""}));
    std::ifstream answer(pipe); // waits for the program
    const std::string text((std::istreambuf_iterator<char>(answer)), {});
    EXPECT_EQ(text, "a b.db\n$(id); \"x\"\n\n");

    EXPECT_FALSE(StartProgram(folder / "missing", {}));
}

TEST(CompactPath, KeepsAsManyOfTheLastFoldersAsFit) {
    const std::string path = "/samples/Calib/2024/db.mdb";
    const struct {
        std::string path;
        size_t room;
        std::string shown;
    } cases[] = {
        {path, 26, path},         {path, 25, "/.../Calib/2024/db.mdb"}, {path, 16, "/.../2024/db.mdb"},
        {path, 1, "/.../db.mdb"}, {"DB/db.mdb", 1, "DB/db.mdb"},        {"Combination", 1, "Combination"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(CompactPath(c.path, [&](const std::string& text) { return text.size() <= c.room; }), c.shown);
}
