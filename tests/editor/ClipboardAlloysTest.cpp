#include "EditorFixture.h"

#include "editor/ClipboardAlloys.h"

using namespace Kez;

namespace {

class ClipboardAlloys : public CEditorTest {
  protected:
    ClipboardAlloys() {
        EXPECT_TRUE(m_from.Open(MakeFile("from.db")));
        EXPECT_TRUE(m_to.Open(MakeFile("to.db", EDbType::Custom, {})));
    }

    std::string Copy(const std::vector<const char*>& names) {
        std::vector<Alloy*> alloys;
        for (const char* name : names)
            alloys.push_back(m_from.Model().alloys.FindByName(name));
        return WriteClipboardAlloys(m_from.Model(), alloys);
    }

    static std::string Names(const std::vector<Alloy*>& alloys) {
        std::string names;
        for (const Alloy* alloy : alloys)
            names += alloy->name + " ";
        return names;
    }

    static std::string Record(std::string_view name, std::string_view elements) {
        return SafeFormat("<•ALLOY•><•NAME•>%s</•NAME•><•ELEMENTS•>%s</•ELEMENTS•></•ALLOY•>", name, elements);
    }
    static std::string Data(std::string_view records) {
        return SafeFormat("<•kezdata•><•KEZALLOYS•>%s</•KEZALLOYS•></•kezdata•>", records);
    }

    COpenAlloysDb m_from{m_services};
    COpenAlloysDb m_to{m_services};
};

} // namespace

TEST_F(ClipboardAlloys, HaveTheFormThatOtherEditorsRead) {
    EXPECT_EQ(Copy({"316"}), "<•KEZDATA•>\r\n"
                             "\r\n"
                             "<•KEZSTANDARDS•>\r\n"
                             "<•STANDARD•>\r\n"
                             "\t<•NAME•>A240</•NAME•>\r\n"
                             "\t<•DESCR•></•DESCR•>\r\n"
                             "\t<•COUNTRY•>USA</•COUNTRY•>\r\n"
                             "</•STANDARD•>\r\n"
                             "</•KEZSTANDARDS•>\r\n"
                             "\r\n"
                             "<•KEZALLOYS•>\r\n"
                             "<•ALLOY•>\r\n"
                             "\t<•NAME•>316</•NAME•>\r\n"
                             "\t<•DESCR•></•DESCR•>\r\n"
                             "\t<•ELEMENTS•>\r\n"
                             "\t\t<•ELEMENT•>Cr: 16 - 18</•ELEMENT•>\r\n"
                             "\t\t<•ELEMENT•>Fe: 60</•ELEMENT•>\r\n"
                             "\t\t<•ELEMENT•>Mo: 2 - 3</•ELEMENT•>\r\n"
                             "\t</•ELEMENTS•>\r\n"
                             "\t<•STANDARDS•>\r\n"
                             "\t\t<•STANDARD•>A240</•STANDARD•>\r\n"
                             "\t</•STANDARDS•>\r\n"
                             "</•ALLOY•>\r\n"
                             "</•KEZALLOYS•>\r\n"
                             "\r\n"
                             "</•KEZDATA•>\r\n");
}

TEST_F(ClipboardAlloys, CarryEverythingToAnotherDatabase) {
    const TPastedAlloys pasted = ReadClipboardAlloys(m_to, Copy({"Spring", "1.4301", "316", "304"}));
    EXPECT_EQ(Names(pasted.added), "Spring 1.4301 316 304 ");
    EXPECT_TRUE(pasted.replaced.empty());
    EXPECT_EQ(Describe(m_to.Model()), Describe(m_from.Model()));
    EXPECT_EQ(DescribeFile(m_to.ModelPath()), Describe(m_from.Model()));
}

TEST_F(ClipboardAlloys, ReplaceOnlyWhenTheUserSaysSo) {
    const std::string text = Copy({"316", "304"});
    const std::string before = Describe(m_from.Model());
    static constexpr std::pair<EAnswer, const char*> CASES[] = {
        {EAnswer::No, ""}, {EAnswer::Cancel, ""}, {EAnswer::Yes, "316 304 "}};
    for (const auto& [answer, replaced] : CASES) {
        m_questions.answers = {{IDS_ASK_REPLACE_ALLOYS, {answer}}};
        const TPastedAlloys pasted = ReadClipboardAlloys(m_from, text);
        EXPECT_EQ(Names(pasted.replaced), replaced);
        EXPECT_TRUE(pasted.added.empty());
        EXPECT_EQ(Describe(m_from.Model()), before) << "each is replaced by itself";
        EXPECT_EQ(DescribeFile(m_from.ModelPath()), before);
    }

    // The second of one name finds the first, which is not replaced again.
    m_questions.answers = {{IDS_ASK_REPLACE_ALLOYS, {EAnswer::Yes}}};
    const TPastedAlloys pasted = ReadClipboardAlloys(
        m_to, Data(Record("A", "<•ELEMENT•>Fe: 1</•ELEMENT•>") + Record("a", "<•ELEMENT•>Fe: 2</•ELEMENT•>")));
    EXPECT_EQ(Names(pasted.added) + Names(pasted.replaced), "A ");
}

TEST_F(ClipboardAlloys, WhatIsWrongIsLeftOut) {
    const std::string good = Record("good", "<•ELEMENT•>Fe: 60 - 70</•ELEMENT•>");
    const struct {
        std::string text;
        int message;
        const char* added;
    } cases[] = {
        {"", IDS_CLIPBOARD_HAS_NO_ALLOYS, ""},
        {"<•KEZDATA•>" + good, IDS_CLIPBOARD_HAS_NO_ALLOYS, ""},
        {Data(good + Record("", "")), IDS_CLIPBOARD_HAS_BAD_ALLOYS, "good "},
        {Data("<•ALLOY•><•NAME•>no elements</•NAME•></•ALLOY•>" + good), IDS_CLIPBOARD_HAS_BAD_ALLOYS, "good "},
        {Data(Record("unknown", "<•ELEMENT•>Xx: 1</•ELEMENT•>") + good), IDS_CLIPBOARD_HAS_BAD_ALLOYS, "good "},
        {Data(Record("twice", "<•ELEMENT•>Fe: 1</•ELEMENT•><•ELEMENT•>Fe: 2</•ELEMENT•>") + good),
         IDS_CLIPBOARD_HAS_BAD_ALLOYS, "good "},
        {Data(good + "<•ALLOY•><•NAME•>cut"), 0, "good "},
    };
    for (const auto& row : cases) {
        const TPastedAlloys pasted = ReadClipboardAlloys(m_to, row.text);
        EXPECT_EQ(Names(pasted.added), row.added) << row.text;
        EXPECT_EQ(Told(), row.message ? Texts{row.message} : Texts()) << row.text;
        ASSERT_TRUE(m_to.DeleteAlloys(pasted.added)) << "later writes do not fail";
    }
}

TEST_F(ClipboardAlloys, AFailedWritePastesNothing) {
    const std::string before = Describe(m_to.Model());
    {
        const CBrokenTable broken(m_to.ModelPath(), "INSERT ON StandardsAlloys");
        const TPastedAlloys pasted = ReadClipboardAlloys(m_to, Copy({"Spring", "304"}));
        EXPECT_TRUE(pasted.added.empty());
    }
    EXPECT_EQ(Told(), Texts{IDS_DB_NOT_CHANGED});
    EXPECT_EQ(Describe(m_to.Model()), before);
    EXPECT_EQ(DescribeFile(m_to.ModelPath()), before);
    EXPECT_EQ(ReadClipboardAlloys(m_to, Copy({"304"})).added.size(), 1u);
}
