#include "support/CodePage.h"
#include "support/TestReports.h"

#include "series/SampleListFile.h"

using TEntries = std::vector<std::pair<std::string, std::string>>;

static TEntries EntriesOf(const TSampleRun& run) {
    TEntries entries;
    for (const TRunSample& sample : run.samples)
        entries.emplace_back(sample.name, sample.comment);
    return entries;
}

static TEntries Import(const char* name, std::string_view bytes) {
    const CTemporaryFolder folder;
    EXPECT_TRUE(ReplaceWholeFile(folder / name, bytes));
    const TResult<TSampleRun> list = ImportSampleList(folder / name);
    EXPECT_TRUE(list);
    return list ? EntriesOf(*list) : TEntries();
}

TEST(SampleListFile, OneListInEveryEncodingAndFromASpreadsheet) {
    const CCodePage western(1252);
    const CRegion region(QLocale::English);
    const TEntries expected = {{"Ring 1", "first, of two"}, {"Pipe 5\"", "Müller & \"Sons\""}, {"B", ""}, {"C", "x"}};
    std::string text = "Ring 1\tfirst, of two\r\n\tno name\r\n\r\nPipe 5\"\tMüller & \"Sons\"\r\nB\r\n  C\tx\tthird";
    EXPECT_EQ(Import("ansi.txt", AnsiFromUtf8(text)), expected);
    EXPECT_EQ(Import("wide.lst", "\xFF\xFE" + Utf16LeBytes(text)), expected);
    std::erase(text, '\r');
    EXPECT_EQ(Import("plain", text), expected);
    // These bytes were saved by a spreadsheet program.
    EXPECT_EQ(Import("saved.CSV", "Ring 1,\"first, of two\",\n,no name,\n\"Pipe 5\"\"\",\"M\xFCller & \"\"Sons\"\"\",\n"
                                  "B,,\nC,x,third\n"),
              expected);
}

TEST(SampleListFile, QuotesSeparatorsAndCutLines) {
    const CRegion region(QLocale::German);
    EXPECT_EQ(Import("list.csv", "=\"007\";1,5 g\n=A1;a\tb\n\"\";nameless\n\"cut;here"),
              (TEntries{{"007", "1,5 g"}, {"=A1", "a\tb"}, {"cut;here", ""}}));
    EXPECT_EQ(Import("empty.txt", ""), TEntries());
    EXPECT_FALSE(ImportSampleList(CTemporaryFolder() / "missing.txt"));
}

TEST(SampleListFile, ReadsTheSeparatorsOfOtherRegions) {
    const TEntries expected = {{"Ring 1", "first, of two"}, {"Ring 2", "line 1\nline 2"}, {"Ring 3", ""}};
    const std::string quoted = "\"Ring 2\"%s\"line 1\r\nline 2\"\r\nRing 3\r\n";
    for (const QLocale::Language language : {QLocale::English, QLocale::German}) {
        const CRegion region(language);
        EXPECT_EQ(Import("semicolon.csv", "Ring 1;first, of two\r\n" + SafeFormat(quoted, ";")), expected);
        EXPECT_EQ(Import("comma.csv", "Ring 1,\"first, of two\"\r\n" + SafeFormat(quoted, ",")), expected);
        EXPECT_EQ(Import("tab.csv", "Ring 1\tfirst, of two\r\n" + SafeFormat(quoted, "\t")), expected);
        EXPECT_EQ(Import("named.csv", "sep=|\r\nRing 1|first, of two\r\n" + SafeFormat(quoted, "|")), expected);
    }
}

TEST(SampleListFile, PastedTextKeepsTwoCellsOfEachNamedRow) {
    EXPECT_EQ(EntriesOf(ParseSampleListText("A\tfirst\tdropped\r\tno name\r\r\"B\r")),
              (TEntries{{"A", "first"}, {"\"B", ""}}));
}
