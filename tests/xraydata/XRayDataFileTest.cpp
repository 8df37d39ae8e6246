#include "xraydata/XRayDataFile.h"
#include "XRayDataTest.h"
#include "platform/Database.h"
#include "platform/Files.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

#include <fstream>
#include <random>

// The answer of the sqlite3 command line, a client of its own.
static std::string Ask(const std::filesystem::path& path, const std::string& sql) {
    FILE* client = popen(("sqlite3 -readonly '" + path.string() + "' \"" + sql + "\" 2>&1").c_str(), "r");
    std::string answer;
    for (int character; (character = std::fgetc(client)) != EOF;)
        answer += static_cast<char>(character);
    pclose(client);
    return answer;
}

TEST(XRayDataFile, CanBeReadByOtherClients) {
    const CTemporaryFolder folder;
    const std::filesystem::path path = folder / "pass 1.db";
    ASSERT_TRUE(WriteXRayDataFile(path, MakeDataSet()));

    EXPECT_EQ(Ask(path, "PRAGMA encoding; PRAGMA integrity_check;"), "UTF-16le\nok\n");
    EXPECT_EQ(Ask(path, "SELECT sql FROM sqlite_schema WHERE type = 'table' AND length(sql) < 300"),
              "CREATE TABLE Elements (Atomic INTEGER PRIMARY KEY NOT NULL, AnalytSeries VARCHAR(2), "
              "ConcCoef REAL NOT NULL )\n"
              "CREATE TABLE AbsorptionEdges (Atomic INTEGER NOT NULL, Edge VARCHAR(4) NOT NULL, "
              "Energy REAL NOT NULL, FluorYield REAL NOT NULL, JumpRatio REAL NOT NULL )\n"
              "CREATE TABLE PrimaryBeamSeries (Atomic INTEGER NOT NULL, Series VARCHAR(2) NOT NULL )\n"
              "CREATE TABLE DetectorEffects (Energy REAL NOT NULL, Effect REAL NOT NULL )\n"
              "CREATE TABLE NonEscapeEffects (Energy REAL NOT NULL, Effect REAL NOT NULL )\n"
              "CREATE TABLE CosterKronigTotalProbabs (Atomic INTEGER NOT NULL, SrcEdge VARCHAR(4) NOT NULL, "
              "DstEdge VARCHAR(4) NOT NULL, Probability REAL NOT NULL )\n"
              "CREATE TABLE DBProperties (Name VARCHAR(32), Value VARCHAR(256) )\n");
    const std::string wide = "SELECT substr(sql, 1, instr(sql, ', mu2 ') - 1), substr(sql, -20), "
                             "length(sql) - length(replace(sql, ',', '')) + 1 FROM sqlite_schema WHERE name = ";
    EXPECT_EQ(Ask(path, wide + "'CharacterLines'"),
              "CREATE TABLE CharacterLines (Used INTERER NOT NULL, Atomic INTEGER NOT NULL, Line VARCHAR(8) NOT NULL, "
              "Edge VARCHAR(4), Energy REAL NOT NULL, Probability REAL NOT NULL, Intensity REAL NOT NULL, "
              "Effect REAL NOT NULL, EscapeIntensity REAL NOT NULL, mu1 REAL NOT NULL| mu92 REAL NOT NULL)|101\n");
    EXPECT_EQ(Ask(path, wide + "'PrimaryBeamLines'"),
              "CREATE TABLE PrimaryBeamLines (Energy REAL NOT NULL, Intensity REAL NOT NULL, mu1 REAL NOT NULL|"
              "tau92 REAL NOT NULL)|186\n");
    EXPECT_EQ(Ask(path, "SELECT Used, Line, Edge, Energy, mu26, mu92 FROM CharacterLines"),
              "1|LA1|L3|9.713|200.0|0.0\n1|LB2x|L3|8.5|200.0|0.0\n0|KA1|K|6.404|0.0|0.0\n");
    EXPECT_EQ(Ask(path, "SELECT Energy, Intensity, mu1, mu92, tau1, tau92 FROM PrimaryBeamLines"),
              "10.5|21.0|0.5|120.0|0.0|110.0\n10.0|20.0|0.5|120.0|0.0|110.0\n");
    EXPECT_EQ(Ask(path, "SELECT * FROM DBProperties WHERE Name <> 'Created'"),
              "Signature|Sprax X-Ray Database\nVersion|1.6\nIncidenceAngle|45.3\nTakeoffAngle|40.0\nAnode|W\n"
              "Voltage|45.0\nFilter|Al 800 µm\n");
    EXPECT_EQ(Ask(path, "SELECT Value GLOB '20[0-9][0-9]-[01][0-9]-[0-3][0-9] [0-2][0-9]:[0-5][0-9]' "
                        "FROM DBProperties WHERE Name = 'Created'"),
              "1\n");
}

TEST(XRayDataFile, ComesBackSorted) {
    const CTemporaryFolder folder;
    const std::filesystem::path longPath = folder / std::string(150, 'a') / std::string(150, 'b');
    std::filesystem::create_directory(longPath.parent_path());
    ASSERT_TRUE(WriteXRayDataFile(longPath, MakeDataSet()));
    const TResult<TXRayDataSet> read = ReadXRayDataFile(longPath);
    ASSERT_TRUE(read);

    TXRayDataSet expected = MakeDataSet();
    expected.SortTables();
    EXPECT_EQ(read->Elements, expected.Elements);
    EXPECT_EQ(read->IncidenceAngle, 45.3);
    EXPECT_EQ(read->Voltage, 45);
    EXPECT_EQ(read->Filter, expected.Filter);
    EXPECT_EQ(read->PrimaryBeamSeries[0].Series, SERIES_L);
    EXPECT_EQ(read->PrimaryBeamLines[0].Energy, 10);
    EXPECT_EQ(read->PrimaryBeamLines[0].tau, expected.PrimaryBeamLines[0].tau);
    ASSERT_EQ(read->CharacterLines.size(), 3u);
    for (size_t i = 0; i < 3; ++i) {
        EXPECT_EQ(read->CharacterLines[i].Line, expected.CharacterLines[i].Line);
        EXPECT_EQ(read->CharacterLines[i].LineText, expected.CharacterLines[i].LineText);
        EXPECT_EQ(read->CharacterLines[i].EscapeIntensity, expected.CharacterLines[i].EscapeIntensity);
        EXPECT_EQ(read->CharacterLines[i].mu, expected.CharacterLines[i].mu);
    }
    EXPECT_EQ(read->AbsorptionEdges[1].JumpRatio, 2.5);
    EXPECT_EQ(read->DetectorEffects[2].Effect, 0.5);
    EXPECT_EQ(read->FindCosterKronigProbab(79, EDGE_L2, EDGE_L3)->Probability, 0.12);
}

TEST(XRayDataFile, KeepsTheOldFileWhenItCannotWrite) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(WriteXRayDataFile(folder / "a.db", MakeDataSet()));
    const std::string before = *ReadWholeFile(folder / "a.db");
    TXRayDataSet twice = MakeDataSet();
    twice.Elements.push_back(twice.Elements[0]);
    EXPECT_FALSE(WriteXRayDataFile(folder / "a.db", twice));
    EXPECT_EQ(*ReadWholeFile(folder / "a.db"), before);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path()), {}), 1);

    ASSERT_TRUE(WriteXRayDataFile(folder / "a.db", TXRayDataSet()));
    EXPECT_TRUE(ReadXRayDataFile(folder / "a.db")->CharacterLines.empty());
}

TEST(XRayDataFile, ToleratesValuesButNotAnotherSchema) {
    const CTemporaryFolder folder;
    struct TCase {
        const char* change;
        bool isRead;
    };
    for (const auto& [change, isRead] :
         {TCase{"UPDATE CharacterLines SET Line = 'LB2xyzabc', Edge = 'M5'; UPDATE DBProperties SET Value = 'x' "
                "WHERE Name IN ('Signature', 'Voltage'); DELETE FROM DBProperties WHERE Name = 'Anode'",
                true},
          {"ALTER TABLE CharacterLines ADD COLUMN mu93 REAL", false},
          {"ALTER TABLE CharacterLines DROP COLUMN mu92", false},
          {"DROP TABLE NonEscapeEffects", false}}) {
        ASSERT_TRUE(WriteXRayDataFile(folder / "a.db", MakeDataSet()));
        ASSERT_TRUE(CDatabase::Open(folder / "a.db", EOpenDatabase::ReadWrite)->Execute(change));
        const TResult<TXRayDataSet> read = ReadXRayDataFile(folder / "a.db");
        ASSERT_EQ(read.IsOk(), isRead) << change;
        if (isRead) {
            EXPECT_EQ(read->CharacterLines[0].LineText, "LB2xyza");
            EXPECT_EQ(read->CharacterLines[0].Edge, EDGE_NONE);
            EXPECT_EQ(read->Voltage, 0);
            EXPECT_EQ(read->Anode, "");
        }
    }
    EXPECT_EQ(ReadXRayDataFile(folder / "missing.db").Error().code, ERROR_FILE_MISSING);
    EXPECT_FALSE(std::filesystem::exists(folder / "missing.db"));
}

TEST(XRayDataFile, SurvivesDamage) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(WriteXRayDataFile(folder / "good.db", MakeDataSet()));
    const std::string good = *ReadWholeFile(folder / "good.db");
    std::mt19937 random(3);
    int refused = 0;
    for (int file = 0; file < 300; ++file) {
        std::string image = good.substr(0, file % 3 ? good.size() : random() % good.size());
        for (int byte = 0; byte < 40 && !image.empty(); ++byte)
            image[random() % image.size()] = static_cast<char>(random());
        std::ofstream(folder / "bad.db", std::ios::binary) << image;
        refused += !ReadXRayDataFile(folder / "bad.db");
    }
    EXPECT_GT(refused, 100);
}
