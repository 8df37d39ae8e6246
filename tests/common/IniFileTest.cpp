#include "common/IniFile.h"

#include "platform/Files.h"
#include "platform/Text.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

TEST(IniFile, ChangesKeysInPlaceAndKeepsTheRestInEachEncoding) {
    const std::string before = "; é\n[Other]\nKey=1\n[ main ]\r\n  key = \"a b\" \nEmpty=\nKey=second\n\n[Last]\nx";
    const std::string after = "; é\r\n[Other]\r\nKey=1\r\n[ main ]\r\n  key =2\r\nEmpty=\r\nKey=second\r\nNew=3\r\n\r\n"
                              "[Last]\r\nx\r\n[Added]\r\nKey=4\r\n";
    std::string (*const encodings[])(const std::string&) = {
        [](const std::string& text) { return AnsiFromUtf8(text); },
        [](const std::string& text) { return text; },
        [](const std::string& text) { return "\xEF\xBB\xBF" + text; },
        [](const std::string& text) { return "\xFF\xFE" + Utf16LeBytes(text); },
    };
    const CTemporaryFolder folder;
    EXPECT_FALSE(CIniFile::Load(folder / "a.ini"));
    EXPECT_TRUE(CIniFile::LoadOrBegin(folder / "a.ini"));
    for (const auto encode : encodings) {
        ASSERT_TRUE(ReplaceWholeFile(folder / "a.ini", encode(before)));
        CIniFile file = *CIniFile::Load(folder / "a.ini");
        EXPECT_EQ(file.Find("MAIN", "Key"), "a b");
        EXPECT_EQ(file.Find("Main", "Empty"), "");
        EXPECT_FALSE(file.Find("Last", "Key") || file.Find("None", "Key") || file.HasSection("None"));
        file.Set("Main", "Key", "2");
        file.Set("Main", "New", "3");
        file.Set("Added", "Key", "4");
        ASSERT_TRUE(file.Save(folder / "a.ini"));
        EXPECT_EQ(*ReadWholeFile(folder / "a.ini"), encode(after));
    }
}
