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
    EXPECT_EQ(Told(), Texts{170});

    const CTestHandheld handheld;
    EXPECT_TRUE(Found().empty());
    EXPECT_EQ(Told(), Texts{173});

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
