#include "xraydata/Symbols.h"
#include "platform/Text.h"
#include "xraydata/EnglishNames.h"

#include <gtest/gtest.h>

TEST(Symbols, NameElements) {
    struct TCase {
        int32_t number;
        const char* symbol;
    };
    for (const auto& [number, symbol] :
         {TCase{0, ""}, {1, "H"}, {26, "Fe"}, {109, "Mt"}, {110, "?"}, {-1, "?"}, {LOSS_ON_IGNITION, "LOI"}})
        EXPECT_STREQ(ElementSymbol(number), symbol) << number;
    for (const auto& [number, symbol] : {TCase{26, "fe"},
                                         {26, "FE"},
                                         {0, ""},
                                         {0, "Xx"},
                                         {0, " Fe"},
                                         {0, "?"},
                                         {LOSS_ON_IGNITION, "loi"},
                                         {LIGHT_BALANCE, "LE"},
                                         {109, "Mt"}})
        EXPECT_EQ(ElementFromSymbol(symbol), number) << symbol;
}

TEST(Symbols, NameLinesAndEdges) {
    EXPECT_EQ(LineFromName("ka1"), 11);
    EXPECT_EQ(LineFromName("LN"), 112);
    EXPECT_EQ(LineFromName("Other"), LINE_OTHER);
    EXPECT_EQ(LineFromName(""), 0);
    EXPECT_STREQ(LineName(85), "LB15");
    EXPECT_STREQ(LineName(2), "?");
    EXPECT_STREQ(SeriesName(3), "?");
    EXPECT_EQ(SeriesFromName("k"), SERIES_K);
    EXPECT_STREQ(EdgeName(21), "L1");
    EXPECT_STREQ(EdgeName(12), "?");
    EXPECT_EQ(EdgeFromName("l3"), EDGE_L3);
    EXPECT_STREQ(LineGroupName(FAMILY_GAMMA), "G");
}

// Names and ranges of numbers must tell the same series and family of every line.
TEST(Symbols, OrderLinesByTheirNumbers) {
    int known = 0;
    for (int32_t line = 2; line < 200; ++line) {
        const std::string name = LineName(line);
        if (name == "?")
            continue;
        ++known;
        EXPECT_EQ(SeriesOfLine(line), SeriesFromName(name.substr(0, 1))) << name;
        const bool isNamedByFamily = name.size() > 2;
        EXPECT_STREQ(LineGroupName(LineFamilyOfLine(line)), isNamedByFamily ? name.substr(1, 1).c_str() : "A") << name;
    }
    EXPECT_EQ(known, 31);
    for (const int32_t line : {0, 1, 10, 36, 53, 70, 88, 90, 102, 113})
        EXPECT_EQ(LineFamilyOfLine(line), FAMILY_NONE) << line;
    for (const int32_t series : {SERIES_K, SERIES_L}) {
        EXPECT_EQ(SeriesOfLine(MainLineOfSeries(series)), series);
        EXPECT_EQ(SeriesOfEdge(EdgeOfSeries(series)), series);
    }
    EXPECT_EQ(MainLineOfFamily(SERIES_L, FAMILY_GAMMA), LINE_LG1);
    EXPECT_EQ(MainLineOfFamily(SERIES_K, FAMILY_GAMMA), LINE_NONE);
    EXPECT_EQ(MainLineOfFamily(7, -1), LINE_NONE);
}

TEST(EnglishNames, AreThoseOfTheService) {
    EXPECT_EQ(ElementFromEnglishName("Gold"), 79);
    EXPECT_EQ(ElementFromEnglishName("aluminium"), 13);
    EXPECT_EQ(ElementFromEnglishName("aluminum"), 0);
    EXPECT_EQ(ElementFromEnglishName(""), 0);
    EXPECT_STREQ(EnglishElementName(118), "oganesson");
    EXPECT_STREQ(EnglishElementName(0), "");
    EXPECT_STREQ(EnglishElementName(119), "?");
    EXPECT_STREQ(EnglishElementName(-1), "?");
}
