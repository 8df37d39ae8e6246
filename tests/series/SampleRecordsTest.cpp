#include "support/TestServices.h"

#include "series/Ids.h"
#include "series/PastedRows.h"
#include "series/SampleChanger.h"

using TNames = std::vector<std::string>;

class SampleRecordsTest : public testing::Test {
  protected:
    // A letter for each entry: waiting, current or measured.
    static TSampleRun MakeList(std::string_view states) {
        TSampleRun list;
        for (const char state : states) {
            list.Add("", "");
            list.samples.back().state = static_cast<ESampleState>(std::string_view("wcm").find(state));
        }
        return list;
    }
    TSampleChangerSetup MakeSetup(int positions, int unavailable = 0) {
        THardwareProfile profile;
        profile.chn = {.pos = positions, .unavail = unavailable};
        return LoadSampleChangerSettings(profile, app.Settings());
    }

    CTestServices app;
};

TEST_F(SampleRecordsTest, TheNextSampleIsTheUnfinishedOneOrFollowsTheLastMeasured) {
    const std::pair<const char*, size_t> cases[] = {{"www", 0}, {"mwmww", 3}, {"wwwmm", 0}, {"mwmm", 1}, {"wcmw", 1}};
    for (const auto& [states, expected] : cases) {
        TSampleRun list = MakeList(states);
        size_t proposed = SIZE_MAX;
        list.ChooseNextSample(app.Questions(), [&](size_t& index) { return proposed = index, ENextSample::Cancelled; });
        EXPECT_EQ(proposed, expected) << states;
        EXPECT_EQ(list.samples, MakeList(states).samples) << "a Cancel changes nothing";
    }
}

TEST_F(SampleRecordsTest, TheChosenSampleBecomesCurrentAndAFinishedListKeepsTheMeasuredOnes) {
    TSampleRun list = MakeList("mww");
    for (const size_t chosen : {2, 1}) {
        list.ChooseNextSample(app.Questions(), [&](size_t& index) { return index = chosen, ENextSample::Chosen; });
        EXPECT_EQ(list.Current(), &list.samples[chosen]);
        list.MarkCurrentDone();
    }
    EXPECT_EQ(list.ChooseNextSample(app.Questions(), {}), ENextSample::SeriesOver);
    EXPECT_EQ(app.Questions().told.at(0), IDS_SERIES_FINISHED);
    EXPECT_EQ(list.samples.size(), 3u);
    list = MakeList("mcw");
    list.ChooseNextSample(app.Questions(), [](size_t&) { return ENextSample::SeriesOver; });
    EXPECT_EQ(list.samples.size(), 1u);
}

TEST_F(SampleRecordsTest, ResultNamesAreUniqueEvenWhenTheFolderIsGone) {
    TSampleRun list;
    for (const char* name : {"A", "a", "A", "x/y", "", "..", "Ring 18.5"})
        list.Add(name, "");
    ASSERT_TRUE(ReplaceWholeFile(app.Folder() / "Ring 18.5.wyl", ""));
    for (const bool isThere : {true, false}) {
        list.options = {.SaveFolder = isThere ? app.Folder().Path() : app.Folder() / "gone", .Save = true};
        list.TakeResultNames();
        TNames names;
        for (const TRunSample& entry : list.samples)
            names.push_back(entry.resultName);
        EXPECT_EQ(names,
                  (TNames{"A", "a (2)", "A (3)", "x_y", "Sample", "__", isThere ? "Ring 18.5 (2)" : "Ring 18.5"}));
    }
}

TEST_F(SampleRecordsTest, TheChangerTakesItsOccupiedPositionsInTheirOrder) {
    TSampleChangerSetup setup = MakeSetup(8);
    for (const int position : {2, 7})
        setup.positions[position].occupied = true;
    TSampleRun run = setup.MakeRun();
    EXPECT_EQ(std::pair(run.Current()->number, run.DescribeProgress()), std::pair(3, std::string("Sample 1 of 2")));
    run.MarkCurrentDone();
    EXPECT_EQ(std::pair(run.Current()->number, run.DescribeProgress()), std::pair(8, std::string("Sample 2 of 2")));
    run.MarkCurrentDone();
    EXPECT_FALSE(run.Current());
}

TEST_F(SampleRecordsTest, TheSetUpIsStoredAndFitsTheInstrumentThatReadsIt) {
    EXPECT_EQ(MakeSetup(0).positions.size(), 2u);
    TSampleChangerSetup setup = MakeSetup(40);
    ASSERT_EQ(setup.positions.size(), 32u);
    setup.positions[1] = {.index = 1, .occupied = true, .name = "Ring", .comment = "gold"};
    setup.positions[2].occupied = true;
    setup.Run = {"/spectra", true, false, true};
    ASSERT_TRUE(SaveSampleChangerSettings(app.Settings(), setup));
    EXPECT_EQ(app.Settings().GetText("SampleChanger", "Name1"), "Ring");

    const TSampleChangerSetup read = MakeSetup(4, 0b100);
    EXPECT_EQ(read.MakeRun().samples, (std::vector<TRunSample>{{"Ring", "gold", 2}}));
    EXPECT_EQ(read.Run, setup.Run);
}

TEST_F(SampleRecordsTest, TemplatesNumberTheSeriesOfADay) {
    TSampleChangerSetup setup = MakeSetup(2);
    setup.Template = "%Y%m%d %s-%p";
    const auto secondName = [&] {
        ExpandSampleNameTemplate(setup, app.Settings());
        return setup.positions[1].name;
    };
    EXPECT_EQ(secondName(), TodayDateKey() + " 001-02");
    ASSERT_TRUE(TSampleChangerSetup::SaveNextSeriesIndex(app.Settings()));
    EXPECT_EQ(secondName(), TodayDateKey() + " 002-02");
    ASSERT_TRUE(app.Settings().SetText("SampleChanger", "SeriesDate", "20200101"));
    EXPECT_EQ(secondName(), TodayDateKey() + " 001-02");

    EXPECT_TRUE(IsNameFromTemplate("20200131 014-02", setup.Template, 1)) << "of another day";
    for (const char* typed : {"20200131 014-03", "20200131 014-02 again", "Ring", ""})
        EXPECT_FALSE(IsNameFromTemplate(typed, setup.Template, 1)) << typed;
}

TEST(PastedRows, KeepTheirLinesWhateverEndsThem) {
    const std::vector<TPastedRow> expected = {{"A", "first"}, {}, {"B", std::nullopt}, {}};
    for (const char* text : {"A\tfirst\tmore\n\nB", "A\tfirst\r\rB\r", "A\tfirst\r\n\r\nB\r\n\r\nC"})
        EXPECT_EQ(ParseClipboardRows(4, text), expected) << text;
}
