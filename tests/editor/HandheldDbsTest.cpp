#include "editor/HandheldDbs.h"
#include "EditorFixture.h"
#include "support/Handheld.h"

using namespace Kez;

class HandheldDbs : public CEditorTest {
  protected:
    std::vector<std::string> Found() {
        std::vector<std::string> result;
        for (const THandheldDb& db : FindHandheldDbs(m_questions))
            result.push_back(db.folder + " " + db.path);
        return result;
    }
};

TEST_F(HandheldDbs, AreFoundInTheFoldersOfItsPrograms) {
    EXPECT_TRUE(Found().empty());
    EXPECT_EQ(Told(), Texts{IDS_HANDHELD_NOT_CONNECTED});

    const CTestHandheld handheld;
    EXPECT_TRUE(Found().empty());
    EXPECT_EQ(Told(), Texts{IDS_HANDHELD_HAS_NO_DB});

    const std::string root = "\\Application Data\\Tornhale\\SpraxCe\\";
    for (const char* path :
         {"Gold\\Alloys\\Custom.db", "Steel\\Alloys\\Custom.DB", "Steel\\Alloys\\wyvstandardsamples.db",
          "Steel\\Alloys\\notes.txt", "Steel\\Alloys\\deeper\\x.db", "Steel\\x.db", "x.db"})
        handheld.WriteFile(root + path, "");
    EXPECT_EQ(Found(), (std::vector<std::string>{"Gold " + root + "Gold\\Alloys\\Custom.db",
                                                 "Steel " + root + "Steel\\Alloys\\Custom.DB"}));
    EXPECT_EQ(Told(), Texts());
}

TEST_F(HandheldDbs, HavePathsWithAMark) {
    const std::string path = "\\Application Data\\Сталь.db";
    EXPECT_EQ(ParseHandheldPath(MakeHandheldPath(path)), path);
    EXPECT_EQ(ParseHandheldPath("/home/user" / MakeHandheldPath(path)), path);
    // The letter before the colon ends with the byte that begins the mark in the code page.
    EXPECT_EQ(ParseHandheldPath("/home/Ю:/Сталь.db"), std::nullopt);
}

TEST_F(HandheldDbs, AreFetchedEditedAndBroughtBack) {
    CTestHandheld handheld;
    const std::string path = "\\Program Files\\Сталь.db";
    handheld.WriteFile(path, *ReadWholeFile(MakeFile("a.db", EDbType::System)));
    const std::string before = DescribeFile(handheld.Local(path));

    COpenAlloysDb db(m_services);
    ASSERT_TRUE(db.Open(MakeHandheldPath(path)));
    ASSERT_TRUE(db.DeleteAlloys({db.Model().alloys.FindByName("304")})) << "writable whatever its type";
    EXPECT_EQ(DescribeFile(handheld.Local(path)), before);
    handheld.Unplug();
    EXPECT_FALSE(db.Save());
    EXPECT_EQ(Told(), Texts{IDS_HANDHELD_NOT_CONNECTED});
    handheld.Plug();
    ASSERT_TRUE(db.Save());
    EXPECT_EQ(DescribeFile(handheld.Local(path)), Describe(db.Model()));

    EXPECT_FALSE(COpenAlloysDb(m_services).Open(MakeHandheldPath("\\none.db")));
    EXPECT_EQ(Told(), Texts{IDS_HANDHELD_DB_NOT_FETCHED});
    std::filesystem::remove_all(handheld.Local("\\Program Files"));
    EXPECT_FALSE(db.Save());
    EXPECT_EQ(Told(), Texts{IDS_HANDHELD_DB_NOT_SAVED});
}
