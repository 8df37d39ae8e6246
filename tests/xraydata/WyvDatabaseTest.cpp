#include "xraydata/WyvDatabase.h"
#include "ReferenceDatabaseTest.h"
#include "common/Paths.h"
#include "platform/Files.h"
#include "resources/WyvRes.h"
#include "support/FullDisk.h"
#include "xraydata/FormerDatabase.h"

#include <gtest/gtest.h>

#include <random>

static const std::filesystem::path FORMER_DATABASE =
    std::filesystem::path(WYV_SOURCE_DIR) / "tests/xraydata/data/Former.mdb";

static TError OpenError(const std::filesystem::path& path) {
    const TResult<CWyvDatabase> opened = CWyvDatabase::Open(path);
    return opened ? TError{} : opened.Error();
}

TEST(WyvDatabase, IsOpenOnce) {
    const CTemporaryFolder folder;
    MakeReferenceFile(folder / "a.mdb");
    {
        const TResult<CWyvDatabase> database = CWyvDatabase::Open(folder / "a.mdb");
        ASSERT_TRUE(database) << database.Error().text;
        EXPECT_EQ(OpenError(folder / "a.mdb").code, ERROR_IN_USE);
        EXPECT_TRUE(IsInUse(folder / "a.mdb"));
    }
    EXPECT_TRUE(CWyvDatabase::Open(folder / "a.mdb"));
}

TEST(WyvDatabase, RefusesOtherFilesAndLeavesThemAlone) {
    SetCurrentResources(WyvRes());
    const CTemporaryFolder folder;
    MakeReferenceFile(folder / "good.mdb");
    const std::string good = *ReadWholeFile(folder / "good.mdb");
    MakeReferenceFile(folder / "lines.mdb");
    ASSERT_TRUE(CDatabase::Open(folder / "lines.mdb", EOpenDatabase::ReadWrite)->Execute("DROP TABLE XRays"));

    const struct {
        std::string content;
        const char* reason;
    } cases[] = {{std::string("\0\1\0\0Standard Jet DB\0", 20) + std::string(4000, 'x'), "former version"},
                 {std::string(5000, 'x'), "damaged"},
                 {"", "Chemical Properties"},
                 {good.substr(0, good.size() / 2), "damaged"},
                 {std::string(good).replace(good.size() / 2, 8192, 8192, 'x'), "damaged"},
                 {*ReadWholeFile(folder / "lines.mdb"), "XRays"}};
    for (const auto& [content, reason] : cases) {
        ASSERT_TRUE(ReplaceWholeFile(folder / "bad.mdb", content));
        const TError error = OpenError(folder / "bad.mdb");
        EXPECT_NE(error.text.find(reason), std::string::npos) << error.text;
        EXPECT_EQ(*ReadWholeFile(folder / "bad.mdb"), content) << reason;
    }
    EXPECT_EQ(OpenError(folder / "missing.mdb").code, ERROR_FILE_MISSING);
    EXPECT_FALSE(std::filesystem::exists(folder / "missing.mdb"));
}

// A database that counts as damaged may be replaced by another one.
TEST(WyvDatabase, AFullDiskIsNoDamageOfAFormerDatabase) {
    SetCurrentResources(WyvRes());
    const CTemporaryFolder folder;
    const std::string former = *ReadWholeFile(FORMER_DATABASE);
    ASSERT_TRUE(ReplaceWholeFile(folder / "a.mdb", former));
    {
        const CFullDisk disk(former.size() / 4);
        const TError error = OpenError(folder / "a.mdb");
        EXPECT_TRUE(error.code != ERROR_NONE && error.code != ERROR_DAMAGED) << error.text;
    }
    EXPECT_TRUE(*ReadWholeFile(folder / "a.mdb") == former);
    EXPECT_EQ(OpenError(folder / "a.mdb").code, ERROR_NONE);
}

// Bytes, pages and the end of the file, by chance. Whatever is refused stays as it is.
TEST(WyvDatabase, DamagedOnesOfFormerVersionsAreRefusedOrWhole) {
    SetCurrentResources(WyvRes());
    constexpr size_t PAGE = 4096;
    const std::string former = *ReadWholeFile(FORMER_DATABASE);
    std::mt19937 random(1);
    const auto below = [&](size_t end) { return random() % end; };
    int refused = 0;
    for (int i = 0; i < 24; i++) {
        const CTemporaryFolder folder;
        std::string damaged = former;
        if (i % 4 == 0)
            damaged.resize(below(former.size()));
        else if (i % 4 == 1)
            damaged.replace(below(former.size() / PAGE) * PAGE, PAGE, former, below(former.size() / PAGE) * PAGE, PAGE);
        else
            for (int count = i % 4 == 2 ? 3 : 1000; count > 0; count--)
                damaged[below(former.size())] = static_cast<char>(random());
        ASSERT_TRUE(ReplaceWholeFile(folder / "a.mdb", damaged));
        const bool isRefused = !CWyvDatabase::Open(folder / "a.mdb");
        EXPECT_EQ(*ReadWholeFile(folder / (isRefused ? "a.mdb" : "a.mdb.former")), damaged) << i;
        EXPECT_EQ(ListFiles(folder.Path(), "*").size(), isRefused ? 1u : 2u) << i;
        EXPECT_TRUE(isRefused || LoadXRayDataSets(*CWyvDatabase::Open(folder / "a.mdb"))) << i;
        refused += isRefused;
    }
    EXPECT_GT(refused, 6);
}

TEST(WyvDatabase, AFormerTableWithMoreRowsThanItCountsIsDamaged) {
    SetCurrentResources(WyvRes());
    constexpr size_t ROWS_OF_XRAYS = 28 * 4096 + 16;
    std::string former = *ReadWholeFile(FORMER_DATABASE);
    ASSERT_EQ(former[ROWS_OF_XRAYS], 121);
    for (const char count : {0, 1, 120}) {
        const CTemporaryFolder folder;
        former[ROWS_OF_XRAYS] = count;
        ASSERT_TRUE(ReplaceWholeFile(folder / "a.mdb", former));
        EXPECT_EQ(OpenError(folder / "a.mdb").code, ERROR_DAMAGED) << int{count};
    }
}

TEST(WyvDatabase, ConvertsThoseOfFormerVersions) {
    SetCurrentResources(WyvRes());
    const CTemporaryFolder folder;
    const std::string former = *ReadWholeFile(FORMER_DATABASE);
    const std::filesystem::path path = folder / "Gold ринг.mdb";
    ASSERT_TRUE(ReplaceWholeFile(path, former));
    {
        TResult<CWyvDatabase> database = CWyvDatabase::Open(path);
        ASSERT_TRUE(database) << database.Error().text;
        const auto iron = FindRecord<TChemicalProperties>(*database, "[AtNumb] = ?", {26});
        ASSERT_TRUE(iron);
        EXPECT_EQ(iron->Name, "Iron");
        EXPECT_EQ(iron->AtWt, 55.845F);
        EXPECT_EQ(iron->I_from_P, "P/PL"); // by the upgrade
        for (const auto& [table, rows] : {std::pair("Chemical Properties", 8),
                                          {"XRays", 121},
                                          {"Edges", 32},
                                          {"PrimaryBeam", 97},
                                          {"PrimaryBeamLight", 97},
                                          {"PrimaryBeamSeries", 1},
                                          {"DetectorEffects", 300},
                                          {"NonEscapeEffects", 300},
                                          {"CosterKronigTotalProbabs", 19}}) {
            TResult<CStatement> count = database->Prepare(SafeFormat("SELECT count(*) FROM [%s]", table));
            EXPECT_TRUE(count && *count->Step() && count->GetInt(0) == rows) << table;
        }
        const TResult<TReferenceData> data = LoadXRayDataSets(*database);
        ASSERT_TRUE(data) << data.Error().text;
        EXPECT_EQ(data->Usual.Anode, "W");
        EXPECT_EQ(TakeFormerDatabase(*database), "Gold ринг.mdb.former");
        EXPECT_EQ(TakeFormerDatabase(*database), std::nullopt);
    }
    EXPECT_EQ(*ReadWholeFile(path.string() + ".former"), former);
    EXPECT_TRUE(CWyvDatabase::Open(path));
    EXPECT_EQ(ListFiles(folder.Path(), "*").size(), 2u); // with nothing left over
}

TEST(WyvDatabase, FindsRecordsInTableOrder) {
    CDatabase database = OpenReferenceDatabase();
    const auto iron = FindRecord<TChemicalProperties>(database, "[AtNumb] = ?", {26});
    ASSERT_TRUE(iron);
    EXPECT_EQ(iron->Symbol, "Fe");
    EXPECT_EQ(iron->AtWt, 52);
    EXPECT_EQ(FindRecord<TChemicalProperties>(database, "AtNumb = ?", {95})->Symbol, "Am");
    EXPECT_FALSE(FindRecord<TChemicalProperties>(database, "AtNumb = ?", {27}));

    // Texts without regard to case; the first of several is the one with the lowest key.
    EXPECT_EQ(FindRecord<TXrayRecord>(database, "ANumb = ? AND Line = ?", {26, "ka1"})->Energy, 6.4038f);
    const auto between = [&](double from, double to) {
        return SelectRecords<TXrayRecord>(database, "[Energy] >= ? AND [Energy] <= ? AND [Use] = TRUE", {from, to});
    };
    const auto found = between(3, 4);
    ASSERT_TRUE(found);
    std::string names;
    for (const TXrayRecord& line : *found)
        names += std::to_string(line.ANumb) + line.Line + " ";
    EXPECT_EQ(names, "20KA1 50LAx1 50LA1 50LB1 ");
    EXPECT_FALSE(SelectRecords<TXrayRecord>(database, "Nonsense = 1"));
}

TEST(WyvDatabase, ChangesRecordsWhileAnotherQueryIsOpen) {
    CDatabase database = OpenReferenceDatabase();
    TResult<CStatement> all = database.Prepare("SELECT Xkey FROM XRays");
    ASSERT_TRUE(all);
    int rows = 0;
    while (*all->Step()) {
        ++rows;
        auto line = FindRecord<TXrayRecord>(database, "Xkey = ?", {all->GetInt(0)});
        ASSERT_TRUE(line);
        line->Use = false;
        line->Energy += 0.001f;
        EXPECT_TRUE(UpdateRecord(database, *line));
        EXPECT_EQ(FindRecord<TXrayRecord>(database, "Xkey = ?", {line->Xkey})->Energy, line->Energy);
    }
    EXPECT_EQ(rows, 7);
    EXPECT_FALSE(FindRecord<TXrayRecord>(database, "Use"));
    EXPECT_FALSE(UpdateRecord(database, TXrayRecord{.Xkey = 1}));
}

TEST(WyvDatabase, CopiesALineWithAllThatItHas) {
    CDatabase database = OpenReferenceDatabase();
    ASSERT_TRUE(database.Execute("UPDATE XRays SET e92 = 7.5 WHERE Xkey = 260501"));
    TXrayRecord line = *FindRecord<TXrayRecord>(database, "Xkey = ?", {260501});
    line.Line = "KAx1";
    line.Energy = 6.5f;
    const TResult<int32_t> key = AddLineCopy(database, line);
    ASSERT_TRUE(key) << key.Error().text;
    EXPECT_EQ(*key, 501020); // the largest one was 501001

    const TReferenceData data = *LoadXRayDataSets(database);
    const auto lines = data.Usual.GetElementLines(26);
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_EQ(lines[1].LineText, "KAx1");
    EXPECT_EQ(lines[1].Energy, 6.5);
    EXPECT_EQ(lines[1].mu[92], 7.5);
    EXPECT_EQ(lines[0].Energy, 6.4038f);

    ASSERT_TRUE(DeleteLine(database, *key));
    EXPECT_EQ(SelectRecords<TXrayRecord>(database, "ANumb = ?", {26})->size(), 2u);
}
