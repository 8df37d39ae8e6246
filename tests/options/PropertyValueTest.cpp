#include "options/PropertyValue.h"

#include <gtest/gtest.h>

static const TChoices LETTERS = {{0, "Aa"}, {5, "Bb"}, {1, "Cc"}};

TEST(PropertyValue, TakesTheTextsOfItsKindAndStaysAsItWasByOthers) {
    const struct {
        TPropertyValue value;
        const char* shown;
        const char* typed;
        const char* shownThen;
        const char* refused;
    } cases[] = {
        {TPropertyValue(false), "false", "TRUE", "true", "1"},
        {TPropertyValue(false, LETTERS), "Aa", "bB", "Cc", "true"}, // every key but 0 is the flag 1
        {TPropertyValue(7), "7", " -12 ", "-12", "1.5"},
        {TPropertyValue(7, LETTERS), "?", "bb", "Bb", "5"},
        {TPropertyValue(2.0), "2", "0.750", "0.75", "2,5"},
    };
    for (auto [value, shown, typed, shownThen, refused] : cases) {
        EXPECT_FALSE(value.Parse(refused)) << refused;
        EXPECT_EQ(value.Format(), shown);
        EXPECT_TRUE(value.Parse(typed)) << typed;
        EXPECT_EQ(value.Format(), shownThen);
    }
    TPropertyValue text(std::string("a"));
    EXPECT_TRUE(text.Parse("A b "));
    EXPECT_EQ(text.Format(), "A b ");
}

TEST(PropertyValue, ItsOwnRoundedTextChangesNothing) {
    TPropertyValue value(0.12345678);
    ASSERT_TRUE(value.Parse("0.123457"));
    EXPECT_EQ(*value.As<double>(), 0.12345678);
}

TEST(PropertyValue, RealsAreEqualWithinATolerance) {
    EXPECT_TRUE(TPropertyValue(1.0).Equals(TPropertyValue(1 + 5e-9)));
    EXPECT_FALSE(TPropertyValue(1.0).Equals(TPropertyValue(1 + 2e-8)));
    EXPECT_FALSE(TPropertyValue(1.0).Equals(TPropertyValue(1)));
}

TEST(PropertyValue, ChoicesTakeTurns) {
    for (const auto& [text, next] : {std::pair("aa", "Bb"), {"Bb", "Cc"}, {"Cc", "Aa"}, {"other", "Aa"}})
        EXPECT_EQ(NextChoiceAfterText(LETTERS, text)->text, next);
    EXPECT_EQ(NextChoiceAfterText({}, "Aa"), nullptr);
}
