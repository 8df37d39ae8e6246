#include "xraydata/XRayDatabase.h"
#include "ReferenceDatabaseTest.h"
#include "resources/WyvRes.h"

#include <gtest/gtest.h>

#include <map>

// Tin has its K lines on the usual side of 4.5 keV and its L lines on the light one.
TEST(XRayDatabase, TakesEachSeriesFromItsPass) {
    CDatabase database = OpenReferenceDatabase();
    const auto rows = SelectRecords<TXrayRecord>(database, "TRUE");
    ASSERT_TRUE(rows);
    std::map<int32_t, double> intensities;
    for (const TXrayRecord& row : *rows)
        intensities[row.Xkey] = row.NewIntensityUsual;
    const std::map<int32_t, double> expected{{200501, 0.25}, {260501, 0.5},  {260601, 0.5}, {500501, 0.5},
                                             {500801, 0.25}, {500901, 0.25}, {501001, 0.25}};
    EXPECT_EQ(intensities, expected);

    // A main line at the very border belongs to the usual pass; without its main line a series has no lines.
    TXRayDataSet usual = MakeUsualDataSet();
    std::erase_if(usual.CharacterLines, [](const TCharacterLine& line) { return line.Energy == 6.4038; });
    ASSERT_TRUE(WriteXRayDatabase(database, usual, MakeLightDataSet(), 3.6917, I_FROM_P_MODEL));
    EXPECT_EQ(FindRecord<TXrayRecord>(database, "ANumb = 20")->NewIntensityUsual, 0.5);
    EXPECT_FALSE(FindRecord<TXrayRecord>(database, "ANumb = 26"));
    EXPECT_FALSE(FindRecord<TChemicalProperties>(database, "I_from_P <> 'FPA100'"));
}

TEST(XRayDatabase, GivesBothDataSetsBack) {
    CDatabase database = OpenReferenceDatabase();
    ASSERT_TRUE(database.Execute("UPDATE XRays SET NewIntensityLight = 0.75 WHERE Xkey = 260501;"
                                 "UPDATE [Chemical Properties] SET Stranger = 13 WHERE AtNumb = 1"));
    const TResult<TReferenceData> data = LoadXRayDataSets(database);
    ASSERT_TRUE(data) << data.Error().text;

    const TXRayDataSet usual = MakeUsualDataSet();
    EXPECT_EQ(data->Usual.Anode, "W");
    EXPECT_EQ(data->Usual.IncidenceAngle, 45.3);
    EXPECT_EQ(data->Usual.Voltage, 45);
    EXPECT_EQ(data->Usual.Filter, "Al 800 µm");
    EXPECT_EQ(data->Light.Anode, "W");
    EXPECT_EQ(data->Light.Voltage, 10);
    EXPECT_EQ(data->Light.Filter, "");
    EXPECT_EQ(data->Usual.PrimaryBeamSeries.size(), 2u);
    EXPECT_TRUE(data->Light.PrimaryBeamSeries.empty());
    // Elements of the data set, and those that only the table has; nothing outside 1 to 92.
    ASSERT_EQ(data->Usual.Elements.size(), 5u);
    EXPECT_EQ(*data->Usual.FindElement(26), usual.Elements[2]);
    EXPECT_EQ(data->Usual.GetAnalyticalSeries(50), SERIES_L);
    EXPECT_EQ(FindElementEntry(data->Strangers, 1)->ConcCoef, 13);
    EXPECT_EQ(data->Strangers.size(), 5u);

    EXPECT_EQ(data->Usual.FindLine(26, LINE_KA1)->Intensity, 0.5);
    EXPECT_EQ(data->Light.FindLine(26, LINE_KA1)->Intensity, 0.75);
    EXPECT_EQ(data->Light.FindLine(26, LINE_KA1)->Energy, 6.4038f);
    EXPECT_EQ(data->Light.FindLine(26, LINE_KA1)->Probability, 0.6);
    EXPECT_EQ(data->Usual.PrimaryBeamLines[0].Energy, 10);
    EXPECT_EQ(data->Usual.PrimaryBeamLines[0].Intensity, 20);
    EXPECT_EQ(data->Usual.PrimaryBeamLines[0].mu[92], 120);
    EXPECT_EQ(data->Usual.PrimaryBeamLines[0].tau[92], 110);
    EXPECT_EQ(data->Light.AbsorptionEdges.size(), 3u);
    EXPECT_EQ(data->Light.GetElementEdges(26)[0].JumpRatio, 8);
    EXPECT_EQ(data->Light.DetectorEffects[0].Effect, 0.1);
    EXPECT_EQ(data->Light.NonEscapeEffects[1].Effect, 0.9);
    EXPECT_EQ(data->Light.FindCosterKronigProbab(79, EDGE_L2, EDGE_L3)->Probability, 0.12);
}

TEST(XRayDatabase, PassesOverForeignRowsAndRefusesWrongTypes) {
    SetCurrentResources(WyvRes());
    const struct {
        const char* change;
        const char* reason; // none: the data load
    } cases[] = {
        {"UPDATE XRays SET ANumb = 93, Energy = NULL WHERE ANumb = 26", nullptr},
        {"UPDATE Edges SET Edge = 'M5', Energy = 'x' WHERE Z = 79", nullptr},
        {"UPDATE PrimaryBeamSeries SET Series = 'M'", nullptr},
        {"UPDATE DBProperties SET Name = 'VOLTAGE', Value = '45 kV' WHERE Name = 'Voltage'", nullptr},
        {"UPDATE XRays SET Use = NULL WHERE ANumb = 26", "\"XRays\""},
        {"UPDATE Edges SET FluorYield = 'much'", "\"Edges\""},
        {"ALTER TABLE XRays DROP COLUMN e92", "\"XRays\""},
        {"UPDATE [Chemical Properties] SET AtWt = NULL", "\"Chemical Properties\""},
        {"DROP TABLE PrimaryBeamLight", "\"PrimaryBeamLight\""},
        {"UPDATE [Chemical Properties] SET AssocGrossFormula = 'Fe2O' WHERE AtNumb = 26", "compound of Fe"},
    };
    for (const auto& [change, reason] : cases) {
        CDatabase database = OpenReferenceDatabase();
        ASSERT_TRUE(database.Execute(change)) << change;
        const TResult<TReferenceData> data = LoadXRayDataSets(database);
        ASSERT_EQ(data.IsOk(), !reason) << change;
        if (reason)
            EXPECT_NE(data.Error().text.find(reason), std::string::npos) << data.Error().text;
        else
            EXPECT_EQ(data->Usual.Voltage, 45);
    }
}

TEST(XRayDatabase, IsWrittenWholeOrNotAtAll) {
    CDatabase database = OpenReferenceDatabase();
    ASSERT_TRUE(database.Execute("CREATE TRIGGER T BEFORE INSERT ON DBProperties WHEN new.Name = 'FilterLight' "
                                 "BEGIN SELECT RAISE(ABORT, 'disk full'); END"));
    TXRayDataSet other = MakeUsualDataSet();
    other.CharacterLines.pop_back();
    other.AbsorptionEdges.clear();
    EXPECT_EQ(WriteXRayDatabase(database, other, other, 4.5, I_FROM_P_MODEL).Error().text, "disk full");
    const TResult<TReferenceData> data = LoadXRayDataSets(database);
    ASSERT_TRUE(data);
    EXPECT_EQ(data->Usual.CharacterLines.size(), 7u);
    EXPECT_EQ(data->Usual.AbsorptionEdges.size(), 3u);
    EXPECT_EQ(FindRecord<TChemicalProperties>(database, "AtNumb = 26")->I_from_P, "P/PL");
}
