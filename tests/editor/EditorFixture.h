#pragma once

#include "alloys/AlloysFixture.h"
#include "support/Questions.h"

#include "editor-resources/KezRes.h"
#include "editor/OpenAlloysDb.h"

namespace Kez {

// An alloy with its limits as texts, and the standard that lists it.
struct TSample {
    std::string name;
    std::vector<TLimits> limits;
    std::string standard = {};
    std::string country = {};
};

inline const std::vector<TSample> STEELS = {
    {"304", {{24, 0.18, 0.2}, {26, 0.65, 0.75}, {28, 0.08, 0.105}}, "A240", "USA"},
    {"316", {{24, 0.16, 0.18}, {26, 0.6, 0.6}, {42, 0.02, 0.03}}, "A240", "USA"},
    {"1.4301", {{24, 0.175, 0.195}, {26, 0.7, 0.8}}, "EN 10088", "EU"},
    {"Spring", {{6, 0, 0.006}, {26, 0.9, 1}}},
};

// Databases in a folder of their own.
class CDatabasesTest : public testing::Test {
  protected:
    std::filesystem::path MakeFile(const char* name, EDbType type = EDbType::Custom,
                                   const std::vector<TSample>& samples = STEELS) {
        AlloysDB db;
        EXPECT_TRUE(db.Recreate(m_folder / name));
        EXPECT_TRUE(InitNewDatabase(db, type));
        for (const TSample& sample : samples) {
            Alloy& alloy = AddAlloy(db, sample.name, sample.limits);
            if (sample.standard.empty())
                continue;
            Standard* standard = db.standards.FindByName(sample.standard);
            if (!standard) {
                standard = db.standards.AddNew();
                standard->name = sample.standard;
                standard->country = db.countries.AddNew();
                standard->country->name = sample.country;
            }
            standard->alloys.Add(alloy);
        }
        EXPECT_TRUE(db.StoreAll());
        return m_folder / name;
    }

    CTemporaryFolder m_folder;
};

// An editor without windows.
class CEditorTest : public CDatabasesTest {
  protected:
    CEditorTest() { SetCurrentResources(KezGetResourceInstance()); }

    // The numbers of the messages since the last call.
    using Texts = std::vector<int>;
    Texts Told() {
        Texts numbers;
        for (const auto& message : std::exchange(m_questions.told, {}))
            numbers.push_back(message.text);
        return numbers;
    }

    static std::vector<std::string> FilesIn(const CTemporaryFolder& folder) {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.Path()))
            names.push_back(entry.path().filename());
        std::ranges::sort(names);
        return names;
    }

    CTemporaryFolder m_workFolder;
    CScriptedQuestions m_questions;
    CWorkFolder m_work{m_workFolder.Path()};
    TEditorServices m_services{m_questions, m_work, false};
};

// Makes every write to a table fail until it is told otherwise.
class CBrokenTable {
  public:
    CBrokenTable(const std::filesystem::path& file, const std::string& change)
        : m_db(*CDatabase::Open(file, EOpenDatabase::ReadWrite)) {
        EXPECT_TRUE(m_db.Execute("CREATE TRIGGER Broken BEFORE " + change +
                                 " BEGIN SELECT RAISE(ABORT, 'the disk is full'); END;"));
    }
    ~CBrokenTable() { EXPECT_TRUE(m_db.Execute("DROP TRIGGER Broken;")); }

  private:
    CDatabase m_db;
};

} // namespace Kez
