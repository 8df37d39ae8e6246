#include "platform/Text.h"

#include <gtest/gtest.h>

#include <limits>

TEST(CodePages, KeepTextsOfTheirLanguages) {
    struct TCase {
        int codePage;
        const char* text;
        const char* bytes;
    };
    const TCase cases[] = {
        {1250, "Łódź ‰", "\xA3\xF3\x64\x9F \x89"},
        {1251, "Проба № 5, ‰", "\xCF\xF0\xEE\xE1\xE0 \xB9 5, \x89"},
        {1252, "µm ± €", "\xB5m \xB1 \x80"},
        {1253, "Χρυσός", "\xD7\xF1\xF5\xF3\xFC\xF2"},
        {1254, "İş", "\xDD\xFE"},
    };
    for (const TCase& test : cases) {
        EXPECT_EQ(AnsiFromUtf8(test.text, test.codePage), test.bytes);
        EXPECT_EQ(Utf8FromAnsi(test.bytes, test.codePage), test.text);
    }
}

TEST(CodePages, KeepEveryByte) {
    std::string all;
    for (int byte = 0; byte < 256; byte++)
        all += static_cast<char>(byte);
    for (int codePage = 1250; codePage <= 1258; codePage++)
        EXPECT_EQ(AnsiFromUtf8(Utf8FromAnsi(all, codePage), codePage), all) << codePage;
}

TEST(CodePages, ReplaceWhatTheyLackAndCutBetweenCharacters) {
    EXPECT_EQ(AnsiFromUtf8("Проба ‰ 金\xFF.", 1252), "????? \x89 ??.");
    EXPECT_EQ(AnsiFromUtf8Limited("Проба", 3, 1251), "\xCF\xF0\xEE");
    EXPECT_EQ(AnsiFromUtf8("é", 12345), "\xE9");
}

TEST(CodePages, ZeroMeansTheUsersPage) {
    const int before = AnsiCodePage();
    SetAnsiCodePage(1251);
    EXPECT_EQ(AnsiFromUtf8("Ж"), "\xC6");
    EXPECT_EQ(Utf8FromAnsi("\xC6", 0), "Ж");
    SetAnsiCodePage(before);
}

TEST(Utf16, KeepsTextsAndReplacesWhatIsNone) {
    const std::string text = "Проба ‰ Ω 𝛼";
    EXPECT_EQ(Utf16FromUtf8(text), u"Проба ‰ Ω 𝛼");
    EXPECT_EQ(Utf8FromUtf16(Utf16FromUtf8(text)), text);
    EXPECT_EQ(Utf16LeBytes("Ж1"), std::string_view("\x16\x04"
                                                   "1\0",
                                                   4));
    EXPECT_EQ(Utf8FromUtf16LeBytes(Utf16LeBytes(text) + "x"), text);
    const char16_t lone[] = {u'a', 0xD835, u'b', 0xDEFC, 0};
    EXPECT_EQ(Utf8FromUtf16(lone), "a\uFFFDb\uFFFD");
    // Cut, overlong, a surrogate, beyond the last character.
    for (const char* damaged : {"\xD0", "\xE2\x82", "\xC0\xAF", "\xED\xA0\x80", "\xF4\x90\x80\x80", "\x80"})
        EXPECT_EQ(Utf8FromUtf16(Utf16FromUtf8(damaged)).substr(0, 3), "\uFFFD");
}

TEST(Text, CountsAndCutsCharacters) {
    EXPECT_EQ(CountCharacters("Жаб‰"), 4u);
    EXPECT_EQ(CutText("Жаб‰", 2), "Жа");
    EXPECT_EQ(CutText("Жаб", 10), "Жаб");
}

TEST(Text, ComparesWithoutRegardToCase) {
    EXPECT_EQ(ToLower("ЗОЛОТО Au ΧΡΥΣΌ"), "золото au χρυσό");
    EXPECT_EQ(ToUpper("золото au"), "ЗОЛОТО AU");
    EXPECT_TRUE(EqualNoCase("Проба\\Имя", "ПРОБА\\имя"));
    EXPECT_FALSE(EqualNoCase("Проба", "Проба1"));
    EXPECT_LT(CompareNoCase("Au", "auB"), 0);
    EXPECT_GT(CompareNoCase("b", "A"), 0);
    EXPECT_LT(CompareNoCase("z", "Ж"), 0);
}

TEST(SafeFormat, WritesAsPrintfDoes) {
    const double value = 1234.5678;
    struct TCase {
        std::string result;
        const char* expected;
    };
    const TCase cases[] = {
        {SafeFormat("%d|%5d|%-5d|%05d|%+d", 42, 42, 42, -42, 42), "42|   42|42   |-0042|+42"},
        {SafeFormat("%.*f|%lf|%8.2f|%-9.1lf|%.0f", 2, value, value, value, value, 2.5),
         "1234.57|1234.567800| 1234.57|1234.6   |2"},
        {SafeFormat("%e|%.11E|%.3e", value, value, 0.0), "1.234568e+03|1.23456780000E+03|0.000e+00"},
        {SafeFormat("%g|%.8g|%+.8g|%g", value, value, value, 1e-10), "1234.57|1234.5678|+1234.5678|1e-10"},
        {SafeFormat("%I64d|%lld|%u|%x|%04X|%#x", INT64_C(-5000000000), INT64_C(5000000000), -1, -1, 0xab, 255),
         "-5000000000|5000000000|4294967295|ffffffff|00AB|0xff"},
        {SafeFormat("%s|%6s|%-6s|%.2s|%c%c", "Жа", "Жа", "Жа", "Жаб", 'A', 0x416), "Жа|    Жа|Жа    |Жа|AЖ"},
        {SafeFormat("%.1f %% of %s", 99.95, std::string("Au")), "100.0 % of Au"},
        {SafeFormat("%.1f|%08.2f", -0.04, -3.14159), "-0.0|-0003.14"},
        {SafeFormat("%f", -std::numeric_limits<double>::infinity()), "-inf"},
    };
    for (const TCase& test : cases)
        EXPECT_EQ(test.result, test.expected);
    EXPECT_EQ(SafeFormat("%.1f", 1e300).size(), 303u);
}

TEST(SafeFormat, TakesArgumentsByNumber) {
    EXPECT_EQ(SafeFormat("%2 of %1%%: %1s", "Au", 5), "5 of Au%: Aus");
    EXPECT_EQ(SafeFormat("Cannot open %1.", "a%sb"), "Cannot open a%sb.");
}

TEST(SafeFormat, NeverReadsAMissingArgument) {
    EXPECT_EQ(SafeFormat("[%s|%d|%*.*f|%3|%c]"), "[||||]");
    EXPECT_EQ(SafeFormat("50 % of it, 10%"), "50 % of it, 10%");
    EXPECT_EQ(SafeFormat("%n %y %"), "%n %y %");
    EXPECT_EQ(SafeFormat("%99999999999d", 1).size(), 1000u);
}

TEST(SafeFormat, ConvertsArgumentsOfAnotherKind) {
    EXPECT_EQ(SafeFormat("%s %s %d %.1f %4d %.1f", 5, 0.1, 3.9, 2, "Au", "n/a"), "5 0.1 3 2.0   Au n/a");
}

TEST(Parsers, TakeTheNumberBeforeAUnit) {
    struct TCase {
        const char* text;
        double value;
    };
    for (const auto& [text, value] : {TCase{" +40 kV", 40}, {"-1.5e1x", -15}, {"1,5", 1}, {"kV", 0}, {"inf", 0}})
        EXPECT_EQ(LeadingNumber(text), value) << text;
}

TEST(Parsers, TakeWholeDecimalNumbersOnly) {
    EXPECT_EQ(ParseInt(" +42"), 42);
    EXPECT_EQ(ParseInt("99999999999"), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(ParseInt("-99999999999999999999"), std::numeric_limits<int32_t>::min());
    EXPECT_EQ(ParseDouble(" 2.5"), 2.5);
    EXPECT_EQ(ParseDouble("+.5e1"), 5.0);
    EXPECT_EQ(ParseDouble("4.9406564584124654e-324"), std::numeric_limits<double>::denorm_min());
    for (const char* text :
         {"", " ", "+", "+-1", "1.5x", "1,5", "4 ", "nan", "inf", "0x10", "1e400", "-1e999", "1e-400", "1e"}) {
        EXPECT_FALSE(ParseInt(text)) << text;
        EXPECT_FALSE(ParseDouble(text)) << text;
    }
}
