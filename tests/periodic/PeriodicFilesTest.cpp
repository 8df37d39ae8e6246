#include "support/Fixture.h"

#include "common/ByteStream.h"
#include "periodic/ElementValuePairs.h"
#include "periodic/LineOriginals.h"
#include "periodic/SelectionFile.h"
#include "periodic/TableLayout.h"
#include "platform/Files.h"

#include <gtest/gtest.h>

#include <numeric>
#include <set>

using namespace std::literals;

static std::string Integers(const std::vector<int32_t>& numbers) {
    CByteWriter writer;
    writer.Values(numbers);
    return writer.Written();
}

TEST(TableLayout, EveryElementHasACellOfItsOwn) {
    std::set<std::pair<int, int>> cells;
    for (int32_t number = 1; number <= ELEMENT_COUNT; ++number) {
        const auto [row, column] = CellOfElement(number);
        EXPECT_TRUE(row >= 1 && row <= TABLE_PERIODS + 2 && column >= 1 && column <= TABLE_COLUMNS) << number;
        EXPECT_TRUE(cells.emplace(row, column).second) << number;
    }
    for (const int32_t nobleGas : {2, 10, 18, 36, 54, 86})
        EXPECT_EQ(CellOfElement(nobleGas).column, 18);
}

TEST(TableLayout, ArrowsCrossGapsAndStopAtEdges) {
    using enum ETableDirection;
    const std::tuple<int, ETableDirection, int> moves[] = {
        {1, Right, 2},   {57, Down, 89}, {89, Down, 58}, {59, Up, 104},  {85, Down, 85},
        {57, Right, 72}, {13, Left, 12}, {26, Up, 26},   {76, Down, 63}, {3, Left, 3}};
    for (const auto& [from, direction, to] : moves)
        EXPECT_EQ(NeighbourOfElement(from, direction), to) << from;
}

TEST(LineOriginals, AreStoredAsRecordsOf16Bytes) {
    const CTemporaryFolder folder;
    const auto path = folder / "new/Default.xraysorg";
    const TLineOriginals originals{{2050, 1.5f, 0.25}};
    ASSERT_TRUE(SaveLineOriginals(path, originals));
    const std::string bytes = *ReadWholeFile(path);
    EXPECT_EQ(bytes, "\x10\0\0\0\x02\x08\0\0\0\0\xC0\x3F\0\0\0\0\0\0\xD0\x3F"s);
    EXPECT_EQ(LoadLineOriginals(path), originals);

    for (const std::string& spoilt :
         {bytes.substr(0, 4), bytes.substr(0, 19), bytes + "x", "\x20" + bytes.substr(1), ""s}) {
        ASSERT_TRUE(ReplaceWholeFile(path, spoilt));
        EXPECT_TRUE(LoadLineOriginals(path).empty()) << spoilt.size();
    }
}

TEST(SelectionFile, HoldsAscendingIndices) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(SaveElementSelection(folder / "a.sel", {26, 104, 1}));
    EXPECT_EQ(*ReadWholeFile(folder / "a.sel"), Integers({3, 0, 25, 103}));
}

TEST(SelectionFile, IsTakenOrRefusedAsAWhole) {
    TElementList all(ELEMENT_COUNT);
    std::iota(all.begin(), all.end(), 1);
    std::vector<int32_t> tooMany(151);
    std::iota(tooMany.begin(), tooMany.end(), -1);
    tooMany[0] = 200;
    const std::pair<std::vector<int32_t>, std::optional<TElementList>> cases[] = {{{3, 25, 4, 25}, TElementList{5, 26}},
                                                                                  {{0}, TElementList{}},
                                                                                  {{-5, 7}, TElementList{}},
                                                                                  {tooMany, all},
                                                                                  {{3, 25, 4}, std::nullopt},
                                                                                  {{2, 25, 104}, std::nullopt},
                                                                                  {{1, -1}, std::nullopt},
                                                                                  {{1, INT32_MAX}, std::nullopt},
                                                                                  {{}, std::nullopt}};
    const CTemporaryFolder folder;
    for (const auto& [numbers, expected] : cases) {
        ASSERT_TRUE(ReplaceWholeFile(folder / "a.sel", Integers(numbers)));
        const TResult<TElementList> loaded = LoadElementSelection(folder / "a.sel");
        EXPECT_EQ(loaded ? std::optional(*loaded) : std::nullopt, expected) << testing::PrintToString(numbers);
    }
}

TEST(ExtraElements, AreKeptInTheSettings) {
    const CTemporaryFolder folder;
    CSettings settings(folder / "settings", CSettings::MAIN_ROOT);
    const char* section = "Extra Elements";
    for (const auto& [name, text] : {std::pair("0", "1"), {"105", "1"}, {"Fe", "1"}, {"7", "2.5±x"}, {"6", "2.5"}})
        ASSERT_TRUE(settings.SetText(section, name, text));
    ASSERT_TRUE(settings.SetInt(section, "8", 3));
    EXPECT_EQ(LoadExtraElements(settings), (TElementValueList{{{6, 2.5, 0}}, "%"}));

    const TElementValueList list{{{26, 1.5, 0.1}, {5, 0.25, 0}}, "ppm"};
    ASSERT_TRUE(SaveExtraElements(settings, list));
    EXPECT_EQ(settings.GetText(section, "26"), "1.500000±0.100000");
    EXPECT_EQ(LoadExtraElements(settings), list);
}
