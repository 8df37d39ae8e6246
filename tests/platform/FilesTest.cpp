#include "platform/Files.h"
#include "support/Fixture.h"
#include "support/Process.h"

#include <gtest/gtest.h>

#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>
#include <fstream>

namespace fs = std::filesystem;

static size_t CountEntries(const fs::path& folder) {
    return std::distance(fs::directory_iterator(folder), {});
}

TEST(Files, ReplacementKeepsTheOldFileUntilCommit) {
    const CTemporaryFolder folder;
    const fs::path target = folder / "List.xraysorg";
    ASSERT_TRUE(ReplaceWholeFile(target, "old"));
    chmod(target.c_str(), 0640);
    {
        CReplacementFile file;
        ASSERT_TRUE(file.Create(target));
        ASSERT_TRUE(file.Write("new"));
        EXPECT_EQ(*ReadWholeFile(target), "old");
    }
    EXPECT_EQ(*ReadWholeFile(target), "old");
    EXPECT_EQ(CountEntries(folder.Path()), 1u);

    const std::string large(300000, 'x');
    CReplacementFile file;
    ASSERT_TRUE(file.Create(target));
    ASSERT_TRUE(file.Write("new"));
    ASSERT_TRUE(file.Write(large));
    ASSERT_TRUE(file.Write("end"));
    ASSERT_TRUE(file.Commit());
    EXPECT_EQ(*ReadWholeFile(target), "new" + large + "end");
    EXPECT_EQ(fs::status(target).permissions(), fs::perms(0640));
    EXPECT_EQ(CountEntries(folder.Path()), 1u);
}

TEST(Files, ReplacementTouchesNoOtherFile) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(ReplaceWholeFile(folder / "a.tmp", "the user's own"));
    const std::string longName(250, 'x');
    for (const std::string& name : {std::string("a.wyl"), longName}) {
        CReplacementFile waiting; // as a document and its twin, saved together
        ASSERT_TRUE(waiting.Create(folder / "a.wyv"));
        EXPECT_TRUE(ReplaceWholeFile(folder / name, name));
        EXPECT_EQ(*ReadWholeFile(folder / name), name);
    }
    EXPECT_TRUE(CFileLock::Take(folder / longName));
    EXPECT_EQ(*ReadWholeFile(folder / "a.tmp"), "the user's own");
    EXPECT_EQ(CountEntries(folder.Path()), 3u);
}

TEST(Files, OneWriterForATargetButNoneThatIsDead) {
    const CTemporaryFolder folder;
    const fs::path target = folder / "a.txt";
    CReplacementFile first;
    ASSERT_TRUE(first.Create(target));
    CReplacementFile second;
    EXPECT_EQ(second.Create(target).Error().code, ERROR_IN_USE);
    second.Discard();
    ASSERT_TRUE(first.Write("first"));
    ASSERT_TRUE(first.Commit());
    EXPECT_EQ(*ReadWholeFile(target), "first");

    // Killed in the middle of a save.
    const int status = RunInProcess([&] {
        CReplacementFile file;
        (void)file.Create(target);
        (void)file.Write(std::string(200000, 'x'));
        raise(SIGKILL);
        return true;
    });
    EXPECT_TRUE(WIFSIGNALED(status));
    EXPECT_EQ(*ReadWholeFile(target), "first");
    EXPECT_EQ(CountEntries(folder.Path()), 2u);
    EXPECT_TRUE(ReplaceWholeFile(target, "second"));
    EXPECT_EQ(*ReadWholeFile(target), "second");
    EXPECT_EQ(CountEntries(folder.Path()), 1u);
}

TEST(Files, NoSpaceLeavesTheOldFileAndTellsTheReason) {
    const CTemporaryFolder folder;
    const fs::path target = folder / "a.txt";
    ASSERT_TRUE(ReplaceWholeFile(target, "old"));
    const int status = RunInProcess([&] {
        signal(SIGXFSZ, SIG_IGN);
        const rlimit limit = {1000, 1000};
        setrlimit(RLIMIT_FSIZE, &limit);
        const TStatus saved = ReplaceWholeFile(target, std::string(5000, 'x'));
        return !saved && saved.Error().text == FormatSystemError(saved.Error().code) &&
               saved.Error().text.find("limit") != std::string::npos;
    });
    EXPECT_EQ(status, 0);
    EXPECT_EQ(*ReadWholeFile(target), "old");
    EXPECT_EQ(CountEntries(folder.Path()), 1u);
}

// Also for a file whose own name is as long as disks allow.
TEST(Files, AFreeNameBesideAFileCanBeUsed) {
    const CTemporaryFolder folder;
    std::string letters;
    for (int i = 0; i < 125; i++)
        letters += "Ж";
    for (const std::string& name : {std::string("Short.prd"), letters + ".prd"})
        for (int times = 0; times < 3; times++) {
            ASSERT_TRUE(ReplaceWholeFile(folder / name, name));
            const fs::path free = FreePathBeside(folder / name, ".refused");
            EXPECT_FALSE(fs::exists(free));
            std::error_code error;
            fs::rename(folder / name, free, error);
            EXPECT_FALSE(error) << free;
        }
    EXPECT_EQ(CountEntries(folder.Path()), 6u);
}

TEST(Files, RefuseWhatCannotBeReplaced) {
    const CTemporaryFolder folder;
    EXPECT_EQ(ReplaceWholeFile(folder / "missing/a.txt", "").Error().code, ERROR_FOLDER_MISSING);
    fs::create_directory(folder / "sub");
    EXPECT_EQ(ReplaceWholeFile(folder / "sub", "").Error().code, ERROR_ACCESS_REFUSED);
    EXPECT_EQ(ReadWholeFile(folder / "none").Error().code, ERROR_FILE_MISSING);
    EXPECT_FALSE(ReadWholeFile(folder / "sub"));
    EXPECT_EQ(CountEntries(folder.Path()), 1u);

    ASSERT_TRUE(ReplaceWholeFile(folder / "huge", ""));
    fs::resize_file(folder / "huge", uintmax_t{1} << 40);
    EXPECT_FALSE(ReadWholeFile(folder / "huge"));
}

TEST(Files, ReplaceTheTargetOfALink) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(ReplaceWholeFile(folder / "real.txt", "old"));
    fs::create_symlink("real.txt", folder / "link.txt");
    ASSERT_TRUE(ReplaceWholeFile(folder / "link.txt", "new"));
    EXPECT_TRUE(fs::is_symlink(folder / "link.txt"));
    EXPECT_EQ(*ReadWholeFile(folder / "real.txt"), "new");
}

TEST(FileLock, IsHeldByOneAndEndsWithItsProcess) {
    const CTemporaryFolder folder;
    const fs::path document = folder / "Alloys.db";
    EXPECT_FALSE(IsInUse(document));
    {
        TResult<CFileLock> lock = CFileLock::Take(document);
        ASSERT_TRUE(lock);
        EXPECT_TRUE(IsInUse(document));
        EXPECT_EQ(CFileLock::Take(document).Error().code, ERROR_IN_USE);
        EXPECT_EQ(RunInProcess([&] { return IsInUse(document) && !CFileLock::Take(document); }), 0);
        const CFileLock moved = std::move(*lock);
        EXPECT_TRUE(IsInUse(document));
    }
    EXPECT_FALSE(IsInUse(document));
    EXPECT_EQ(CountEntries(folder.Path()), 0u);

    RunInProcess([&] {
        const TResult<CFileLock> lock = CFileLock::Take(document);
        raise(SIGKILL);
        return true;
    });
    EXPECT_EQ(CountEntries(folder.Path()), 1u);
    EXPECT_FALSE(IsInUse(document));
    EXPECT_TRUE(CFileLock::Take(document));
}

// Several processes take, release and look at the lock; who holds it must be alone.
TEST(FileLock, HasOneHolderAmongMany) {
    const CTemporaryFolder folder;
    const fs::path document = folder / "a.db";
    const fs::path marker = folder / "marker";
    const auto takeOften = [&] {
        int held = 0;
        while (held < 50) {
            (void)IsInUse(document);
            const TResult<CFileLock> lock = CFileLock::Take(document);
            if (!lock && lock.Error().code != ERROR_IN_USE)
                return false;
            if (!lock)
                continue;
            // Fails when somebody else is here.
            if (!fs::create_directory(marker) || !fs::remove(marker))
                return false;
            held++;
        }
        return true;
    };
    std::vector<pid_t> others;
    for (int i = 0; i < 3; i++) {
        others.push_back(fork());
        if (others.back() == 0)
            _exit(takeOften() ? 0 : 1);
    }
    for (const pid_t other : others) {
        int status = -1;
        waitpid(other, &status, 0);
        EXPECT_EQ(status, 0);
    }
    EXPECT_EQ(CountEntries(folder.Path()), 0u);
}

TEST(SystemErrors, HaveATextInOneLine) {
    EXPECT_EQ(FormatSystemError(424242), "System error #424242.");
    EXPECT_EQ(SystemError(ENOSPC).code, ERROR_DISK_FULL);
    EXPECT_NE(SystemError(ENOSPC).text.find("space"), std::string::npos);
    EXPECT_EQ(SystemError(EPERM).text, FormatSystemError(ERROR_ACCESS_REFUSED));
    EXPECT_EQ(SystemError(EXDEV).code, ERROR_OWN_TEXT);
    EXPECT_FALSE(SystemError(EXDEV).text.empty());
}
