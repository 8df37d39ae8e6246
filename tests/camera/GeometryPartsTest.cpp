#include "Pictures.h"
#include "support/TestServices.h"

#include "camera/DriveCalibration.h"
#include "camera/Ids.h"
#include "camera/SpotCalibration.h"
#include "camera/SquareCalibration.h"
#include "common/UserSettings.h"

#include <random>

TEST(ImageMatrix, FiltersAgreeWithSortingAndCounting) {
    std::mt19937 random(1);
    for (const unsigned levels : {2, 5, 1000}) {
        CImageMatrix source({23, 11});
        for (int y = 0; y < 11; ++y)
            std::ranges::generate(source.Row(y), [&] { return random() % levels; });
        CImageMatrix median = source;
        CImageMatrix majority = source;
        median.MedianFilter(3);
        majority.MajorityFilter(3);
        for (int place = 0; place < 23 * 11; ++place) {
            const int x = place % 23, y = place / 23;
            std::vector<double> window;
            for (int i = 0; i < 49; ++i)
                window.push_back(source.At(x - 3 + i % 7, y - 3 + i / 7));
            std::ranges::sort(window);
            ASSERT_EQ(median.At(x, y), window[24]);
            ASSERT_EQ(majority.At(x, y), QRect(3, 3, 17, 5).contains(x, y) && window[24] != 0);
        }
    }
}

TEST(XraySpot, IsOneFilledEllipseOfSomeSize) {
    const QImage dark = Plain({160, 120}, Qt::black);
    const auto disc = [](const QImage& ground, QPointF centre, double radius, QColor color = Qt::white) {
        return WithDisc(ground, centre, {2 * radius, 2 * radius}, color);
    };
    QImage speck = dark; // of which the median filter leaves one pixel
    QPainter(&speck).fillRect(70, 50, 5, 5, Qt::white);
    speck.setPixel(70, 50, qRgb(0, 0, 0));
    speck.setPixel(76, 56, qRgb(255, 255, 255));
    const QImage flared = disc(disc(dark, {80, 60}, 15), {0, 0}, 12);
    const struct {
        QImage picture;
        int problem;
        bool ignoresFlare = true;
    } cases[] = {
        {disc(dark, {80, 60}, 4), 0},
        {disc(dark, {80, 60}, 3), IDS_SPOT_TOO_SMALL},
        {dark, IDS_SPOT_NOT_FOUND},
        {speck, IDS_SPOT_NOT_FOUND},
        {disc(disc(dark, {80, 60}, 30), {80, 60}, 15, Qt::black), IDS_SPOT_NOT_FILLED},
        {disc(Plain({160, 120}, Qt::white), {80, 60}, 30, Qt::black), IDS_SPOT_TOO_LARGE},
        {flared, 0},
        {flared, IDS_SPOT_NOT_FILLED, false},
    };
    for (const auto& row : cases)
        EXPECT_EQ(DetectXraySpot(ToGray(row.picture), {SPOT_EDGE.otherwise, row.ignoresFlare}).problem, row.problem)
            << &row - cases;
}

TEST(PerspectiveWarp, TakesTheCornersToTheRectangleInPicturesOfAnySize) {
    const TCameraWarp warp{640, 480, {200, 100}, {420, 120}, {460, 380}, {180, 340}, {160, 80}, {480, 400}};
    const TProjectiveMapping half = ComputeProjectiveMapping(warp, {320, 240}).value();
    for (const auto& [corner, target] : {std::pair<QPointF, QPointF>{{100, 50}, {80, 40}},
                                         {{210, 60}, {240, 40}},
                                         {{230, 190}, {240, 200}},
                                         {{90, 170}, {80, 200}}}) {
        EXPECT_LT((*MapPointThroughWarp(half, corner) - target).manhattanLength(), 0.1);
        EXPECT_LT((*MapPointBackThroughWarp(half, target) - corner).manhattanLength(), 0.1);
    }

    // A square that lies on its side is as good as any other.
    EXPECT_TRUE(ComputeProjectiveMapping({64, 64, {9, 0}, {9, 9}, {0, 9}, {0, 0}, {0, 0}, {9, 9}}, {64, 64}));
    EXPECT_TRUE(ComputeProjectiveMapping({64, 64, {9, 0}, {9, 9}, {0, 9}, {0, 1}, {0, 0}, {9, 9}}, {64, 64}));
    EXPECT_FALSE(ComputeProjectiveMapping({64, 64, {5, 5}, {9, 1}, {9, 9}, {1, 9}, {0, 0}, {9, 9}}, {64, 64}));
    EXPECT_FALSE(ComputeProjectiveMapping({64, 64, {0, 0}, {9, 0}, {9, 9}, {0, 9}, {3, 0}, {3, 9}}, {64, 64}));
    EXPECT_FALSE(ComputeProjectiveMapping({}, {64, 64}));

    const QImage white = Plain({64, 64}, Qt::white).convertToFormat(QImage::Format_RGB888);
    const auto shrinking =
        ComputeProjectiveMapping({64, 64, {0, 0}, {64, 0}, {64, 64}, {0, 64}, {16, 16}, {48, 48}}, {64, 64});
    const QImage shrunk = CPerspectiveRemapper(*shrinking, white).Remap(white);
    EXPECT_EQ(shrunk.pixelColor(14, 30), Qt::black);
    EXPECT_EQ(shrunk.pixelColor(17, 46), Qt::white);
}

TEST(SquareCalibration, WithoutAllMarksTheCornersStandInTheMiddle) {
    CTestServices app;
    const QImage three = WithMarks(Plain({320, 240}, Qt::black), QPolygon({{40, 40}, {200, 40}, {200, 200}}));
    EXPECT_EQ(LocateSquareCorners(three, app.Settings()), QPolygon({{100, 60}, {220, 60}, {220, 180}, {100, 180}}));
}

TEST(DriveSearch, ClimbsToTheBestPositionWithinTheDrivesRange) {
    const struct {
        int start, step, best;
        std::vector<int> positions;
    } cases[] = {{507, 5, 500, {507, 512, 502, 497, 498, 499, 500, 501, 500}},
                 {490, 5, 502, {490, 495, 500, 505, 504, 503, 502, 501, 502}},
                 {10, 1, 11, {10, 11, 12, 11}},
                 {0, 5, 0, {0, 5, 0, 1, 0}},
                 {65530, INT32_MAX, 65535, {65530, 65535, 65535, 43690, 50971}}};
    for (const auto& row : cases) {
        CDriveSearch search(row.start, row.step);
        std::vector<int> positions{search.Position()};
        while (!search.IsFinished() && positions.size() < row.positions.size()) {
            search.TakeCountRate(100000 - std::abs(search.Position() - row.best));
            positions.push_back(search.Position());
        }
        EXPECT_EQ(positions, row.positions);
    }
}

TEST(DriveFile, IsReadWholeOrNotAtAll) {
    CTestServices app;
    TDriveCalibrationSet set(MakeBuiltInDefaultProfile());
    set.entries = {{.collimator = 1, .start = 0}, {.collimator = 3, .start = 1507}};
    const auto path = app.Folder() / "drive.ini";
    ASSERT_TRUE(SaveDriveFile(path, -4, set));
    EXPECT_EQ(*ReadWholeFile(path), "[Settings]\r\nStartStep=-4\r\nCollimator1=0\r\nCollimator3=1507\r\n");

    int step = 5;
    set.entries = {{.collimator = 3, .start = 7}, {.collimator = 4, .start = 8}};
    EXPECT_FALSE(LoadDriveFile(path, step, set));
    EXPECT_EQ(std::pair(step, set.entries[0].start), std::pair(5, 7));
    set.entries.pop_back();
    EXPECT_TRUE(LoadDriveFile(path, step, set));
    EXPECT_EQ(std::pair(step, set.entries[0].start), std::pair(-4, 1507));
}

TEST(CalibrationArchive, EachInstrumentHasItsFolderBelowTheRoot) {
    const char* const cases[][3] = {
        {"Trailvex", "A499", "r/A/TX1/A499/Settings"}, {"Trailvex", "A500", "r/A/TX2/A500/Settings"},
        {"Trailvex", "Axyz", "r/A/TX1/Axyz/Settings"}, {"Trailvex 3", "B12", "r/B/TX3/B12/Settings"},
        {"Other", "K123", "r/K/K123/Settings"},        {"Other", "", "r/D/Default/Settings"},
        {"Other", "../x", "r/_/.._x/Settings"},        {"Other", "..", "r/_/__/Settings"}};
    for (const auto& [model, serial, folder] : cases)
        EXPECT_EQ(AutomaticArchiveFolder("r", {.model = model, .serial = serial}), folder);
}

TEST(CalibrationArchive, HoldsTheValuesOfEachCalibratedSpot) {
    THardwareProfile profile{.serial = "K/1"};
    profile.collimators[1] = {.holeDiam = 1, .spotDiam = 2, .spotYDiamK = 0.5, .spotXOfs = -0.25, .spotRot = 10};
    TSpotCalibrationSet set(profile);
    set.entries[0].state = TSpotCalibration::EState::Manual;
    const TArchiveFiles files = MakeArchiveFiles(set);
    ASSERT_EQ(files.size(), 2u);
    EXPECT_EQ(files[0].name, "K_1.spraxprofile");
    EXPECT_EQ(files[1].name, "K_1_CollimatorInfo.txt");
    EXPECT_EQ(files[1].bytes, "[Collimator]\r\n\r\nCalibrated=Manually\r\n\r\nHoleDiamMm=1.00\r\nHorzDiamMm=2.00\r\n"
                              "VertDiamMm=3.00\r\nHorzOfsMm=-0.25\r\nVertOfsMm=0.00\r\nRotation=10.00\r\n");
}
