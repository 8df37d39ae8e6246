#include "xraydata/ElementSelection.h"

#include <gtest/gtest.h>

TEST(ElementSelection, ReadsListsOfSymbols) {
    const std::pair<const char*, std::optional<TElementList>> cases[] = {
        {"", TElementList{}},
        {"Fe, Fe, Cr", TElementList{26, 24}},
        {" fe2O3;cu", TElementList{26, 8, 29}},
        {"LE LOI", TElementList{1, -10}},
        {"Fe, Xx", std::nullopt},
        {"\u0410u", std::nullopt}, // with a Cyrillic letter
        {"Fe,\u00A0Cr", TElementList{26, 24}},
        {"FeFeFeFeFeFeFeFeFeFe", std::nullopt},
    };
    for (const auto& [text, list] : cases)
        EXPECT_EQ(ParseElementList(text), list) << text;
    EXPECT_EQ(ParseElementList("Fe, Cr, Ni", 2), (TElementList{26, 24}));
}

TEST(ElementSelection, WritesListsOfSymbols) {
    const TElementList list{26, 24};
    EXPECT_EQ(FormatElementList({}), "");
    EXPECT_EQ(FormatElementList(list), "Fe, Cr");
    EXPECT_EQ(FormatElementList(list, "+"), "Fe+Cr");
}
