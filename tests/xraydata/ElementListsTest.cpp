#include "xraydata/ElementLists.h"
#include "common/TextFiles.h"
#include "support/Fixture.h"
#include "xraydata/Symbols.h"

#include <gtest/gtest.h>

TEST(ElementLists, MergeParametersFromAFile) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(WriteUtf16LeFile(folder / "a.txt", "Fe=K, 1.05\r\n\r\n  cu  =L,0.9 behind\r\nFe=K, 2\r\nLOI=K, 1"));
    TElementParameters list = {{50, SERIES_L, 1}, {29, SERIES_K, 3}};
    EXPECT_TRUE(ReadElementParameters(list, folder / "a.txt"));
    EXPECT_EQ(list, (TElementParameters{
                        {50, SERIES_L, 1}, {29, SERIES_L, 0.9}, {26, SERIES_K, 2}, {LOSS_ON_IGNITION, SERIES_K, 1}}));

    ASSERT_TRUE(WriteElementParameters({{26, SERIES_K, 1.05}, {29, SERIES_L, 2.00004}}, folder / "b.txt"));
    CUtf16LeFileIn file;
    ASSERT_TRUE(file.Open(folder / "b.txt"));
    EXPECT_EQ(file.Text(), "Fe=K, 1.05\r\nCu=L, 2\r\n");
}

TEST(ElementLists, NameTheBadLine) {
    for (const char* line : {"Fe=M, 1", "Xx=K, 1", "Fe=K, -1", "Fe=K, 1x", "Fe=K", "Fe=K, nan"})
        EXPECT_FALSE(ParseElementParameterLine(line)) << line;

    TElementValueEntries list;
    EXPECT_EQ(ParseElementValuesText(list, "Pb: -3\r\n\r\nPb=3\r\nFe: 1").badLine, 3);
    EXPECT_EQ(list, (TElementValueEntries{{82, -3}}));

    const CTemporaryFolder folder;
    EXPECT_EQ(ReadElementValues(list, folder / "missing.txt").badLine, -1);
    ASSERT_TRUE(WriteUtf16LeFile(folder / "empty.txt", ""));
    EXPECT_TRUE(ReadElementValues(list, folder / "empty.txt"));
}

TEST(ElementLists, ValuesTravelAsText) {
    const TElementValueEntries list = {{82, 12.5}, {26, -0.125}, {29, 1}};
    EXPECT_EQ(FormatElementValues(list), "Pb: 12.5\r\nFe: -0.125\r\nCu: 1\r\n");
    const CTemporaryFolder folder;
    ASSERT_TRUE(WriteElementValues(list, folder / "a.txt"));
    TElementValueEntries read;
    EXPECT_TRUE(ReadElementValues(read, folder / "a.txt"));
    EXPECT_EQ(read, list);

    ASSERT_TRUE(ReplaceWholeFile(folder / "b.txt", "Pb: 12.5\nFe: -0.125\nCu: 1\n")); // as an editor saves it here
    read.clear();
    EXPECT_TRUE(ReadElementValues(read, folder / "b.txt"));
    EXPECT_EQ(read, list);
}
