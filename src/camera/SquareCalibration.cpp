#include "camera/SquareCalibration.h"

#include "camera/CameraScene.h"
#include "camera/PerspectiveWarp.h"
#include "camera/PictureAnalysis.h"
#include "common/Numbers.h"
#include "common/UserSettings.h"
#include "platform/Text.h"

#include <QPainter>

static QPolygon CenteredSquare(QSize picture, int side) {
    const QPoint corner(picture.width() / 2 - side / 2, picture.height() / 2 - side / 2);
    return QPolygon({corner, corner + QPoint(side, 0), corner + QPoint(side, side), corner + QPoint(0, side)});
}

// Empty when a mark is missing.
static QPolygon FindMarks(const QImage& picture, const CSettings& settings) {
    struct TMarkColor {
        int lowestHue, highestHue, lowestSaturation, lowestValue;
    };
    constexpr TMarkColor COLORS[] = {{0, 35, 70, 50}, {55, 100, 30, 70}, {180, 240, 60, 75}, {300, 359, 30, 20}};
    constexpr int HALF_BRIGHTNESS = 128;
    const THsvMatrices hsv = ToHsv(Levels(picture, 0, HALF_BRIGHTNESS));
    const int radius = std::clamp(Get(settings, CORNER_FILTER_RADIUS), 0, picture.width());
    QPolygon marks;
    for (const TMarkColor& color : COLORS) {
        const auto limit = [&](const char* name, int otherwise) {
            const std::string key = SafeFormat("C%d%s", marks.size() + 1, name);
            return static_cast<uint32_t>(settings.GetInt(GEOMETRY_SECTION, key, otherwise));
        };
        THsvMatrices masks = hsv;
        masks.hue.BandThreshold(limit("Hmin", color.lowestHue), limit("Hmax", color.highestHue));
        masks.saturation.Threshold(limit("Smin", color.lowestSaturation));
        masks.value.Threshold(limit("Vmin", color.lowestValue));
        masks.hue.Multiply(masks.saturation);
        masks.hue.Multiply(masks.value);
        masks.hue.MajorityFilter(radius);
        const std::optional<QPointF> centre = masks.hue.Centroid();
        if (!centre)
            return {};
        marks.push_back(centre->toPoint());
    }
    return marks;
}

QPolygon LocateSquareCorners(const QImage& picture, const CSettings& settings) {
    const QPolygon marks = Get(settings, LOCATE_CORNERS) ? FindMarks(picture, settings) : QPolygon();
    const int side = RoundToNearestInt(std::min(picture.width(), picture.height()) / 2.0);
    return marks.isEmpty() ? CenteredSquare(picture.size(), side) : marks;
}

// The four ends of the spot's axes go back through the former orientation and warp, and through the new warp.
static std::optional<TSpotShape> TransferSpot(const TCameraAim& aim, const TCameraWarp& formerWarp,
                                              const TProjectiveMapping& mapping, QSize size) {
    const std::optional<TProjectiveMapping> formerMapping = ComputeProjectiveMapping(formerWarp, size);
    const double width = size.width();
    const QPointF middle(width / 2, size.height() / 2.0);
    const TSpotShape spot = UnorientSpot(aim.spot, aim.orientation);
    const QPointF centre = middle + QPointF(spot.offset.x(), -spot.offset.y()) * width;
    const QPointF across(spot.size.width() * width / 2, 0);
    const QPointF down(0, spot.size.height() * width / 2);
    QPolygonF ends;
    for (const QPointF end : {centre + across, centre + down, centre - across, centre - down}) {
        const std::optional<QPointF> raw = formerMapping ? MapPointBackThroughWarp(*formerMapping, end) : end;
        const std::optional<QPointF> rectified = raw ? MapPointThroughWarp(mapping, *raw) : std::nullopt;
        if (!rectified)
            return std::nullopt;
        ends.push_back(*rectified);
    }
    const QRectF box = ends.boundingRect();
    return TSpotShape{QPointF(box.center().x() - middle.x(), middle.y() - box.center().y()) / width,
                      box.size() / width};
}

static void TransferSpotsThroughWarp(THardwareProfile& profile, const TProfileCamera& former,
                                     const TProjectiveMapping& mapping) {
    const TProfileCamera& camera = profile.cam;
    for (std::optional<TProfileCollimator>& collimator : profile.collimators) {
        const std::optional<TCameraAim> aim = collimator ? ComputeAimGeometry(former, *collimator) : std::nullopt;
        const std::optional<TSpotShape> spot =
            aim ? TransferSpot(*aim, former.warp, mapping, {camera.warp.dstW, camera.warp.dstH}) : std::nullopt;
        if (spot) {
            SetCollimatorSpot(*collimator, {spot->offset * camera.viewDiam, spot->size * camera.viewDiam});
            collimator->spotRot = 0;
        }
    }
}

static QImage WithGrid(QImage picture) {
    constexpr int SPACING = 80;
    QPainter painter(&picture);
    painter.setPen(Qt::red);
    for (int x = SPACING; x < picture.width(); x += SPACING)
        painter.drawLine(x, 0, x, picture.height());
    for (int y = SPACING; y < picture.height(); y += SPACING)
        painter.drawLine(0, y, picture.width(), y);
    painter.end();
    return picture;
}

std::optional<TSquareRectification> RectifySquare(const TSquareSnapshot& snapshot, const TSquareSettings& settings,
                                                  const THardwareProfile& profile) {
    const QPolygon& corners = snapshot.corners;
    const QSize size = snapshot.picture.size();
    double longest = 0;
    for (qsizetype i = 0; i < corners.size(); ++i)
        longest = std::max(longest, QLineF(corners[i], corners[(i + 1) % corners.size()]).length());
    const int side = RoundToNearestInt(longest * settings.zoom);
    const QPolygon square = CenteredSquare(size, side);
    const auto stored = [](QPoint point) { return TWarpPoint{point.x(), point.y()}; };
    const TCameraWarp warp{size.width(),       size.height(),      stored(corners[0]), stored(corners[1]),
                           stored(corners[2]), stored(corners[3]), stored(square[0]),  stored(square[2])};
    const std::optional<TProjectiveMapping> mapping = ComputeProjectiveMapping(warp, size);
    if (!mapping)
        return std::nullopt;

    const QImage raw = snapshot.picture.convertToFormat(QImage::Format_RGB888);
    TSquareRectification result{settings.zoom, WithGrid(CPerspectiveRemapper(*mapping, raw).Remap(raw)), profile};
    result.profile.cam = {.pcAccess = profile.cam.pcAccess,
                          .viewDiam = RoundToStep(size.width() * settings.side / side, 0.05),
                          .warp = warp};
    TransferSpotsThroughWarp(result.profile, profile.cam, *mapping);
    return result;
}

static QImage WithCornerMarks(const TSquareSnapshot& snapshot) {
    constexpr int ARM = 30;
    QImage picture = snapshot.picture.convertToFormat(QImage::Format_RGB32);
    QPainter painter(&picture);
    painter.setBackgroundMode(Qt::OpaqueMode);
    painter.setBackground(Qt::white);
    int number = 0;
    for (const QPoint corner : snapshot.corners) {
        painter.setPen(QPen(Qt::red, 3));
        painter.drawLine(corner - QPoint(ARM, ARM), corner + QPoint(ARM, ARM));
        painter.drawLine(corner - QPoint(-ARM, ARM), corner + QPoint(-ARM, ARM));
        painter.setPen(Qt::black);
        painter.drawText(QRect(corner.x(), corner.y() - ARM, 2 * ARM, 2 * ARM), Qt::AlignCenter,
                         QStringLiteral(" %1 ").arg(++number));
    }
    return picture;
}

TArchiveFiles MakeArchiveFiles(const TSquareSnapshot& snapshot, const TSquareRectification& rectification) {
    const THardwareProfile& profile = rectification.profile;
    const TCameraWarp& warp = profile.cam.warp;
    const auto text = [](TWarpPoint point) { return SafeFormat("(%d,%d)", point.X, point.Y); };
    const std::string info = SafeFormat(
        "[Camera]\n\nImageWidthPx=%d\nImageHeightPx=%d\n\n%sImageWarp={%s, %s, %s, %s} --> {%s, %s}\nZoom=%.1f%%\n",
        warp.dstW, warp.dstH, FormatCameraInfo(profile.cam), text(warp.src1), text(warp.src2), text(warp.src3),
        text(warp.src4), text(warp.dst1), text(warp.dst2), rectification.zoom * 100);
    return {ProfileArchiveFile(profile),
            PictureArchiveFile(profile, "CameraSquareOblique", EncodeImageAsJpeg(snapshot.picture)),
            PictureArchiveFile(profile, "CameraSquareObliquePoints", EncodeImageAsJpeg(WithCornerMarks(snapshot))),
            PictureArchiveFile(profile, "CameraSquareRectified", EncodeImageAsJpeg(rectification.picture)),
            TextArchiveFile(profile, "CameraInfo", info)};
}
