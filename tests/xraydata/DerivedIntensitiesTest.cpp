#include "xraydata/DerivedIntensities.h"
#include "ReferenceDatabaseTest.h"
#include "resources/WyvRes.h"

#include <gtest/gtest.h>

#include <map>

using TPair = std::pair<double, double>;

// The intensities of an element's lines under both excitations.
static std::map<std::string, TPair> IntensitiesOf(CDatabase& database, int32_t number) {
    std::map<std::string, TPair> intensities;
    for (const TXrayRecord& line : *SelectRecords<TXrayRecord>(database, "ANumb = ?", {number}))
        intensities[line.Line] = {line.NewIntensityUsual, line.NewIntensityLight};
    return intensities;
}

// A model that tells the excitations apart.
static TStatus ModelByVoltage(TXRayDataSet& dataSet, int32_t number) {
    for (TCharacterLine& line : dataSet.GetElementLines(number))
        line.Intensity = line.Energy * dataSet.Voltage;
    return {};
}

TEST(DerivedIntensities, FollowTheWayOfEachElement) {
    CDatabase database = OpenReferenceDatabase();
    ASSERT_TRUE(database.Execute("UPDATE [Chemical Properties] SET I_from_P = 'fpa100' WHERE AtNumb = 26;"
                                 "UPDATE [Chemical Properties] SET I_from_P = '' WHERE AtNumb = 50;"
                                 "UPDATE XRays SET Line = 'lb1' WHERE Line = 'LB1';"
                                 "INSERT INTO Edges (Z, Edge, Energy, FluorYield, JumpRatio) "
                                 "VALUES (50, 'K', 29.2, 0.86, 6.5)"));
    ASSERT_TRUE(RecomputeLineIntensities(database, {}, {}, ModelByVoltage));
    const double iron = 6.4038f;
    EXPECT_EQ(IntensitiesOf(database, 26).at("KA1"), (TPair{iron * 45, iron * 10}));
    const auto tin = IntensitiesOf(database, 50);
    EXPECT_EQ(tin.at("KA1"), (TPair{1, 1}));
    EXPECT_EQ(tin.at("LA1"), (TPair{1, 1}));
    EXPECT_EQ(tin.at("LAx1"), (TPair{0.05 / 0.8, 0.05 / 0.8}));
    EXPECT_EQ(tin.at("lb1"), (TPair{0, 0})); // no line of this spelling
    EXPECT_EQ(FindRecord<TChemicalProperties>(database, "AtNumb = 50")->I_from_P, "");

    // One series of one element, and its new way.
    ASSERT_TRUE(database.Execute("UPDATE XRays SET NewIntensityUsual = 7"));
    ASSERT_TRUE(RecomputeLineIntensities(database, {{50, SERIES_K}}, I_FROM_P_MODEL, ModelByVoltage));
    EXPECT_EQ(IntensitiesOf(database, 50).at("LA1").first, 7);
    EXPECT_EQ(IntensitiesOf(database, 50).at("KA1").first, 25.2713f * 45.0);
    EXPECT_EQ(IntensitiesOf(database, 26).at("KA1").first, 7);
    EXPECT_EQ(FindRecord<TChemicalProperties>(database, "AtNumb = 50")->I_from_P, "FPA100");
}

TEST(DerivedIntensities, StayAsTheyWereAfterAFailure) {
    SetCurrentResources(WyvRes());
    CDatabase database = OpenReferenceDatabase();
    const auto before = IntensitiesOf(database, 20);
    const auto failing = [](TXRayDataSet&, int32_t number) {
        return number == 26 ? TStatus(TError{ERROR_OWN_TEXT, "No result."}) : TStatus();
    };
    EXPECT_EQ(RecomputeLineIntensities(database, {}, I_FROM_P_MODEL, failing).Error().text,
              "The X-ray reference database could not be changed.\nNo result.");
    EXPECT_EQ(IntensitiesOf(database, 20), before);
    EXPECT_FALSE(FindRecord<TChemicalProperties>(database, "I_from_P = 'FPA100'"));
    EXPECT_FALSE(RecomputeLineIntensities(database, {{27}}, {}, failing)); // not in the table
}

TEST(DerivedIntensities, RequestsAreOneForEachElement) {
    std::vector<TRecomputeRequest> requests;
    for (const auto& [number, series] : {std::pair{26, SERIES_K}, {26, SERIES_K}, {50, SERIES_K}, {50, SERIES_L}})
        AddRecomputeRequest(requests, number, series);
    EXPECT_EQ(requests, (std::vector<TRecomputeRequest>{{26, SERIES_K}, {50, ALL_SERIES}}));
}

// A file of the older format gets the missing columns when it is opened, all or none.
TEST(DerivedIntensities, AreAddedToOlderDatabases) {
    const CTemporaryFolder folder;
    const auto path = folder / "old.mdb";
    MakeReferenceFile(path);
    const auto execute = [&](const char* sql) {
        const TStatus done = CDatabase::Open(path, EOpenDatabase::ReadWrite)->Execute(sql);
        EXPECT_TRUE(done) << done.Error().text;
    };
    execute("ALTER TABLE [Chemical Properties] DROP COLUMN I_from_P;"
            "ALTER TABLE XRays DROP COLUMN NewProbability;"
            "ALTER TABLE XRays DROP COLUMN NewIntensityUsual;"
            "ALTER TABLE XRays DROP COLUMN NewIntensityLight;"
            "UPDATE [Chemical Properties] SET AssocGrossFormula = 'FeO' WHERE AtNumb = 26");
    const std::string old = *ReadWholeFile(path);
    EXPECT_FALSE(CWyvDatabase::Open(path));
    EXPECT_EQ(*ReadWholeFile(path), old);

    execute("UPDATE [Chemical Properties] SET AssocGrossFormula = '' WHERE AtNumb = 26");
    {
        TResult<CWyvDatabase> database = CWyvDatabase::Open(path);
        ASSERT_TRUE(database) << database.Error().text;
        EXPECT_FALSE(FindRecord<TChemicalProperties>(*database, "I_from_P IS NOT 'P/PL'"));
        const auto line = FindRecord<TXrayRecord>(*database, "ANumb = 26 AND Line = 'KB1'");
        EXPECT_EQ(line->NewProbability, static_cast<double>(15.0f) / 100);
        EXPECT_EQ(line->NewIntensityUsual, line->NewProbability / (static_cast<double>(60.0f) / 100));
        EXPECT_EQ(line->NewIntensityLight, line->NewIntensityUsual);
    }
    const std::string upgraded = *ReadWholeFile(path);
    ASSERT_TRUE(CWyvDatabase::Open(path));
    EXPECT_EQ(*ReadWholeFile(path), upgraded);
}
