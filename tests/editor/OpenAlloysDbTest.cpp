#include "EditorFixture.h"

#include "support/FullDisk.h"
#include "support/Process.h"

#include "editor/AlloyEdit.h"

using namespace Kez;

namespace fs = std::filesystem;

class OpenAlloysDb : public CEditorTest {};

TEST_F(OpenAlloysDb, TheUsersFileChangesWhenItIsSaved) {
    const fs::path file = MakeFile("a.db");
    const std::string before = *ReadWholeFile(file);
    {
        COpenAlloysDb db(m_services);
        ASSERT_TRUE(db.Open(file));
        ASSERT_TRUE(db.DeleteAlloys({db.Model().alloys.FindByName("304"), db.Model().alloys.FindByName("316")}));
        ASSERT_TRUE(db.NewAlloy());
        ASSERT_TRUE(db.SetDbType(EDbType::System));
        EXPECT_EQ(*ReadWholeFile(file), before);

        ASSERT_TRUE(db.Optimize());
        EXPECT_FALSE(db.Model().standards.FindByName("A240")) << "nobody needs it any more";
        ASSERT_TRUE(db.Save());
        EXPECT_EQ(DescribeFile(file), Describe(db.Model()));
        EXPECT_EQ(db.GetDbType(), EDbType::System);
    }
    EXPECT_EQ(FilesIn(m_folder), (std::vector<std::string>{"a.db"})) << "copies and locks are gone";
    EXPECT_EQ(Told(), Texts());
}

TEST_F(OpenAlloysDb, OneEditorAtATime) {
    const fs::path file = MakeFile("a.db");
    COpenAlloysDb second(m_services);
    {
        COpenAlloysDb first(m_services);
        ASSERT_TRUE(first.Open(file));
        EXPECT_FALSE(COpenAlloysDb(m_services).Open(file));
        EXPECT_TRUE(m_questions.told.at(0).shown.ends_with(FormatSystemError(ERROR_IN_USE)));
        ASSERT_TRUE(first.Save());
        EXPECT_FALSE(COpenAlloysDb(m_services).Open(file)) << "saving keeps the lock";
        EXPECT_FALSE(COpenAlloysDb(m_services).Create(file));
        EXPECT_EQ(Told(), (Texts{IDS_FILE_NOT_OPENED, IDS_FILE_NOT_OPENED, IDS_FILE_NOT_CREATED}));
    }
    EXPECT_TRUE(second.Open(file));
}

TEST_F(OpenAlloysDb, WhatMayNotBeChangedIsReadWhereItLies) {
    const fs::path system = MakeFile("system.db", EDbType::System);
    const fs::path readOnly = MakeFile("read-only.db");
    fs::permissions(readOnly, fs::perms::owner_write, fs::perm_options::remove);
    for (const bool extendedMode : {false, true}) {
        m_services.extendedMode = extendedMode;
        for (const fs::path& file : {system, readOnly}) {
            COpenAlloysDb db(m_services);
            ASSERT_TRUE(db.Open(file));
            EXPECT_EQ(db.IsWritable(), extendedMode && file == system);
            EXPECT_EQ(db.Model().alloys.Count(), STEELS.size());
            if (!db.IsWritable()) {
                EXPECT_FALSE(db.NewAlloy() || db.Optimize() || db.SetDbType(EDbType::Custom) || db.DeleteAlloys({}));
                EXPECT_TRUE(db.Save()) << "there is nothing to save";
            }
        }
    }
    EXPECT_EQ(Told(), Texts());
}

TEST_F(OpenAlloysDb, RefusesWhatIsNoDatabase) {
    ASSERT_TRUE(ReplaceWholeFile(m_folder / "text.db", "text"));
    ASSERT_TRUE(ReplaceWholeFile(m_folder / "empty.db", ""));
    ASSERT_TRUE(CDatabase::Open(m_folder / "header.db", EOpenDatabase::Create)
                    ->Execute("CREATE TABLE DBProperties (Name, Value); CREATE TABLE Alloys (AlloyID);"));
    const std::string cut = ReadWholeFile(MakeFile("cut.db"))->substr(0, 20000);
    ASSERT_TRUE(ReplaceWholeFile(m_folder / "cut.db", cut));
    static constexpr std::pair<const char*, int> CASES[] = {
        {"missing.db", IDS_FILE_NOT_OPENED}, {".", IDS_FILE_NOT_OPENED},       {"text.db", IDS_FILE_IS_NO_DB},
        {"empty.db", IDS_FILE_IS_NO_DB},     {"header.db", IDS_DB_NOT_LOADED}, {"cut.db", IDS_FILE_IS_NO_DB}};
    for (const auto& [name, message] : CASES) {
        EXPECT_FALSE(COpenAlloysDb(m_services).Open(m_folder / name)) << name;
        EXPECT_EQ(Told(), Texts{message}) << name;
    }
    EXPECT_EQ(*ReadWholeFile(m_folder / "cut.db"), cut);
}

TEST_F(OpenAlloysDb, ANewDatabaseHasAFileOnceItIsSaved) {
    const fs::path old = MakeFile("old.db");
    const std::string before = *ReadWholeFile(old);
    for (const fs::path& file : {old, m_folder / "new.db"}) {
        COpenAlloysDb db(m_services);
        ASSERT_TRUE(db.Create(file));
        EXPECT_EQ(db.GetDbType(), EDbType::Custom);
        EXPECT_EQ(db.Model().elements.Count(), 109u);
        EXPECT_EQ(fs::exists(file), file == old);
    }
    EXPECT_EQ(*ReadWholeFile(old), before);
    EXPECT_EQ(FilesIn(m_folder), (std::vector<std::string>{"old.db"}));

    EXPECT_FALSE(COpenAlloysDb(m_services).Create(m_folder / "no folder/a.db"));
    EXPECT_EQ(Told(), Texts{IDS_FILE_NOT_CREATED});

    COpenAlloysDb db(m_services);
    ASSERT_TRUE(db.Create(old));
    ASSERT_TRUE(db.Save()) << "the user has agreed to lose the old one when it was chosen";
    EXPECT_EQ(DescribeFile(old), Describe(db.Model()));
}

TEST_F(OpenAlloysDb, AFailedWriteLeavesMemoryAsTheFile) {
    COpenAlloysDb db(m_services);
    ASSERT_TRUE(db.Open(MakeFile("a.db")));
    const std::string before = Describe(db.Model());
    Alloy* alloy = db.Model().alloys.FindByName("304");
    Standard* standard = db.Model().standards.FindByName("A240");
    const std::pair<const char*, std::function<bool()>> cases[] = {
        {"DELETE ON Alloys", [&] { return db.DeleteAlloys({alloy}); }},
        {"INSERT ON Alloys", [&] { return db.NewAlloy() != nullptr; }},
        {"DELETE ON Standards", [&] { return db.DeleteStandards({standard}); }},
        {"DELETE ON DBProperties", [&] { return db.SetDbType(EDbType::System); }},
    };
    for (const auto& [change, write] : cases) {
        {
            const CBrokenTable broken(db.ModelPath(), change);
            EXPECT_FALSE(write()) << change;
        }
        EXPECT_EQ(Told(), Texts{IDS_DB_NOT_CHANGED});
        EXPECT_EQ(Describe(db.Model()), before) << change;
        EXPECT_EQ(db.GetDbType(), EDbType::Custom);
        EXPECT_EQ(db.Model().alloys.FindByName("304"), alloy) << "rows that show it stay good";
    }
    EXPECT_TRUE(db.DeleteAlloys({alloy})) << "the next write does what it should";
    EXPECT_EQ(db.Model().alloys.Count(), STEELS.size() - 1);
}

TEST_F(OpenAlloysDb, AFullDiskKeepsTheOldFileAndTheChanges) {
    const fs::path file = MakeFile("a.db");
    const std::string before = *ReadWholeFile(file);
    COpenAlloysDb db(m_services);
    ASSERT_TRUE(db.Open(file));
    ASSERT_TRUE(db.NewAlloy());
    {
        const CFullDisk disk(before.size() / 2);
        EXPECT_FALSE(db.Save());
    }
    EXPECT_EQ(Told(), Texts{IDS_DB_NOT_SAVED});
    EXPECT_EQ(*ReadWholeFile(file), before);
    ASSERT_TRUE(db.Save());
    EXPECT_EQ(DescribeFile(file), Describe(db.Model()));
}

TEST_F(OpenAlloysDb, WithoutRoomForACopyItCanBeRead) {
    const fs::path file = MakeFile("a.db");
    const CFullDisk disk(1000);
    m_questions.answers = {{IDS_NO_WORKING_COPY, {EAnswer::Cancel, EAnswer::Ok}}};
    EXPECT_FALSE(COpenAlloysDb(m_services).Open(file));
    COpenAlloysDb db(m_services);
    ASSERT_TRUE(db.Open(file));
    EXPECT_FALSE(db.IsWritable());
    EXPECT_EQ(db.Model().alloys.Count(), STEELS.size());
    EXPECT_EQ(m_questions.asked.size(), 2u);
}

// By a program that knows nothing of locks.
TEST_F(OpenAlloysDb, AForeignChangeIsNotLost) {
    const fs::path file = MakeFile("a.db");
    COpenAlloysDb db(m_services);
    ASSERT_TRUE(db.Open(file));
    const std::string foreign = *ReadWholeFile(MakeFile("b.db", EDbType::Other, {}));
    ASSERT_TRUE(ReplaceWholeFile(file, foreign));

    m_questions.answers = {{IDS_DB_CHANGED_ELSEWHERE, {EAnswer::No, EAnswer::Yes}}};
    EXPECT_FALSE(db.Save());
    EXPECT_EQ(*ReadWholeFile(file), foreign);
    ASSERT_TRUE(db.Save());
    EXPECT_EQ(DescribeFile(file), Describe(db.Model()));
    EXPECT_EQ(*ReadWholeFile(m_folder / "a.db.bak1"), foreign);
    EXPECT_TRUE(db.Save()) << "asked once";

    fs::remove(file);
    ASSERT_TRUE(db.Save());
    EXPECT_EQ(DescribeFile(file), Describe(db.Model()));
}

TEST_F(OpenAlloysDb, AnUnsavedCopyFindsItsDatabaseWhateverBytesTheDigestHas) {
    const TCopyOwner owner{MakeFile("a.db"), "digest\nwith a line end"};
    {
        CWorkFolder work(m_workFolder.Path());
        const fs::path copy = work.MakeTempDbName();
        fs::copy_file(owner.path, copy);
        ASSERT_TRUE(CWorkFolder::SetOwner(copy, owner));
    }
    const CWorkFolder next(m_workFolder.Path());
    ASSERT_EQ(next.UnsavedCopies().size(), 1u);
    EXPECT_EQ(next.UnsavedCopies()[0].owner.path, owner.path);
    EXPECT_EQ(next.UnsavedCopies()[0].owner.digest, owner.digest);
}

TEST_F(OpenAlloysDb, AnUnsavedCopyThatCannotBeReadNowIsKept) {
    fs::path copy;
    {
        CWorkFolder work(m_workFolder.Path());
        copy = work.MakeTempDbName();
        fs::copy_file(MakeFile("a.db"), copy);
        ASSERT_TRUE(CWorkFolder::SetOwner(copy, {m_folder / "a.db", "digest before the changes"}));
    }
    fs::rename(copy, m_folder / "away");
    fs::create_directory(copy); // which no program can open as a file
    EXPECT_EQ(CWorkFolder(m_workFolder.Path()).UnsavedCopies().size(), 1u);
    fs::remove(copy);
    fs::rename(m_folder / "away", copy);
    EXPECT_EQ(CWorkFolder(m_workFolder.Path()).UnsavedCopies().size(), 1u);
}

TEST_F(OpenAlloysDb, TheNextRunHasWhatADeadOneDidNotSave) {
    const fs::path file = MakeFile("a.db");
    const fs::path unchanged = MakeFile("b.db");
    const std::string before = *ReadWholeFile(file);
    RunInProcess([&] {
        CWorkFolder work(m_workFolder.Path());
        COpenAlloysDb db({m_questions, work, false});
        COpenAlloysDb other({m_questions, work, false});
        if (Alloy* entered = db.Open(file) && db.Save() ? db.NewAlloy() : nullptr)
            (void)ApplyAlloyEdit(db, *entered, {"new", "", "Fe: > 99", ""}, {});
        (void)(db.NewAlloy() && other.Open(unchanged));
        _exit(0);
        return true;
    });
    EXPECT_EQ(*ReadWholeFile(file), before);

    {
        const CWorkFolder next(m_workFolder.Path());
        TUnsavedCopy homeless = next.UnsavedCopies().at(0);
        homeless.owner.path = m_workFolder / "no such folder" / "a.db";
        COpenAlloysDb db(m_services);
        ASSERT_TRUE(db.OpenUnsaved(homeless)) << "to be copied into another database";
        EXPECT_FALSE(db.Save());
        db.LeaveUnsaved();
    }
    for (const bool isSaved : {false, true}) {
        const CWorkFolder next(m_workFolder.Path());
        EXPECT_TRUE(CWorkFolder(m_workFolder.Path()).UnsavedCopies().empty()) << "a living run has them";
        ASSERT_EQ(next.UnsavedCopies().size(), 1u);
        const TUnsavedCopy& unsaved = next.UnsavedCopies()[0];
        EXPECT_EQ(unsaved.owner.path, file);
        COpenAlloysDb db(m_services);
        ASSERT_TRUE(db.OpenUnsaved(unsaved));
        EXPECT_EQ(db.Model().alloys.Count(), STEELS.size() + 1) << "without the grade that had no name yet";
        if (isSaved)
            ASSERT_TRUE(db.Save());
        else
            db.LeaveUnsaved();
    }
    EXPECT_NE(*ReadWholeFile(file), before);
    EXPECT_TRUE(CWorkFolder(m_workFolder.Path()).UnsavedCopies().empty());
    EXPECT_EQ(FilesIn(m_workFolder).size(), 2u) << "the lock and the folder of this run";
}
