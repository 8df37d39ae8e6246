#include "Bench.h"

#include "camera/SpotCalibration.h"
#include "common/UserSettings.h"
#include "support/TestCameras.h"

#include <QPainter>

#include <random>

// A glowing spot on a screen, with the noise of a sensor.
static QImage NoisySpot(QSize size) {
    std::mt19937 random(1);
    QImage picture(size, QImage::Format_RGB32);
    for (int y = 0; y < size.height(); ++y) {
        for (int x = 0; x < size.width(); ++x) {
            const int glow = std::hypot(x - size.width() / 2, y - size.height() / 2) < 40 ? 180 : 10;
            picture.setPixel(x, y, qRgb(random() % 40, glow + random() % 40, random() % 40));
        }
    }
    return picture;
}

struct TSpotPicture {
    CImageMatrix gray = ToGray(NoisySpot({640, 480}));
};

static const CBenchRow detection(
    "camera: spot found in 640 x 480 pixels", [] { Shared<TSpotPicture>(); },
    [] {
        Need(DetectXraySpot(Shared<TSpotPicture>().gray, {SPOT_EDGE.otherwise, IGNORE_EDGE_FLARE.otherwise}).problem ==
             0);
    });

struct TLivePicture {
    static constexpr QSize SIZE{1280, 960};

    TLivePicture() {
        cameras.Add({.picture = [picture = NoisySpot(SIZE)](QSize) { return picture; }, .sizes = {SIZE}});
        capture = CVideoCapture::Open(cameras, cameras.ListNodes().front());
        Need(capture->Start(capture->EnumerateModes().front()) == ECameraError::None);
    }

    CTestCameras cameras;
    std::unique_ptr<CVideoCapture> capture;
    const CPerspectiveRemapper remapper{
        *ComputeProjectiveMapping({640, 480, {250, 190}, {420, 205}, {445, 370}, {225, 350}, {155, 75}, {485, 405}},
                                  SIZE),
        QImage(SIZE, QImage::Format_RGB888)};
    QImage window{SIZE / 2, QImage::Format_RGB32};
};

static const CBenchRow frame(
    "camera: frame of 1280 x 960 converted, warped and drawn", [] { Shared<TLivePicture>(); },
    [] {
        TLivePicture& live = Shared<TLivePicture>();
        const TCameraScene scene{.picture = live.remapper.Remap(live.capture->TakeFrame()),
                                 .aim = ComputeAimGeometry({.viewDiam = 30}, {.spotDiam = 3}),
                                 .zoom = 1.2};
        Need(!scene.picture.isNull());
        QPainter painter(&live.window);
        scene.Paint(painter, live.window.rect());
    },
    [] { Shared<TLivePicture>().cameras.Expose(); });
