#include "platform/Files.h"
#include "platform/Resources.h"
#include "products/Ids.h"
#include "products/SpecStandardStore.h"
#include "resources/WyvRes.h"
#include "support//Fixture.h"
#include "support/CodePage.h"
#include "support/Questions.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>

class SpecStandardTest : public testing::Test {
  protected:
    SpecStandardTest() { SetCurrentResources(WyvRes()); }

    static TSpecStandard MakeStandard(const std::string& unit, int precision, const std::string& passed,
                                      const std::string& failed = "") {
        TSpecStandard standard;
        standard.title = "Gold";
        standard.measurementUnit = unit;
        standard.precision = precision;
        standard.elementLimits = {{79, *standard.ParseLimits(passed), *standard.ParseLimits(failed)}};
        return standard;
    }

    const CTemporaryFolder m_folder;
};

TEST_F(SpecStandardTest, LimitsAreWrittenAsUsersReadThem) {
    const struct {
        const char* unit;
        int precision;
        const char* text;
        const char* shown; // none: refused
    } cases[] = {
        {"%", 3, "<5", "< 5.000"},    {"%", 3, "> 2", "> 2.000"},
        {"%", 3, "2-100", "> 2.000"}, {"%", 3, "2", "2.000"},
        {"%", 3, "0", "0.000"},       {"%", 1, "1 ; 2-3 ;", "1.0; 2.0 - 3.0"},
        {"karat", 0, ">18", "> 18"},  {"mg/l", 0, "5-100", "5 - 100"},
        {"mg/l", 0, "", ""},          {"%", 999999, "2", "2.000000000000000"},
        {"%", 0, "< 2.5", "< 3"},     {"%", 1, "0.25-7", "0.3 - 7.0"},
        {"mg/l", 3, ">5", nullptr},   {"%", 3, "101", nullptr},
        {"%", 3, "1.5-1", nullptr},   {"%", 3, "-1", nullptr},
        {"%", 3, "nan", nullptr},     {"%", 3, "1-3; 2-4", nullptr},
        {"%", 1, "2 3", nullptr},     {"%", 1, "\u2264 0.5; 2.0\u20133.0", "< 0.5; 2.0 - 3.0"},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.text);
        TSpecStandard standard;
        standard.measurementUnit = entry.unit;
        standard.precision = entry.precision;
        const auto limits = standard.ParseLimits(entry.text);
        ASSERT_EQ(limits.has_value(), entry.shown != nullptr);
        if (limits) {
            EXPECT_EQ(standard.FormatLimits(*limits), entry.shown);
        }
    }
}

TEST_F(SpecStandardTest, VerdictFollowsTheShownValue) {
    using enum ELimitVerdict;
    const struct {
        const char* passed;
        const char* failed;
        int precision;
        double gold;
        ELimitVerdict verdict;
    } cases[] = {
        {"< 5", "> 5", 3, 5.0004, Passed},
        {"< 5", "> 5", 3, 5.0006, Failed},
        {"< 5", "> 7", 3, 6, Inconclusive},
        {"58.5", "", 1, 58.549, Passed},
        // A file may hold any precision: it must not let every sample pass.
        {"58.5", "< 58.5", 400, 40, Failed},
        {"58.5", "", 3, std::nan(""), Inconclusive},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.gold);
        const TSpecStandard standard = MakeStandard("%", entry.precision, entry.passed, entry.failed);
        EXPECT_EQ(standard.EvaluateSample({{47, 1, 0, false}, {79, entry.gold, 0, false}}).verdict, entry.verdict);
    }

    // The worst verdict is the sample's. Nobody knows of an element for which nobody has looked.
    TSpecStandard standard = MakeStandard("%", 2, "> 58.5", "< 58.5");
    standard.elementLimits.push_back({82, {{0, 0.05}}, {}});
    EXPECT_EQ(standard.EvaluateSample({{79, 60, 0, false}}).verdict, Inconclusive);
    EXPECT_EQ(standard.EvaluateSample({{79, 60, 0, false}, {82, 0, 0.02, true}}).verdict, Passed);
    EXPECT_EQ(standard.EvaluateSample({{79, 60, 0, false}, {82, 0.1, 0, false}}).verdict, Inconclusive);
    EXPECT_EQ(standard.EvaluateSample({{79, 50, 0, false}, {82, 0.1, 0, false}}).verdict, Failed);
    EXPECT_EQ(TSpecStandard().EvaluateSample({{79, 60, 0, false}}).verdict, Passed);

    const TComplianceTable table = standard.BuildComplianceTable(
        standard.EvaluateSample({{79, 60, 0.25, true}}), [](int32_t number) { return "#" + std::to_string(number); });
    ASSERT_EQ(table.rows.size(), 2u);
    EXPECT_EQ(table.rows[0].element, "#79");
    EXPECT_EQ(table.rows[0].value, "60.00 ± 0.25%");
    EXPECT_EQ(table.rows[1].value, "not measured");
    EXPECT_EQ(table.rows[1].passedLimits, "< 0.05");
    EXPECT_EQ(table.rows[1].marking, "inconclusive");
    EXPECT_EQ(table.sampleMarking, standard.markings[5]);
}

TEST_F(SpecStandardTest, AVerdictHoldsForAllThatTheContentMayBe) {
    using enum ELimitVerdict;
    const struct {
        const char* passed;
        const char* failed;
        double content;
        double uncertainty;
        ELimitVerdict verdict;
        const char* shown;
    } cases[] = {
        {"< 0.01", "> 0.01", 0, 0.026, Inconclusive, "< 0.026%"}, // twice the limit could be there
        {"< 0.01", "> 0.01", 0, 0.009, Passed, "< 0.009%"},
        {"< 0.01", "> 0.01", 0.02, 0.026, Inconclusive, "< 0.026%"},
        {"< 0.01", "> 0.01", 0.03, 0.026, Failed, "0.030 ± 0.026%"},
        {"> 75", "< 75", 0, 0.02, Failed, "< 0.020%"},
        {"> 75", "", 0, 0.02, Inconclusive, "< 0.020%"},
        {"< 0.01; 0.01 - 0.03", "> 0.03", 0, 0.026, Passed, "< 0.026%"}, // the two touch
        {"< 0.01; 0.02 - 0.03", "> 0.03", 0, 0.026, Inconclusive, "< 0.026%"},
        {"< 1", "> 1", 0, 0.0001, Passed, "< 0.001%"},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.passed);
        const TSpecStandard standard = MakeStandard("%", 3, entry.passed, entry.failed);
        const TSampleCompliance check = standard.EvaluateSample({{79, entry.content, entry.uncertainty, true}});
        EXPECT_EQ(check.verdict, entry.verdict);
        EXPECT_EQ(standard.BuildComplianceTable(check, [](int32_t) { return ""; }).rows[0].value, entry.shown);
    }
}

TEST_F(SpecStandardTest, FilesKeepStandardsAndNothingElse) {
    const auto path = m_folder / "gold.std";
    TSpecStandard standard = MakeStandard("‰", 2, "> 585", "< 585");
    standard.markings[0] = "in Ordnung";
    standard.elementLimits.push_back({82, {{1.234, 5}}, {}});
    ASSERT_TRUE(WriteStandardFile(path, standard));
    const auto read = ReadStandardFile(path);
    ASSERT_TRUE(read);
    standard.elementLimits[1].passed[0].low = 1.23; // as shown
    EXPECT_EQ(*read, standard);

    const std::string good = *ReadWholeFile(path);
    const auto readBytes = [&](const std::string& bytes) {
        std::filesystem::remove(path); // the system waits for the disk when a file is cut to nothing
        std::ofstream(path, std::ios::binary) << bytes;
        return ReadStandardFile(path).IsOk();
    };
    EXPECT_TRUE(readBytes(good + "more"));
    for (size_t size = 0; size < good.size(); size++)
        ASSERT_FALSE(readBytes(good.substr(0, size))) << size;
    // What a spoilt byte means is the file's affair: reading it stays within the file.
    for (size_t i = 0; i < good.size(); i++) {
        std::string spoilt = good;
        spoilt[i] = static_cast<char>(~spoilt[i]);
        readBytes(spoilt);
    }

    // Elements that make no sense are left out, the rest stays.
    CPropertyStore store;
    standard.WriteToStore(store);
    store.SetInt("Elements", "atomic0", 105);
    store.SetString("Elements", "failedIntervals1", "1-2");
    store.SetInt("Elements", "atomic2", 29);
    EXPECT_EQ(TSpecStandard::ReadFromStore(store)->elementLimits, (std::vector<TElementLimits>{{29, {}, {}}}));
}

class SpecStandardStoreTest : public SpecStandardTest {
  protected:
    std::vector<std::string> Files() {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(m_path))
            names.push_back(entry.path().filename().string());
        std::ranges::sort(names);
        return names;
    }

    const std::filesystem::path m_path = m_folder / "Standards";
    CSpecStandardStore m_store{m_path};
    CScriptedQuestions m_questions;
};

TEST_F(SpecStandardStoreTest, TitlesOfEveryScriptAreReadBack) {
    for (const int codePage : {1250, 1251, 1252, 1253}) {
        const CCodePage page(codePage);
        for (const char* title : {"Золото 585", "Χρυσός", "Größe", "黄金"}) {
            const int index = m_store.AddStandard();
            ASSERT_TRUE(m_store.RenameStandard(index, std::to_string(codePage) + title));
            m_store.SaveStandardsFolder(m_questions);
            CSpecStandardStore again(m_path);
            again.LoadStandardsFolder(m_questions);
            EXPECT_GE(again.FindByTitle(std::to_string(codePage) + title), 0) << codePage << title;
        }
    }
}

// As earlier versions left them. Products know their standard by its title.
TEST_F(SpecStandardStoreTest, ADamagedTitleStaysThatOfItsStandard) {
    for (const int element : {29, 79}) {
        TSpecStandard standard;
        standard.title = "????? 585";
        standard.elementLimits = {{element, {}, {}}};
        std::filesystem::create_directories(m_path);
        ASSERT_TRUE(WriteStandardFile(m_path / SafeFormat("%d.std", element), standard));
    }
    const auto elementOf = [&](const CSpecStandardStore& store, const std::string& title) {
        const int index = store.FindByTitle(title);
        return index < 0 ? 0 : store.Entries()[index].standard.elementLimits.at(0).number;
    };
    m_store.LoadStandardsFolder(m_questions);
    const std::string first = m_store.Entries()[0].standard.title;
    const std::string second = m_store.Entries()[1].standard.title;
    EXPECT_EQ(elementOf(m_store, second), 79);
    ASSERT_TRUE(m_store.DeleteStandard(0));
    m_store.SaveStandardsFolder(m_questions);

    CSpecStandardStore next(m_path);
    next.LoadStandardsFolder(m_questions);
    EXPECT_EQ(elementOf(next, second), 79);
    EXPECT_EQ(elementOf(next, first), 0);
}

TEST_F(SpecStandardStoreTest, FilesFollowTheTitles) {
    m_store.SaveStandardsFolder(m_questions);
    EXPECT_FALSE(std::filesystem::exists(m_path));

    ASSERT_EQ(m_store.AddStandard(), 0);
    ASSERT_EQ(m_store.AddStandard(), 1);
    EXPECT_EQ(m_store.Entries()[1].standard.title, "Standard 2");
    ASSERT_TRUE(m_store.RenameStandard(0, "Gold/585"));
    ASSERT_TRUE(m_store.RenameStandard(1, "Gold 585"));
    m_store.SaveStandardsFolder(m_questions);
    EXPECT_EQ(Files(), (std::vector<std::string>{"Gold_585 (2).std", "Gold_585.std"}));

    // An unchanged title keeps its file, another one moves it.
    ASSERT_TRUE(m_store.ReplaceStandard(0, m_store.Entries()[0].standard));
    ASSERT_TRUE(m_store.RenameStandard(1, "Золото"));
    m_store.SaveStandardsFolder(m_questions);
    EXPECT_EQ(Files(), (std::vector<std::string>{"Gold_585.std", "Золото.std"}));

    // Put back, a copy undoes what was not saved.
    const CSpecStandardStore before = m_store;
    ASSERT_TRUE(m_store.DeleteStandard(0));
    m_store = before;
    m_store.SaveStandardsFolder(m_questions);
    EXPECT_EQ(Files().size(), 2u);
    ASSERT_TRUE(m_store.DeleteStandard(0));
    m_store.SaveStandardsFolder(m_questions);
    EXPECT_EQ(Files(), (std::vector<std::string>{"Золото.std"}));
    EXPECT_TRUE(m_questions.told.empty());
}

TEST_F(SpecStandardStoreTest, RefusesWhatWouldMixStandardsUp) {
    m_store.AddStandard();
    m_store.AddStandard();
    ASSERT_TRUE(m_store.RenameStandard(0, "Gold"));
    m_store.SaveStandardsFolder(m_questions);
    std::filesystem::permissions(m_path / "Gold.std", std::filesystem::perms::owner_read);

    CSpecStandardStore store(m_path);
    ASSERT_TRUE(ReplaceWholeFile(m_path / "Broken.std", "nothing"));
    store.LoadStandardsFolder(m_questions);
    ASSERT_EQ(m_questions.told.size(), 1u);
    EXPECT_EQ(m_questions.told[0], IDS_SPEC_STANDARD_NOT_READ);
    store.SortByTitle();
    ASSERT_EQ(store.Entries().size(), 2u);

    EXPECT_EQ(store.RenameStandard(0, "Silver").Error().text, LoadText(IDS_SPEC_STANDARD_NOT_CHANGEABLE));
    EXPECT_EQ(store.DeleteStandard(0).Error().text, LoadText(IDS_SPEC_STANDARD_NOT_DELETABLE));
    EXPECT_EQ(store.RenameStandard(1, " - ").Error().text, LoadText(IDS_SPEC_STANDARD_TITLE_EMPTY));
    EXPECT_EQ(store.RenameStandard(1, "GOLD").Error().text, LoadText(IDS_SPEC_STANDARD_TITLE_TAKEN));
    EXPECT_FALSE(store.RenameStandard(2, "Silver"));
    EXPECT_TRUE(store.RenameStandard(1, "STANDARD 2"));

    CPropertyStore product;
    EXPECT_EQ(store.GetReportStandard(product), nullptr);
    store.SelectReportStandard(store.Entries()[0].standard.title, product);
    EXPECT_EQ(store.GetReportStandard(product), &store.Entries()[0].standard);
}

TEST_F(SpecStandardStoreTest, WhatCannotBeDeletedIsTriedAgain) {
    m_store.AddStandard();
    m_store.SaveStandardsFolder(m_questions);
    const auto path = m_store.Entries()[0].filePath;
    ASSERT_TRUE(m_store.DeleteStandard(0));
    // A folder with something in it stands for a file that the system holds.
    std::filesystem::remove(path);
    std::filesystem::create_directories(path / "held");

    m_store.SaveStandardsFolder(m_questions);
    ASSERT_EQ(m_questions.told.size(), 1u);
    EXPECT_EQ(m_questions.told[0], IDS_SPEC_STANDARD_NOT_STORED);
    std::filesystem::remove(path / "held");
    m_store.SaveStandardsFolder(m_questions);
    EXPECT_EQ(m_questions.told.size(), 1u);
    EXPECT_FALSE(std::filesystem::exists(path));
}
