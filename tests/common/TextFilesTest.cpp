#include "common/TextFiles.h"
#include "support/CodePage.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

#include <vector>

using TLines = std::vector<std::string>;

static TLines Lines(CTextFileIn& file) {
    TLines lines;
    while (const std::optional<std::string> line = file.ReadLine())
        lines.push_back(*line);
    return lines;
}

TEST(TextFiles, HandOutLinesThatEndInCrLfOrLf) {
    const CTemporaryFolder folder;
    struct TCase {
        const char* text;
        TLines lines;
    };
    for (const auto& [text, lines] : {TCase{"", {}},
                                      {"x\r\n", {"x"}},
                                      {"x\r\n\r\ny", {"x", "", "y"}},
                                      {"a\nb\r\n\nc\n", {"a", "b", "", "c"}},
                                      {"a\rb\r", {"a\rb\r"}}}) {
        ASSERT_TRUE(ReplaceWholeFile(folder / "ansi", text));
        ASSERT_TRUE(ReplaceWholeFile(folder / "utf16", Utf16LeBytes(text))); // without its mark
        TResult<CTextFileIn> ansi = OpenTextFile(folder / "ansi");
        CUtf16LeFileIn utf16;
        ASSERT_TRUE(ansi);
        ASSERT_TRUE(utf16.Open(folder / "utf16"));
        EXPECT_EQ(Lines(*ansi), lines);
        EXPECT_EQ(Lines(utf16), lines);
    }
    ASSERT_TRUE(ReplaceWholeFile(folder / "utf16", Utf16LeBytes(std::string_view("x\r\n\0y", 5))));
    CUtf16LeFileIn ended;
    ASSERT_TRUE(ended.Open(folder / "utf16"));
    EXPECT_EQ(Lines(ended), TLines{"x"});

    EXPECT_EQ(OpenTextFile(folder / "missing").Error().code, ERROR_FILE_MISSING);
    CUtf16LeFileIn missing;
    EXPECT_EQ(missing.Open(folder / "missing").Error().code, ERROR_FILE_MISSING);
    EXPECT_FALSE(missing.ReadLine());
}

TEST(TextFiles, TakeUtf8BeforeTheirOwnEncoding) {
    const CTemporaryFolder folder;
    const CCodePage page(1252);
    const struct {
        std::string bytes;
        const char* ansi;  // as read by OpenTextFile, when the case is one for it
        const char* utf16; // the same for CUtf16LeFileIn
    } cases[] = {
        {"Müller", "Müller", "Müller"},
        {"\xEF\xBB\xBFMüller", "Müller", "Müller"},
        {"M\xFCller", "Müller", nullptr},
        {"\xC3\xBC \xC3", "Ã¼ Ã", nullptr},        // UTF-8 but for its last byte
        {Utf16LeBytes("Проба"), nullptr, "Проба"}, // these bytes are valid UTF-8 too
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(ReplaceWholeFile(folder / "list", c.bytes));
        CUtf16LeFileIn utf16;
        ASSERT_TRUE(utf16.Open(folder / "list"));
        EXPECT_TRUE(!c.ansi || OpenTextFile(folder / "list")->Text() == c.ansi) << c.ansi;
        EXPECT_TRUE(!c.utf16 || utf16.Text() == c.utf16) << utf16.Text();
    }
}

TEST(TextFiles, KeepLettersOfOtherScripts) {
    const CTemporaryFolder folder;
    struct TCase {
        int codePage;
        std::string text;
    };
    for (const auto& [codePage, text] :
         {TCase{1251, "Проба 585 ‰"}, {1253, "Χρυσός ‰"}, {1252, "µg/g ‰"}, {1252, "Проба Χρυσός"}}) {
        const CCodePage page(codePage);
        for (const auto write : {WriteAnsiFile, WriteUtf16LeFile}) {
            ASSERT_TRUE(write(folder / "list.tmp", text + "\r\nend"));
            TResult<CTextFileIn> read = OpenTextFile(folder / "list.tmp");
            ASSERT_TRUE(read);
            EXPECT_EQ(Lines(*read), (TLines{text, "end"}));
        }
        EXPECT_EQ(*ReadWholeFile(folder / "list.tmp"), "\xFF\xFE" + Utf16LeBytes(text + "\r\nend"));
    }
}
