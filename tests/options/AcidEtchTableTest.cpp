#include "support/TestApplication.h"

#include "common/TextFiles.h"
#include "options/AcidEtchTable.h"
#include "platform/Files.h"
#include "resources/WyvRes.h"
#include "xraydata/Symbols.h"

class AcidEtchFileTest : public testing::Test {
  protected:
    TResult<TAcidEtchImport> Import(const std::string& text) {
        EXPECT_TRUE(WriteUtf16LeFile(path, text));
        return LoadAcidEtchFile(path);
    }

    CTestApplication app{WyvRes()};
    std::filesystem::path path = app.Folder() / "etch.txt";
};

TEST_F(AcidEtchFileTest, WhatIsExportedComesBack) {
    const TAcidEtchCorrections tables[] = {
        {},
        {{47, false, {{"a=b", {0.1, 0.2}, {0.3, 0.4}}}},
         {79, true, {{"585", {0.5, 0.6}, {0.52, 0.62}}, {"750", {}, {}}}}},
    };
    for (const TAcidEtchCorrections& table : tables) {
        ASSERT_TRUE(SaveAcidEtchFile(path, table));
        const TResult<TAcidEtchImport> loaded = LoadAcidEtchFile(path);
        ASSERT_TRUE(loaded) << loaded.Error().text;
        EXPECT_EQ(loaded->table, table);
    }
    EXPECT_FALSE(SaveAcidEtchFile(app.Folder() / "no folder" / "etch.txt", {}));
}

TEST_F(AcidEtchFileTest, ImportIgnoresCaseAndOtherLinesAndSorts) {
    const TResult<TAcidEtchImport> loaded = Import("Title=Gold\r\n"
                                                   "special.auetchcorrection.use=TRUE\r\n"
                                                   "special.auetchcorrection.b.from.min=0.1\r\n"
                                                   "special.auetchcorrection.no start.to.min=0.1\r\n"
                                                   "Special.AuEtchCorrection.C very long name.From.Min=0.2\r\n"
                                                   "Special.AuEtchCorrection.C very long name.To.Max=0.3\r\n"
                                                   "Special.XxEtchCorrection.a.From.Min=0.4\r\n"
                                                   "Special.AgEtchCorrection.Use=1\r\n"
                                                   "Special.AgEtchCorrection.a.From.Min=0.5");
    ASSERT_TRUE(loaded);
    const TAcidEtchCorrections expected = {{47, true, {{"a", {0.5, 0}, {}}}},
                                           {79, true, {{"C very long", {0.2, 0}, {0, 0.3}}, {"b", {0.1, 0}, {}}}}};
    EXPECT_EQ(loaded->table, expected);
}

TEST_F(AcidEtchFileTest, ForeignFilesAndUnreadableValuesAreRefused) {
    const std::string range = "Special.AuEtchCorrection.Std.From.Min=0.5\r\n";
    for (const std::string& text :
         {std::string("Dear Sir,\r\n"), std::string("Special.EtchCorrection."), std::string("EtchCorrection.Special."),
          range + "Special.AuEtchCorrection.Std.To.Min=0,52", range + "Special.AuEtchCorrection.Std.To.Min",
          range + "Special.AuEtchCorrection.Use=yes"}) {
        const TResult<TAcidEtchImport> loaded = Import(text);
        ASSERT_FALSE(loaded) << text;
        EXPECT_NE(loaded.Error().text.find(path.string() + "\" could not be read"), std::string::npos);
    }
    EXPECT_FALSE(LoadAcidEtchFile(app.Folder() / "missing.txt"));
}

TEST_F(AcidEtchFileTest, TooManyRangesAreRefusedAndTooManyMetalsLeftOut) {
    const auto lines = [](int metals, int ranges) {
        std::string text;
        for (int metal = metals; metal > 0; metal--)
            for (int range = 0; range < ranges; range++)
                text += SafeFormat("Special.%sEtchCorrection.%d.From.Min=0.5\r\n", ElementSymbol(20 + metal), range);
        return text;
    };
    EXPECT_FALSE(Import(lines(8, 12))->hasMoreMetals);
    EXPECT_NE(Import(lines(1, 13)).Error().text.find("more than 12 ranges"), std::string::npos);
    const TResult<TAcidEtchImport> loaded = Import(lines(9, 1));
    EXPECT_TRUE(loaded->hasMoreMetals);
    ASSERT_EQ(loaded->table.size(), 8u);
    EXPECT_EQ(loaded->table.back().Element, 28);
}

TEST(AcidEtchTable, NamesHoldElevenCharacters) {
    EXPECT_EQ(FitRangeName("Золото 585 проби"), "Золото 585 ");
}
