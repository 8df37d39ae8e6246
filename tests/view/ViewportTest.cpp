#include "view/Viewport.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

static CViewport MakeViewport(int channels, int width, int leftMargin = 0) {
    CViewport viewport;
    viewport.Resize({width, 300});
    viewport.SetLeftMargin(leftMargin);
    viewport.SetChannelCount(channels);
    return viewport;
}

TEST(Viewport, ZoomStopsAtTheFewestChannelsOrTheWidestScrollArea) {
    const struct {
        int channels, width, deepest;
    } cases[] = {{4096, 400, 32}, {2048, 400, 32}, {4096, 2000, 16}, {4096, 2008, 8}, {64, 400, 1}, {0, 400, 1}};
    for (const auto& [channels, width, deepest] : cases) {
        CViewport viewport = MakeViewport(channels, width, 40);
        while (viewport.CanZoomInX())
            viewport.ZoomInX();
        EXPECT_EQ(viewport.ZoomX(), deepest) << channels << " channels in " << width;
        viewport.ZoomOutX();
        EXPECT_EQ(viewport.CanZoomInX(), deepest > 1);
    }
}

TEST(Viewport, ABandComesToFillTheWindow) {
    const struct {
        int from, to, zoom, cursor;
    } cases[] = {{100, 200, 4, 1546}, {200, 100, 4, 1546}, {0, 300, 1, 1546}, {150, 150, 64, 1546}};
    for (const auto& [from, to, zoom, cursor] : cases) {
        CViewport viewport = MakeViewport(4096, 400);
        viewport.ZoomToBand(from, to);
        EXPECT_EQ(viewport.ZoomX(), zoom) << from << " to " << to;
        EXPECT_EQ(viewport.Cursor(), cursor);
        if (zoom > 1)
            EXPECT_NEAR((viewport.Visible().first + viewport.Visible().last) / 2, cursor, 4);
        else
            EXPECT_EQ(viewport.Visible(), (TChannelSpan{0, 4095}));
    }
}

TEST(Viewport, ScrollingKeepsTheWidthOfTheRangeAndFetchesTheCursor) {
    CViewport viewport = MakeViewport(2048, 1000, 40);
    viewport.ZoomInOnChannel(0, 2); // 512 channels, of which the margin takes 20
    EXPECT_EQ(viewport.Visible(), (TChannelSpan{0, 491}));
    viewport.ScrollX(EScrollStep::LineForward);
    EXPECT_EQ(viewport.Visible(), (TChannelSpan{25, 516}));
    EXPECT_EQ(viewport.Cursor(), 270);
    EXPECT_EQ(viewport.ScrollPosition().x(), 3960 * 25 / 2048);
    for (int page = 0; page < 8; ++page)
        viewport.ScrollX(EScrollStep::PageForward);
    EXPECT_EQ(viewport.Visible(), (TChannelSpan{1556, 2047}));
    EXPECT_EQ(viewport.ScrollPosition().x(), 3000);

    for (const int position : {0, 1, 777, 3000}) { // a drag is followed pixel by pixel
        viewport.ScrollXTo(position);
        EXPECT_EQ(viewport.ScrollPosition().x(), position);
        EXPECT_EQ(viewport.Visible().last - viewport.Visible().first, 491);
    }

    viewport.CentreOnChannel(1000);
    EXPECT_EQ(viewport.Visible(), (TChannelSpan{744, 1236}));
    viewport.Resize({500, 300});
    EXPECT_EQ(viewport.ScrollPosition().x(), 1960 * 744 / 2048);
    viewport.CentreOnChannel(5000);
    EXPECT_EQ(viewport.Cursor(), 2047);
    EXPECT_EQ(viewport.Visible().last, 2047);
}

TEST(Viewport, TheCursorWrapsWithinTheVisibleChannels) {
    CViewport viewport = MakeViewport(2048, 1024);
    viewport.ZoomInOnChannel(1000, 2);
    const auto [first, last] = viewport.Visible();
    viewport.SetCursorFromX(2 * (last - 3 - first) - 1);
    ASSERT_EQ(viewport.Cursor(), last - 3);
    viewport.JumpCursor(10);
    EXPECT_EQ(viewport.Cursor(), first + 7);
    viewport.JumpCursor(-10);
    EXPECT_EQ(viewport.Cursor(), last - 3);
    for (int step = 0; step < 4; ++step)
        viewport.StepCursor(1);
    EXPECT_EQ(viewport.Cursor(), first);
    viewport.StepCursor(-1);
    EXPECT_EQ(viewport.Cursor(), last);

    viewport.ZoomInXAtCentre();
    EXPECT_EQ(viewport.Cursor(), last);
    EXPECT_EQ(viewport.Visible(), (TChannelSpan{872, 1128}));
}

TEST(Viewport, VerticalZoomKeepsTheLowerEdgeAndAStepOverTheTopLeadsToTheBottom) {
    CViewport viewport = MakeViewport(2048, 400);
    EXPECT_FALSE(viewport.CanZoomInY());
    viewport.ToggleScaleToVisible();
    viewport.ZoomInY();
    viewport.ZoomInY();
    EXPECT_EQ(viewport.VerticalWindow(), (TVerticalWindow{0.75, 1}));
    viewport.ScrollYTo(300);
    viewport.ZoomOutY();
    EXPECT_EQ(viewport.VerticalWindow(), (TVerticalWindow{0, 0.5}));

    viewport.ScrollY(EScrollStep::PageBack);
    EXPECT_EQ(viewport.ScrollPosition().y(), 0);
    viewport.ScrollY(EScrollStep::LineForward);
    viewport.ScrollY(EScrollStep::PageBack);
    EXPECT_EQ(viewport.ScrollPosition().y(), 300);
    viewport.Resize({400, 280}); // as when the other scroll bar appears
    EXPECT_EQ(viewport.VerticalWindow(), (TVerticalWindow{0.5, 1}));

    viewport.ZoomOutY();
    viewport.ZoomOutY();
    EXPECT_EQ(viewport.ZoomY(), 0);
    EXPECT_FALSE(viewport.CanZoomOutY());
}

TEST(Viewport, AnotherChannelCountShowsTheWholeSpectrum) {
    CViewport viewport = MakeViewport(4096, 400);
    viewport.ZoomInOnChannel(4000, 3);
    viewport.SetChannelCount(4096);
    EXPECT_EQ(viewport.ZoomX(), 8);
    viewport.SetChannelCount(2048);
    EXPECT_EQ(viewport.ZoomX(), 1);
    EXPECT_EQ(viewport.Visible(), (TChannelSpan{0, 2047}));
    EXPECT_EQ(viewport.Cursor(), 1024);
}

TEST(Viewport, NoOrderOfOperationsLeavesTheSpectrum) {
    for (const int channels : {0, 1, 63, 100, 4096})
        for (const int width : {0, 30, 1600}) {
            CViewport viewport = MakeViewport(channels, width, 50);
            const std::function<void(int)> operations[] = {
                [&](int) { viewport.ZoomInX(); },
                [&](int) { viewport.ZoomOutX(); },
                [&](int) { viewport.ZoomInXAtCentre(); },
                [&](int) { viewport.ZoomOutXAtCentre(); },
                [&](int value) { viewport.ZoomToBand(value, value + value % 3); },
                [&](int value) { viewport.ScrollX(static_cast<EScrollStep>(value & 3)); },
                [&](int value) { viewport.ScrollXTo(value * 10); },
                [&](int value) { viewport.SetCursorFromX(value); },
                [&](int value) { viewport.CentreOnChannel(value); },
                [&](int value) { viewport.JumpCursor(value & 1 ? 10 : -10); },
                [&](int value) { viewport.StepCursor(value & 1 ? 1 : -1); },
            };
            std::mt19937 random(1);
            for (int step = 0; step < 2000; ++step) {
                operations[random() % std::size(operations)](static_cast<int>(random() % 6000) - 1000);
                const auto [first, last] = viewport.Visible();
                ASSERT_TRUE(channels == 0 || (0 <= first && first <= last && last < channels)) << channels;
                ASSERT_TRUE(viewport.Cursor() >= 0 && viewport.Cursor() < std::max(channels, 1)) << channels;
                ASSERT_LE(viewport.ScrollSize().width(), CViewport::MAX_SCROLL_WIDTH);
                ASSERT_GE(viewport.ScrollPosition().x(), 0);
            }
        }
}
