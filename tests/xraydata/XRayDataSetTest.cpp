#include "XRayDataTest.h"
#include "xraydata/ElementLists.h"

#include <gtest/gtest.h>

TEST(XRayDataSet, FindsWhatBelongsToAnElement) {
    TXRayDataSet dataSet = MakeDataSet();
    dataSet.SortTables();

    ASSERT_TRUE(dataSet.FindElement(26));
    EXPECT_EQ(dataSet.FindElement(26)->ConcCoef, 1.05);
    EXPECT_EQ(dataSet.GetAnalyticalSeries(79), SERIES_L);
    EXPECT_EQ(dataSet.GetAnalyticalSeries(50), 0);

    const auto lines = dataSet.GetElementLines(79);
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].Energy, 8.5);
    EXPECT_STREQ(lines[0].Name(), "LB2x");
    EXPECT_STREQ(lines[1].Name(), "LA1");
    for (const int32_t missing : {1, 50, 92}) {
        EXPECT_TRUE(dataSet.GetElementLines(missing).empty());
        EXPECT_FALSE(dataSet.FindElement(missing));
    }
    EXPECT_EQ(dataSet.FindLine(79, LINE_OTHER), &lines[0]);
    EXPECT_FALSE(dataSet.FindLine(79, LINE_KA1));
    EXPECT_EQ(dataSet.GetElementEdges(79).front().Edge, EDGE_L3);
    EXPECT_EQ(dataSet.FindCosterKronigProbab(79, EDGE_L1, EDGE_L3)->Probability, 0.6);
    EXPECT_FALSE(dataSet.FindCosterKronigProbab(79, EDGE_L1, EDGE_L2));
    EXPECT_EQ(dataSet.PrimaryBeamSeries[0].Atomic, 74); // keeps its order
}

TEST(XRayDataSet, InterpolatesDetectorEffects) {
    TXRayDataSet dataSet = MakeDataSet();
    dataSet.SortTables();
    struct TCase {
        double energy;
        double effect;
    };
    for (const auto& [energy, effect] :
         {TCase{2, 0.1}, {6, 0.5}, {10, 0.9}, {15, 0.7}, {25, 0.3}, {60, 0}, {1.5, 0.05}, {0.5, 0}})
        EXPECT_NEAR(dataSet.GetDetectorEffect(energy), effect, 1e-12) << energy;
    EXPECT_EQ(dataSet.GetNonEscapeEffect(50), 1);
    dataSet.NonEscapeEffects = {{5, 0.9}};
    EXPECT_EQ(dataSet.GetNonEscapeEffect(50), 0.9);
    EXPECT_EQ(TXRayDataSet().GetDetectorEffect(5), 0);
}

TEST(XRayDataSet, TakesElementParameters) {
    TXRayDataSet dataSet = MakeDataSet();
    dataSet.SortTables();
    ApplyElementParameters({{79, SERIES_K, 2}, {50, SERIES_K, 3}}, dataSet);
    EXPECT_EQ(dataSet.Elements, (std::vector<TXRayElement>{{26, SERIES_K, 1.05}, {79, SERIES_K, 2}}));
}
