#include "common/TextLists.h"
#include "common/Csv.h"
#include "common/Sha256.h"
#include "common/TextSearch.h"

#include <QByteArray>
#include <gtest/gtest.h>

static constexpr size_t NONE = std::string_view::npos;

TEST(TextSearch, FindsWithoutRegardToCase) {
    struct TCase {
        const char* text;
        const char* part;
        size_t first, last;
    };
    for (const auto& [text, part, first, last] : {TCase{"xab.AB", "aB", 1, 4},
                                                  {"Проба ПРОБА", "проба", 0, 11},
                                                  {"abc", "", 0, 3},
                                                  {"ab", "abc", NONE, NONE},
                                                  {"", "a", NONE, NONE},
                                                  {"%NAME", "%name%", NONE, NONE}}) {
        EXPECT_EQ(FindNoCase(text, part), first) << text;
        EXPECT_EQ(ReverseFindNoCase(text, part), last) << text;
    }
    EXPECT_EQ(FindNoCase("abab", "ab", 1), 2u);
    EXPECT_EQ(FindNoCase("ab", "", 3), NONE);
    EXPECT_EQ(ReverseFindNoCase("abab", "ab", 1), 0u);
}

TEST(TextSearch, ReplacesEachOccurrenceOnce) {
    EXPECT_EQ(ReplaceAllNoCase("axbX", "x", "xx"), "axxbxx");
    EXPECT_EQ(ReplaceAllNoCase("Ім'я: [НАЗВА]", "[назва]", "‰"), "Ім'я: ‰");
    EXPECT_EQ(ReplaceAllNoCase("abc", "", "x"), "abc");
}

TEST(IniDocument, AnswersByTheFirstSectionAndKey) {
    const std::string document = "A=1\r\nk =no\r\n[S]\r\nk=v  \r\n\r\nK=second\r\n[Other]\nlast=a=b\n[s]\nlate=1";
    struct TCase {
        const char *section, *key;
        std::optional<std::string> value;
    };
    for (const auto& [section, key, value] : {TCase{"", "a", "1"},
                                              {"", "k", std::nullopt},
                                              {"s", "K", "v  "},
                                              {"S", "x", std::nullopt},
                                              {"S", "late", std::nullopt},
                                              {"other", "LAST", "a=b"},
                                              {"T", "k", std::nullopt}})
        EXPECT_EQ(GetIniValue(document, section, key), value) << section << ' ' << key;
}

TEST(TextLists, SplitWhatTheyJoined) {
    EXPECT_EQ(SplitStringList("a;,b", ";,"), (TStringList{"a", "", "b"}));
    EXPECT_EQ(SplitStringList(";a;", ";"), (TStringList{"", "a"}));
    EXPECT_EQ(JoinStringList({"a", "b"}, ';'), "a;b");
    for (const TStringList& list : {TStringList{}, {""}, {"a", ""}, {"", "", "b"}, {"a", "b"}})
        EXPECT_EQ(SplitStringList(JoinStringList(list, ';'), ";"), list);
    EXPECT_EQ(FindStringNoCase("ПРОБА", {"a", "проба"}), 1u);
    EXPECT_EQ(FindString("A", {"a"}), std::nullopt);
}

TEST(TextLists, GiveTokensFromTheEnd) {
    for (const char* text : {"a, b,,c", ",a b c, "}) {
        std::string_view rest = text;
        for (const char* token : {"c", "b", "a"})
            EXPECT_EQ(StrTokReverse(rest, ", "), token);
        EXPECT_EQ(StrTokReverse(rest, ", "), std::nullopt);
    }
    std::string_view commas = ",,";
    EXPECT_EQ(StrTokReverse(commas, ","), std::nullopt);
}

TEST(TextLists, JoinTheNamesThatFit) {
    const TStringList names = {"Alpha", "Beta", "Gamma", "Delta"};
    EXPECT_EQ(JoinNames(names, ", ", "...", 19), "Alpha, Beta, ...");
    EXPECT_EQ(JoinNames(names, ", ", "...", 26), "Alpha, Beta, Gamma, Delta");
    EXPECT_EQ(JoinNames({"Сталь"}, ", ", "...", 5), "Сталь");
    EXPECT_EQ(JoinNames({"Сталь"}, ", ", "...", 4), "...");
    EXPECT_EQ(JoinNames({}, ", ", "...", 0), "");
}

TEST(CompareNatural, OrdersNumbersByValue) {
    struct TCase {
        const char *a, *b;
        int order;
    };
    for (const auto& [a, b, order] : {TCase{"Sample2", "Sample10", -1},
                                      {"9x", "ax", -1},
                                      {"abc", "abd", -1},
                                      {"a", "a1", -1},
                                      {"", "a", -1},
                                      {"Zebra", "apple", -1},
                                      {"4006381333931", "40063813339310", -1},
                                      {"99999999999", "100000000000", -1},
                                      {"item007", "item7", 0},
                                      {"item000", "item0", 0},
                                      {"", "", 0}}) {
        const auto sign = [](int value) { return (value > 0) - (value < 0); };
        EXPECT_EQ(sign(CompareNatural(a, b)), order) << a << ' ' << b;
        EXPECT_EQ(sign(CompareNatural(b, a)), -order) << b << ' ' << a;
    }
}

static std::vector<std::string> Cells(std::string_view line, const TCsvFormat& format) {
    std::vector<std::string> texts;
    for (const TCsvCell& cell : CsvParseLine(line, format))
        texts.push_back(cell.text);
    return texts;
}

static const TCsvFormat SEMICOLONS{",", ";", "\r\n"};
static const TCsvFormat TABS{".", "\t", "\r\n"};

TEST(Csv, WritesCellsThatSpreadsheetsRead) {
    struct TCase {
        TCsvCell cell;
        const char* text;
    };
    for (const auto& [cell, text] : {TCase{{"plain 1,5"}, "plain 1,5"},
                                     {{"1;2"}, "\"1;2\""},
                                     {{"12", true}, "=\"12\""},
                                     {{"1;2", true}, "\"1;2\""},
                                     {{"a \"b\"", true}, "=\"a \"\"b\"\"\""},
                                     {{"a\r\nb"}, "\"a b\""}}) {
        EXPECT_EQ(CsvFormatCell(cell, SEMICOLONS), text);
        EXPECT_EQ(Cells(text, SEMICOLONS), std::vector{ReplaceAllNoCase(cell.text, "\r\n", " ")});
    }
}

TEST(Csv, ReadsCells) {
    using TTexts = std::vector<std::string>;
    EXPECT_EQ(Cells("a;;b;\r\n", SEMICOLONS), (TTexts{"a", "", "b"}));
    EXPECT_EQ(Cells("  x ; \"1;\"\"2\"\"\n\"", SEMICOLONS), (TTexts{"x ", "1;\"2\"\n"}));
    EXPECT_EQ(Cells(" \r\n", SEMICOLONS), TTexts{});
    // An empty cell stands between two tabs: the comment must not become the name.
    EXPECT_EQ(Cells("\t\t comment\r\n", TABS), (TTexts{"", "", "comment"}));
}

TEST(Sha256, GivesThePublishedDigest) {
    EXPECT_EQ(QByteArray::fromStdString(Sha256("abc")).toHex(),
              "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}
