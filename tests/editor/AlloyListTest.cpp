#include "EditorFixture.h"

#include "support/CodePage.h"

#include "editor/AlloyExport.h"
#include "editor/DbReport.h"
#include "editor/FindAlloy.h"

using namespace Kez;

namespace {

class AlloyList : public CEditorTest {
  protected:
    void Open(const std::vector<TSample>& samples) {
        ASSERT_TRUE(m_db.Open(MakeFile("a.db", EDbType::Custom, samples)));
        m_list.SetModel(&m_db.Model());
    }

    std::string Names(auto isShown) const {
        std::string names;
        for (const TAlloyRow& row : m_list.Rows())
            if (isShown(row))
                names += row.alloy->name + " ";
        return names;
    }
    std::string Names() const {
        return Names([](const TAlloyRow&) { return true; });
    }

    COpenAlloysDb m_db{m_services};
    CAlloyListData m_list;
};

} // namespace

TEST_F(AlloyList, SortsByEveryColumn) {
    std::vector<TSample> samples = STEELS;
    samples.push_back({"brass", {{29, 0.6, 0.7}}});
    samples.push_back({"17-4", {{26, 0.7, 0.8}}, "B100", "Brazil"});
    Open(samples);
    const struct {
        int column;
        const char* upwards;
        const char* downwards;
    } cases[] = {
        {COLUMN_NAME, "1.4301 17-4 304 316 brass Spring ", "Spring brass 316 304 17-4 1.4301 "},
        {COLUMN_STANDARDS, "brass Spring 304 316 17-4 1.4301 ", "1.4301 17-4 316 304 Spring brass "},
        {COLUMN_COUNTRIES, "brass Spring 17-4 1.4301 304 316 ", "316 304 1.4301 17-4 Spring brass "},
        {COLUMN_COMPOSITION, "Spring 316 1.4301 304 brass 17-4 ", "17-4 brass 304 1.4301 316 Spring "},
    };
    for (const auto& row : cases) {
        m_list.Sort(row.column, 1);
        EXPECT_EQ(Names(), row.upwards) << row.column;
        m_list.Sort(row.column, -1);
        EXPECT_EQ(Names(), row.downwards) << row.column;
    }
    m_list.SetModel(nullptr);
    EXPECT_TRUE(m_list.Sort(COLUMN_STANDARDS, 1).empty()) << "no database is open";
}

TEST_F(AlloyList, LongTextsAreCut) {
    Open(STEELS);
    Alloy& alloy = *m_db.Model().alloys.FindByName("304");
    alloy.description = "two\r\nlines";
    m_list.UpdateStandards();
    const int row = m_list.FindRow(&alloy);
    EXPECT_EQ(m_list.GetItemText(row, COLUMN_DESCRIPTION), "two lines");
    EXPECT_EQ(m_list.GetItemText(row, COLUMN_COMPOSITION), "Cr: 18 - 20, Fe: 65 - 75, Ni: 8 - 10.5");
    EXPECT_EQ(m_list.GetItemText(row, COLUMN_COUNTRIES), "USA");

    alloy.description.clear();
    for (int i = 0; i < 300; i++)
        alloy.description += "д";
    alloy.elements.clear();
    for (const auto& element : m_db.Model().elements)
        alloy.elements.push_back({element.get(), 0.001, 0.002});
    m_list.UpdateStandards();
    const std::string description = m_list.GetItemText(row, COLUMN_DESCRIPTION);
    EXPECT_EQ(description, alloy.description.substr(0, 2 * 252) + "...");
    const std::string composition = m_list.GetItemText(row, COLUMN_COMPOSITION);
    EXPECT_TRUE(composition.ends_with("0.2, ...") && composition.size() <= 255) << composition;
}

TEST_F(AlloyList, FindsByTextAndByComposition) {
    Open({{"AISI 304", {{26, 0.65, 0.75}, {28, 0.08, 0.1}}, "A240", "USA"},
          {"304L", {{26, 0.6, 0.6}}},
          {"304", {{26, 0.7, 0.8}}, "EN 10088", "EU"}});
    m_db.Model().alloys.begin()[1]->description = "low carbon";
    using TFind = TFindAlloySettings;
    const std::pair<TFind, const char*> cases[] = {
        {{.text = "304"}, "AISI 304 304L 304 "},
        {{.text = "aisi 304", .wholeText = true}, "AISI 304 "},
        {{.text = "carbon"}, ""},
        {{.text = "CARBON", .inDescriptions = true}, "304L "},
        {{.text = "fe: 60", .inCompositions = true}, "304L "},
        {{.text = "en", .inStandards = true}, "304 "},
        {{.text = "us", .inNames = false, .inCountries = true}, "AISI 304 "},
        // 60 to 70 %: ranges that only touch do not overlap.
        {{.byComposition = true, .conditions = {{26, 0.6, 0.7}}}, "AISI 304 304L "},
        {{.byComposition = true, .conditions = {{26, 0.6, 0.9}, {28, 0, 0.09}}}, "AISI 304 "},
        {{.byComposition = true, .conditions = {{29, 0, 1}}}, ""},
    };
    CSettings settings(m_folder / "settings", CSettings::MAIN_ROOT);
    for (const auto& [find, names] : cases) {
        EXPECT_TRUE(IsValid(find));
        StoreFindSettings(find, settings);
        const TFind stored = LoadFindSettings(settings);
        EXPECT_EQ(Names([&](const TAlloyRow& row) { return IsMatch(row, stored); }), names) << find.text;
    }
    EXPECT_FALSE(IsValid({}));
    EXPECT_FALSE(IsValid({.text = "a", .inNames = false}));
    EXPECT_FALSE(IsValid({.byComposition = true, .text = "a"}));
}

TEST_F(AlloyList, IsExportedAsItIsShown) {
    Open({{"сталь 3", {{26, 0.65, 0.75}}, "GOST \"380\"", "UA"}, {"0304", {{26, 0.7, 0.8}}}});
    m_list.Sort(COLUMN_NAME, -1);
    const std::filesystem::path file = m_folder / "a.csv";
    const std::string text = "Сплав,Стандарт,Країна,Склад,Опис\r\n"
                             "сталь 3,\"GOST \"\"380\"\"\",UA,Fe: 65 - 75,\r\n"
                             "=\"0304\",,,Fe: 70 - 80,\r\n";
    const CCodePage cyrillic(1251); // which has all of these letters
    ASSERT_TRUE(ExportAlloys(m_list, file));
    EXPECT_EQ(*ReadWholeFile(file), "\uFEFF" + text);
    EXPECT_EQ(ExportAlloys(m_list, m_folder / "none/a.csv").Error().code, ERROR_FOLDER_MISSING);
}

TEST_F(AlloyList, AReportTellsOfTheDatabase) {
    Open(STEELS);
    m_db.Model().header.properties = {{"Type", "custom"}, {"Author", "me"}};
    ASSERT_TRUE(m_db.NewAlloy());
    std::string report = BuildDbPropertiesReport(m_db);
    report = report.substr(0, report.rfind(':'));
    EXPECT_EQ(report, "ВЛАСТИВОСТІ БД\n\n    Type: custom\n    Author: me\n\n"
                      "ДОЗВОЛИ\n\n    Зміни: дозволені\n    Оптимізація: автоматична, перед збереженням\n\n"
                      "СТАТИСТИКА\n\n    Сплави: 5\n    Стандарти: 2\n    Країни: 2\n    Розмір");

    static constexpr std::pair<int64_t, const char*> SIZES[] = {
        {0, "0 bytes"},        {999, "999 bytes"},      {1000, "0.98 KB"},
        {10240, "10.0 KB"},    {1023999, "1000 KB"},    {1024000, "0.98 MB"},
        {104857600, "100 MB"}, {1048576000, "0.98 GB"}, {5368709120, "5.00 GB"},
    };
    for (const auto& [bytes, text] : SIZES)
        EXPECT_EQ(FormatByteCount(bytes), text);
}
