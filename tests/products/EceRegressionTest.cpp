#include "products/EceRegression.h"

#include <gtest/gtest.h>

TEST(EceRegression, Keywords) {
    EXPECT_EQ(EceInputFromText("FPAOUTPUT"), EEceInput::FpaOutput);
    EXPECT_EQ(EceInputFromText(""), EEceInput::None);
    EXPECT_STREQ(EceInputText(EEceInput::None), "?");
    EXPECT_EQ(EceIntensityKindFromText("Windows"), EEceIntensityKind::None);
    EXPECT_STREQ(EceIntensityKindText(EEceIntensityKind::NetWindow), "NetWindow");
    EXPECT_EQ(EceNormalizationFromText("bgwindow"), EEceNormalization::BgWindow);
    EXPECT_EQ(EceNormalizationFromText(""), EEceNormalization::LiveTime);
    EXPECT_STREQ(EceNormalizationText(static_cast<EEceNormalization>(7)), "?");
}

TEST(EceRegression, NamesOfTerms) {
    const std::tuple<int32_t, int32_t, const char*> names[] = {
        {26, 0, "(Fe, 1)"}, {1, 29, "( H,Cu)"}, {0, 0, "( 1, 1)"}};
    for (const auto& [a, b, name] : names) {
        EXPECT_EQ(FormatEceCellName(a, b), name);
        EXPECT_EQ(ParseEceCellName(name), std::pair(a, b));
    }
    const std::pair<const char*, std::optional<std::pair<int32_t, int32_t>>> others[] = {
        {"{Fe,1}", std::pair(26, 0)}, {"fe LE cu", std::pair(26, 1)}, {"(LOI,1)", std::pair(-10, 0)},
        {"(Fe)", std::nullopt},       {"(Xx, 1)", std::nullopt},      {"(Fe, 2)", std::nullopt},
        {"", std::nullopt},
    };
    for (const auto& [name, inputs] : others)
        EXPECT_EQ(ParseEceCellName(name), inputs) << name;
}
