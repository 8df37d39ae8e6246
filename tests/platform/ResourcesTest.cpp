#include "platform/Resources.h"

#include <gtest/gtest.h>

TEST(Resources, FindTextsAndDataOfTheCurrentLibrary) {
    static constexpr TTextResource Texts[] = {{7, "Seven"}, {8, ""}};
    static constexpr TDataResource Data[] = {{"SQL", "ALLOYSDB_CREATE", "CREATE"}};
    static CResourceLibrary library;
    library.AddTexts(Texts);
    library.AddData(Data);
    SetCurrentResources(library);

    EXPECT_EQ(LoadText(7), "Seven");
    EXPECT_EQ(LoadText(9), "");
    EXPECT_TRUE(library.HasText(8));
    EXPECT_FALSE(library.HasText(9));
    EXPECT_EQ(library.Data("sql", "AlloysDb_Create"), "CREATE");
    EXPECT_EQ(library.Data("sql", "Other"), "");
    EXPECT_FALSE(library.HasDuplicates());

    static constexpr TTextResource Again[] = {{7, "Other"}};
    library.AddTexts(Again);
    EXPECT_TRUE(library.HasDuplicates());
    EXPECT_EQ(LoadText(7), "Seven");
}
