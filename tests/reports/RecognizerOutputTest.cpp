#include "reports/RecognizerOutput.h"

#include "resources/WyvRes.h"
#include "support/TestApplication.h"
#include "xraydata/Symbols.h"

static CRecognizerOutput TwoGrades() {
    using enum EElementMatchStatus;
    const TAlloyMatch best{.name = "Z 304",
                           .standards = {{"EN", ""}, {"AISI", ""}},
                           .elements = {{6, "C", 0, 0.0008, 0, 0, 0, 0, NotConsidered},
                                        {24, "Cr", 0.18, 0.2, 0.181, 0.201, 0.175, 0, BelowMinimum},
                                        {26, "Fe", 0.66, 0.74, 0.661, 0.741, 0.7, 0, WithinLimits},
                                        {29, "Cu", 0, 0, 0, 0, 0.004, 0, NotInGrade}},
                           .score = 0.025,
                           .unmeasuredMaximum = 0.011};
    return {{{.name = "A 430", .score = 0.3}, best}, ElementSymbol};
}

TEST(RecognizerOutput, CopiesTheBestGradeWithItsBaseElementFirst) {
    const CTestApplication application(WyvRes());
    EXPECT_EQ(TwoGrades().MatchRows()[0], (TStringList{"97.5", "Z 304", "98.9", "EN, AISI"}));
    EXPECT_EQ(TwoGrades().ClipboardText(","),
              "Match, %:\t97,5\r\nGrade:\tZ 304\r\nMeasurable, %:\t98,9\r\nStandards:\tEN, AISI\r\n\r\n"
              "Z\tElement\tLimits, %\tAs compared, %\tMeasured, %\tFinding\r\n"
              "26\tFe\t66,00 - 74,00\t66,10 - 74,10\t70,00\tWithin limits\r\n"
              "24\tCr\t18,00 - 20,00\t18,10 - 20,10\t17,50\tToo low\r\n"
              "6\tC\t< 0,08\t-\t-\tCannot be judged\r\n"
              "29\tCu\t-\t-\t0,40\tNot listed\r\n\r\n");
    EXPECT_EQ(CRecognizerOutput({}, ElementSymbol).ClipboardText(","), "");
}

TEST(RecognizerOutput, LimitsAndContentsNeverContradictTheFinding) {
    const CTestApplication application(WyvRes());
    using enum EElementMatchStatus;
    const CRecognizerOutput output({{.name = "Steel",
                                     .elements = {{16, "S", 0, 0.00015, 0, 0.00015, 0.0001, 0, WithinLimits},
                                                  {15, "P", 0, 0.00045, 0, 0.000452, 0.00043, 0, WithinLimits},
                                                  {24, "Cr", 0.16, 0.18, 0.16, 0.18, 0.180004, 0, AboveMaximum}}}},
                                   ElementSymbol);
    for (const auto& [symbol, limits, measured] :
         {std::tuple("S", "< 0.015", "0.010"), {"P", "< 0.045", "0.043"}, {"Cr", "16.0000 - 18.0000", "18.0004"}}) {
        const std::vector<TStringList> rows = output.ElementRows();
        const auto row = std::ranges::find(rows, symbol, [](const TStringList& cells) { return cells[1]; });
        ASSERT_NE(row, rows.end());
        EXPECT_EQ((*row)[CRecognizerOutput::ELEMENT_LIMITS], limits);
        EXPECT_EQ((*row)[CRecognizerOutput::ELEMENT_MEASURED], measured);
    }
}

TEST(RecognizerOutput, SortingKeepsTheSelectedGrade) {
    CRecognizerOutput output = TwoGrades();
    using enum CRecognizerOutput::EMatchColumn;
    for (const auto& [column, first] : {std::pair(MATCH_PERCENTAGE, "A 430"),
                                        {MATCH_PERCENTAGE, "Z 304"},
                                        {MATCH_NAME, "A 430"},
                                        {MATCH_COVERAGE, "Z 304"},
                                        {MATCH_STANDARDS, "A 430"}}) {
        output.SortMatchesBy(column);
        EXPECT_EQ(output.MatchRows()[0][MATCH_NAME], first) << column;
        EXPECT_EQ(output.Selected()->name, "Z 304");
    }
    output.SortElementsBy(CRecognizerOutput::ELEMENT_MEASURED);
    EXPECT_EQ(output.ElementRows()[1][CRecognizerOutput::ELEMENT_LABEL], "Cu");
}
