#include "common/Numbers.h"
#include "common/Elements.h"
#include "common/ProgramVersion.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>

static const double NO_NUMBER = std::numeric_limits<double>::quiet_NaN();

TEST(Numbers, BecomeTexts) {
    EXPECT_EQ(FormatDoubleFixed(2, 3), "2.000");
    EXPECT_EQ(FormatDoubleFixed(1e300, 2).size(), 304u);
    EXPECT_EQ(FormatDoubleTrimmed(0.5, INT32_MAX), "0.5");

    struct TTrimmed {
        double value;
        int decimals;
        const char* text;
    };
    for (const auto& [value, decimals, text] :
         {TTrimmed{1.5, 3, "1.5"}, {2, 3, "2"}, {0, 1, "0"}, {-0.04, 1, "-0"}, {10, 0, "10"}, {100, 2, "100"}})
        EXPECT_EQ(FormatDoubleTrimmed(value, decimals), text);

    for (const auto& [value, decimals, text] : {TTrimmed{12345, 2, "1.23e4"},
                                                {0.000999, 1, "1.0e-3"},
                                                {-5, 0, "-5e0"},
                                                {0, 2, "0.00e0"},
                                                {9.996, 2, "1.00e1"},
                                                {-9.96e-7, 1, "-1.0e-6"},
                                                {1e300, 1, "1.0e300"}})
        EXPECT_EQ(FormatScientific(value, decimals), text);
}

TEST(Numbers, ShowTheDigitsThatTheUncertaintyAllows) {
    struct TCase {
        double value, uncertainty;
        int digits, decimals;
        const char *valueText, *uncertaintyText;
    };
    for (const TCase& test : {TCase{12.3456, 0.023, 1, 4, "12.346", "0.023"},
                              {12.3456, 0.037, 1, 4, "12.35", "0.04"},
                              {56789, 1234, 2, 4, "56800", "1200"},
                              {0.123456, 0.00002, 2, 4, "0.1235", "0.0000"},
                              {1.5, 0, 1, 3, "1.500", "0"},
                              {1.5, NO_NUMBER, 1, 3, "1.500", "0"}}) {
        const auto [value, uncertainty] =
            FormatValueWithUncertainty(test.value, test.uncertainty, test.digits, test.decimals);
        EXPECT_EQ(value, test.valueText);
        EXPECT_EQ(uncertainty, test.uncertaintyText);
    }
}

TEST(Numbers, RoundHalvesAwayFromZero) {
    EXPECT_EQ(RoundToStep(2.5, 1), 3);
    EXPECT_EQ(RoundToStep(-2.5, 1), -3);
    EXPECT_DOUBLE_EQ(RoundToStep(0.125, 0.01), 0.13);
    EXPECT_EQ(FormatDoubleRounded(0.35, 1), "0.4"); // a little less, in binary digits
    EXPECT_EQ(FormatDoubleRounded(1.005, 2), "1.01");
    EXPECT_EQ(RoundToSignificantDigits(1234.5, 2), 1200);
    EXPECT_EQ(RoundToSignificantDigits(-0.0004567, 3), -0.000457);
    EXPECT_EQ(RoundToSignificantDigits(0, 3), 0);
    EXPECT_EQ(RoundToSignificantDigits(0.1, 400), 0.1);

    struct TCase {
        double value;
        int32_t rounded;
    };
    for (const auto& [value, rounded] : {TCase{2.5, 3},
                                         {-2.5, -3},
                                         {0.49999, 0},
                                         {-0.5, -1},
                                         {1e9 + 0.5, 1000000001},
                                         {1e20, INT32_MAX},
                                         {-INFINITY, INT32_MIN},
                                         {NO_NUMBER, 0}})
        EXPECT_EQ(RoundToNearestInt(value), rounded);
    for (const auto& [value, rounded] : {TCase{2.5, 3}, {2.49, 2}, {-0.6, 0}, {-1.6, -1}, {1e20, INT32_MAX}})
        EXPECT_EQ(RoundToLong(value), rounded);
    for (const auto& [value, index] : {TCase{-0.5, 0}, {99.9, 99}, {100, 99}, {INFINITY, 99}, {NO_NUMBER, 0}})
        EXPECT_EQ(BoundedIndex(value, 100), index);
}

TEST(Numbers, AreCloseWithinEitherTolerance) {
    EXPECT_TRUE(AreClose(1000, 1000.0005, 1e-6, 1e-8));
    EXPECT_TRUE(AreClose(0, 1e-9, 1e-6, 1e-8));
    EXPECT_FALSE(AreClose(0, 1e-7, 1e-6, 1e-8));
}

TEST(Numbers, FitALine) {
    // The last point has no weight.
    const std::optional<TLine> line =
        FitWeightedLine(std::vector<TWeightedPoint>{{0, 1, 1}, {1, 3, 1}, {2, 5, 2}, {3, 0, 0}});
    ASSERT_TRUE(line);
    EXPECT_DOUBLE_EQ(line->intercept, 1);
    EXPECT_DOUBLE_EQ(line->slope, 2);
    EXPECT_FALSE(FitWeightedLine(std::vector<TWeightedPoint>{{0, 1, 1}}));
    EXPECT_FALSE(FitWeightedLine(std::vector<TWeightedPoint>{{2, 1, 1}, {2, 3, 1}, {5, 3, 0}}));
}

TEST(Elements, AreFoundByNumberAndSymbol) {
    EXPECT_STREQ(GetElementInfo(26)->symbol, "Fe");
    EXPECT_STREQ(GetElementInfo(109)->latinName, "Meitnerium");
    EXPECT_EQ(FindElementInfo("AU")->number, 79);
    EXPECT_EQ(GetElementInfo(0), nullptr);
    EXPECT_EQ(GetElementInfo(110), nullptr);
    EXPECT_EQ(FindElementInfo(""), nullptr);
}

TEST(ProgramVersion, NamesTheBuildNumberOnlyWhenThereIsOne) {
    EXPECT_EQ((TProgramVersion{4, 8, 0, 17}.Text()), "4.8");
    EXPECT_EQ((TProgramVersion{4, 8, 3, 17}.Text()), "4.8.3");
    EXPECT_EQ(ProgramVersion().Text(), "4.9");
}
