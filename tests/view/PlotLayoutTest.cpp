#include "view/Overview.h"

#include "platform/Text.h"

#include <gtest/gtest.h>

#include <cmath>

using TTexts = std::vector<std::string>;

// Letters of 7 by 14 pixels; a tail is 6 by 12.
static QSize Measure(EPlotFont font, const std::string& text) {
    return font == EPlotFont::LabelTail ? QSize(6, 12) : QSize(7 * static_cast<int>(text.size()), 14);
}

// 2,048 channels of 10 eV that begin with the given values.
static TPlot MakePlot(std::vector<double> values, bool logarithmic = false, QSize size = {1064, 434}) {
    TPlot plot{{.channels = 2048, .calibration = {{0, 0.01, 0}, {0.1, 0, 0}}, .isEmpty = false}};
    values.resize(2048);
    plot.content.own = {values, values};
    plot.settings = {.logScale = logarithmic, .showLabels = true, .showScale = true, .showGrid = true};
    plot.viewport.SetChannelCount(2048);
    plot.viewport.Resize(size);
    return plot;
}

static TPlotLayout LayOut(TPlot& plot) {
    plot.all = ComputeExtremes(plot.content, {0, plot.content.channels - 1});
    plot.visible = ComputeExtremes(plot.content, plot.viewport.Visible());
    return LayOutWindow(plot, Measure);
}

static TTexts TextsOf(const std::vector<TAxisTick>& ticks) {
    TTexts texts;
    for (const TAxisTick& tick : ticks)
        texts.push_back(tick.text);
    return texts;
}

TEST(CountAxis, StepsAndDecimals) {
    const std::pair<double, double> steps[] = {{3.7, 2}, {0.37, 0.5}, {0.5, 0.5}, {0, 1e-5}, {4e10, 1e9}, {1, 1}};
    for (const auto& [value, step] : steps)
        EXPECT_EQ(RoundAxisStep(value), step) << value;
    EXPECT_EQ(AxisDecimals(1000, 0, 20, 400), 0);
    EXPECT_EQ(AxisDecimals(2, 0, 50, 400), 1);
    EXPECT_EQ(AxisDecimals(20, 0, 50, 400), 0);
    EXPECT_EQ(AxisDecimals(0.2, 0, 50, 400), 2);
    EXPECT_EQ(FindAxisStep(2, 20, 50), 4);
    EXPECT_EQ(FindAxisStep(1e8, 1e-9, 50), std::nullopt);
}

TEST(CountAxis, EverySpectrumGetsARangeWithNumbers) {
    const struct {
        const char* name;
        std::vector<double> values;
        bool logarithmic;
        double bottom, top;
        std::string firstTick, lastTick;
    } cases[] = {
        {"usual", {0, 7, 4300}, false, 0, 4300, "0", "4400"},
        {"usual", {0, 7, 4300}, true, 1, 4300, "1", "3000"},
        {"empty", {}, false, 0, 1, "0.0", "1.0"},
        {"empty", {}, true, 0.001, 1, "0.001", "1"},
        {"0 and 1", {0, 1}, false, 0, 1, "0.0", "1.0"},
        {"0 and 1", {0, 1}, true, 0.1, 1, "0.1", "1"},
        {"difference", {-500, 20, 900}, false, 0, 900, "0", "900"},
        {"difference", {-500, 20, 900}, true, 10, 900, "10", "1000"},
        {"below 0", {-5, -1}, false, 0, 1, "0.0", "1.0"},
        {"below 0", {-5, -1}, true, 0.001, 1, "0.001", "1"},
        {"large", {1, 1e9}, false, 0, 1e9, "0", "1000000000"},
        {"large", {1, 1e9}, true, 1, 1e9, "1", "1000000000"},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(std::string(test.name) + (test.logarithmic ? ", logarithmic" : ""));
        TPlot plot = MakePlot(test.values, test.logarithmic);
        const TPlotLayout layout = LayOut(plot);
        const TCountRange& range = layout.geometry.range;
        EXPECT_NEAR(range.ValueAt(range.bottom), test.bottom, 1e-9 * test.bottom);
        EXPECT_NEAR(range.ValueAt(range.top), test.top, 1e-9 * test.top);
        EXPECT_NEAR(layout.geometry.Y(test.top), 10, 1);
        EXPECT_EQ(layout.geometry.Y(0), 410);
        ASSERT_FALSE(layout.countTicks.empty());
        EXPECT_EQ(layout.countTicks.front().text, test.firstTick);
        EXPECT_EQ(layout.countTicks.back().text, test.lastTick);
        EXPECT_GE(layout.geometry.box.left(), Measure(EPlotFont::Axis, test.lastTick).width() + 10);
    }
}

TEST(CountAxis, FollowsTheVisibleChannelsDownToAHundredthOfTheWhole) {
    const auto topWhenZoomedTo = [](std::vector<double> values, double value, bool logarithmic = false) {
        TPlot plot = MakePlot(std::move(values), logarithmic);
        plot.content.own.values[1500] = value;
        plot.viewport.ZoomInOnChannel(1500, 3);
        const TCountRange range = LayOut(plot).geometry.range;
        EXPECT_GT(range.Span(), 0);
        return range.ValueAt(range.top);
    };
    EXPECT_DOUBLE_EQ(topWhenZoomedTo({1, 10001}, 500), 500);
    EXPECT_DOUBLE_EQ(topWhenZoomedTo({1, 10001}, 5), 101);
    EXPECT_DOUBLE_EQ(topWhenZoomedTo({0, 1}, 0), 1);
    EXPECT_NEAR(topWhenZoomedTo({0, 1}, 0, true), 1, 1e-9);
    EXPECT_NEAR(topWhenZoomedTo({1, 10000}, 0, true), 100, 1e-9);
}

TEST(CountAxis, VerticalZoomNumbersWhatIsInTheWindow) {
    TPlot plot = MakePlot({3, 3000});
    plot.viewport.ToggleScaleToVisible();
    plot.viewport.ZoomOutY();
    EXPECT_DOUBLE_EQ(LayOut(plot).geometry.range.top, 4000);
    EXPECT_GT(LayOutPage(plot, {{6800, 4800}}, Measure).geometry.height, 3000);

    for (int step = 0; step < 9; ++step)
        plot.viewport.ZoomInY();
    const TPlotLayout layout = LayOut(plot);
    EXPECT_EQ(TextsOf(layout.countTicks), (TTexts{"0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11"}));
    EXPECT_EQ(layout.geometry.Y(0), 410);
}

TEST(Extremes, TheFitOnlyLowersAMinimumThatIsThere) {
    TPlot plot = MakePlot({0, 0, 5, 3});
    const auto extremes = [&] { return ComputeExtremes(plot.content, {0, 2047}); };
    EXPECT_EQ(extremes().minimum, 3);
    plot.content.result = TPlotResult{MakePlot({2, 9}).content.own};
    EXPECT_EQ(extremes().minimum, 2);
    EXPECT_EQ(extremes().maximum, 9);
    plot.content.isOwnShown = false;
    plot.content.comparisons = {MakePlot({4, 7}).content.own};
    EXPECT_EQ(extremes().minimum, 4);
}

TEST(EnergyAxis, StepsFollowTheSpanAndTheRoom) {
    const struct {
        TDoubleTriple scale;
        int width;
        TTexts first;
    } cases[] = {
        {{0, 30.01 / 2047, 0}, 1600, {"0", "2", "4"}},
        {{0, 29.99 / 2047, 0}, 1600, {"0", "1", "2"}},
        {{0, 29.99 / 2047, 0}, 300, {"0", "4", "8"}},
        {{5.2, 0.002, 0}, 1600, {"5.5", "6.0", "6.5"}},
        {{1, 0.0001, 0}, 1600, {"1.00", "1.01", "1.02"}},
        {{0, 0.00001, 0}, 1600, {}},
        {{0, -0.01, 0}, 1600, {}},
        {{0, 1e300, 0}, 1600, {}},
        {{NAN, 0.01, 0}, 1600, {}},
    };
    for (const auto& [scale, width, first] : cases) {
        TPlot plot = MakePlot({1}, false, {width, 400});
        plot.content.calibration.energy = scale;
        TTexts texts = TextsOf(LayOut(plot).energyTicks);
        texts.resize(std::min<size_t>(texts.size(), 3));
        EXPECT_EQ(texts, first) << scale.c1 << " keV in " << width;
    }
}

TEST(EnergyAxis, EndsWhereTheScaleTurnsBack) {
    TPlot plot = MakePlot({1});
    plot.content.calibration.energy = {0, 0.03, -1e-5}; // 22.5 keV at channel 1,500
    const TPlotLayout layout = LayOut(plot);
    EXPECT_EQ(layout.energyTicks.back().text, "22");
    EXPECT_NEAR(layout.energyTicks.back().position, 1276.4, 0.1);
}

TEST(PlotLayout, WithoutTheScaleTheGridStaysAndTheMarginsGo) {
    TPlot plot = MakePlot({7, 7}, true);
    plot.settings.showScale = false;
    TPlotLayout layout = LayOut(plot);
    EXPECT_EQ(layout.geometry.box.left(), 0);
    EXPECT_EQ(layout.geometry.floor, 429);
    EXPECT_FALSE(layout.countTicks.empty() || layout.energyTicks.empty());
    plot.settings.showGrid = false;
    layout = LayOut(plot);
    EXPECT_TRUE(layout.countTicks.empty() && layout.energyTicks.empty());
    EXPECT_NEAR(layout.geometry.Y(7), 10, 1);
}

namespace {

struct TPeak {
    const char* name;
    int channel;
    double height;
};

// A channel and a count are one pixel each, and the baseline is row 410. Labels are 35 by 14 pixels.
std::vector<std::string> PlaceOn(const std::vector<TPeak>& peaks, double width = 0.001, double countScale = 1) {
    TPlotResult result{.background = std::vector<double>(1000), .countScale = countScale};
    result.counts = {{{0, 1, 0}, {width, 0, 0}}, std::vector<uint32_t>(1000, 300), std::vector<uint32_t>(1000)};
    for (const TPeak& peak : peaks)
        result.markers.push_back({.energy = 1.0 * peak.channel, .height = peak.height, .labelHead = peak.name});
    const TPlotGeometry geometry{1000, {false, 0, 400 / countScale}, 0, 1000, 410, 400};
    std::vector<std::string> placed;
    for (const TPlacedLabel& label : PlaceLabels(result, geometry, {QRect(0, -99, 1000, 510), 0, 1000}, Measure))
        placed.push_back(SafeFormat("%s %d,%d", label.head, label.x, label.y));
    return placed;
}

} // namespace

TEST(LabelLayout, ALabelMovesOnceOrIsLeftOut) {
    const struct {
        const char* name;
        std::vector<TPeak> peaks;
        TTexts placed;
    } cases[] = {
        {"apart", {{"Cr K", 100, 50}, {"Fe K", 200, 300}}, {"Cr K 100,360", "Fe K 200,110"}},
        {"off the top", {{"Fe K", 200, 400}}, {"Fe K 200,15"}},
        {"too low", {{"Fe K", 200, 3}}, {}},
        {"suppressed", {{"Fe K", 200, 0}}, {}},
        {"moved down", {{"Fe K", 200, 300}, {"Mn K", 210, 290}}, {"Fe K 200,110", "Mn K 210,125"}},
        {"moved right", {{"Fe K", 200, 300}, {"Co K", 225, 300}}, {"Fe K 200,110", "Co K 236,110"}},
        {"moved left", {{"Fe K", 200, 300}, {"Mn K", 175, 299}}, {"Fe K 200,110", "Mn K 164,111"}},
        {"too close", {{"Co K", 210, 300}, {"Fe K", 200, 300}}, {"Fe K 200,110"}},
        {"onto the baseline", {{"Fe K", 200, 15}, {"Mn K", 210, 5}}, {"Fe K 200,395"}},
        {"second move",
         {{"Fe K", 200, 300}, {"Ni K", 262, 295}, {"Co K", 225, 299}},
         {"Fe K 200,110", "Ni K 262,126", "Co K 236,111"}},
        {"no second move",
         {{"Fe K", 200, 300}, {"Ni K", 262, 300}, {"Co K", 225, 299}},
         {"Fe K 200,110", "Ni K 262,110"}},
        {"same column", {{"Fe K", 200, 300}, {"Mn K", 202, 200}, {"Cr K", 204, 100}}, {"Fe K 200,110", "Mn K 202,210"}},
    };
    for (const auto& [name, peaks, placed] : cases)
        EXPECT_EQ(PlaceOn(peaks), placed) << name;
}

TEST(LabelLayout, ALineInTheFlankOfAnotherNeedsToExplainTheFitThere) {
    for (const double countScale : {1, 64}) {
        EXPECT_EQ(PlaceOn({{"Fe K", 200, 380}, {"Mn K", 250, 285}}, 50, countScale).size(), 1);
        EXPECT_EQ(PlaceOn({{"Fe K", 200, 380}, {"Mn K", 250, 286}}, 50, countScale).size(), 2);
        EXPECT_EQ(PlaceOn({{"Fe K", 200, 380}, {"Mn K", 251, 285}}, 50, countScale).size(), 2);
    }
}

TEST(Overview, TheWindowFramesWhatThePlotShows) {
    TPlot plot = MakePlot({1000});
    plot.content.own.values[1024] = plot.content.own.counts[1024] = 500;
    const QSize size(1024, 132);
    LayOut(plot);
    EXPECT_TRUE(LayOutOverview(plot, size).isWindowWhole);

    plot.settings.showScale = false;
    LayOut(plot);
    plot.viewport.ZoomInOnChannel(1024, 2);
    LayOut(plot);
    EXPECT_EQ(LayOutOverview(plot, size).window, QRect(384, 77, 256, 55));
    EXPECT_EQ(GetWindowCounts(plot).top, 500);

    plot.viewport.ToggleScaleToVisible();
    plot.viewport.ZoomInY();
    plot.viewport.ScrollYTo(0);
    EXPECT_EQ(LayOutOverview(plot, size).window, QRect(384, 32, 256, 55));
    EXPECT_EQ(GetWindowCounts(plot).top, 1000);
    EXPECT_EQ(GetWindowCounts(plot).bottom, 500);
    plot.settings.logScale = true; // from 100 to 1000
    EXPECT_EQ(GetWindowCounts(plot).top, 1000);
    EXPECT_EQ(GetWindowCounts(plot).bottom, 316);

    for (const bool logarithmic : {false, true}) {
        TPlot empty = MakePlot({}, logarithmic);
        LayOut(empty);
        const TOverviewLayout layout = LayOutOverview(empty, size);
        EXPECT_NEAR(layout.geometry.range.ValueAt(layout.geometry.range.top), 20, 1e-9);
        EXPECT_TRUE(layout.isWindowWhole);
    }
}
