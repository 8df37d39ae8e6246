#include "camera/CameraScene.h"

#include "common/Numbers.h"

#include <QPainter>
#include <QPainterPath>

#include <algorithm>

constexpr int TURNS = 4;

TCameraOrientation OrientationOf(const TProfileCamera& camera) {
    return {camera.imgFlipH, camera.imgFlipV, (camera.imgRotate % TURNS + TURNS) % TURNS};
}

TCameraOrientation Combine(const TCameraOrientation& a, const TCameraOrientation& b) {
    return {a.isFlippedHorizontally != b.isFlippedHorizontally, a.isFlippedVertically != b.isFlippedVertically,
            (a.rotation + b.rotation) % TURNS};
}

// About the origin, with y growing upwards.
static QTransform Turning(const TCameraOrientation& orientation) {
    return QTransform().rotate(90 * orientation.rotation) *
           QTransform::fromScale(orientation.isFlippedHorizontally ? -1 : 1, orientation.isFlippedVertically ? -1 : 1);
}

static TSpotShape Turn(const TSpotShape& spot, const QTransform& turning) {
    return {turning.map(spot.offset), turning.mapRect(QRectF({}, spot.size)).size()};
}

TSpotShape OrientSpot(const TSpotShape& spot, const TCameraOrientation& orientation) {
    return Turn(spot, Turning(orientation));
}

TSpotShape UnorientSpot(const TSpotShape& spot, const TCameraOrientation& orientation) {
    return Turn(spot, Turning(orientation).inverted());
}

TSpotShape GetCollimatorSpot(const TProfileCollimator& collimator) {
    return {{collimator.spotXOfs, collimator.spotYOfs},
            {collimator.spotDiam, (1 + collimator.spotYDiamK) * collimator.spotDiam}};
}

void SetCollimatorSpot(TProfileCollimator& collimator, const TSpotShape& spot) {
    constexpr double STEP = 0.01;
    constexpr double FACTOR_STEP = 0.000001;
    const double width = RoundToStep(spot.size.width(), STEP);
    collimator.spotDiam = width;
    collimator.spotYDiamK = width > 0 ? RoundToStep(RoundToStep(spot.size.height(), STEP) / width - 1, FACTOR_STEP) : 0;
    collimator.spotXOfs = RoundToStep(spot.offset.x(), STEP) + 0.0; // never -0
    collimator.spotYOfs = RoundToStep(spot.offset.y(), STEP) + 0.0;
}

std::optional<TCameraAim> ComputeAimGeometry(const TProfileCamera& camera, const TProfileCollimator& collimator) {
    const double across = camera.viewDiam;
    const double down = across * (1 + camera.viewYDiamK);
    if (!(collimator.spotDiam > 0 && across > 0 && down > 0))
        return std::nullopt;
    const auto [offset, size] = GetCollimatorSpot(collimator);
    return TCameraAim{{{offset.x() / across, offset.y() / down}, {size.width() / across, size.height() / down}},
                      collimator.spotRot,
                      OrientationOf(camera)};
}

// Red with a light rim, to be seen on any sample. The lines leave the spot itself free.
static void PaintAim(QPainter& painter, const QPainterPath& outline, const QRectF& place) {
    constexpr double LEAST_GAP = 3;
    const QRectF box = outline.boundingRect();
    const QPointF centre = box.center();
    const QPointF gap(std::max(box.width() / 2, LEAST_GAP), std::max(box.height() / 2, LEAST_GAP));
    const QLineF lines[] = {{place.left(), centre.y(), centre.x() - gap.x(), centre.y()},
                            {centre.x() + gap.x(), centre.y(), place.right(), centre.y()},
                            {centre.x(), place.top(), centre.x(), centre.y() - gap.y()},
                            {centre.x(), centre.y() + gap.y(), centre.x(), place.bottom()}};
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(Qt::NoBrush);
    for (const QPen& pen : {QPen(QColor(255, 255, 255, 110), 3), QPen(Qt::red, 1.4)}) {
        painter.setPen(pen);
        painter.drawLines(lines, std::size(lines));
        painter.drawPath(outline);
    }
}

void TCameraScene::Paint(QPainter& painter, const QRectF& place) const {
    if (picture.isNull())
        return;
    // From the picture's pixels, and from the aim's own measures, to the middle of the turned picture.
    const QTransform mirror = QTransform::fromScale(1, -1);
    const QTransform fromPixels = QTransform::fromTranslate(-picture.width() / 2.0, -picture.height() / 2.0) * mirror *
                                  Turning(orientation) * mirror;
    QPainterPath outline;
    if (aim) {
        // Spots are measured in the numbers of pixels, whose middles lie half a pixel further.
        const QTransform toPixels =
            QTransform::fromScale(picture.width(), -picture.width()) *
            QTransform::fromTranslate((picture.width() + 1) / 2.0, (picture.height() + 1) / 2.0);
        const QTransform placing =
            QTransform().translate(aim->spot.offset.x(), aim->spot.offset.y()).rotate(aim->rotation);
        outline.addEllipse(QPointF(), aim->spot.size.width() / 2, aim->spot.size.height() / 2);
        outline = (placing * Turning(aim->orientation).inverted() * toPixels * fromPixels).map(outline);
    }

    const QSizeF leeway = QSizeF(Size()) * (1 - 1 / zoom) / 2;
    const QPointF wanted = outline.boundingRect().center();
    const double scale = zoom * std::max(place.width() / Size().width(), place.height() / Size().height());
    const QTransform toPlace = QTransform::fromTranslate(-std::clamp(wanted.x(), -leeway.width(), leeway.width()),
                                                         -std::clamp(wanted.y(), -leeway.height(), leeway.height())) *
                               QTransform::fromScale(scale, scale) *
                               QTransform::fromTranslate(place.center().x(), place.center().y());
    painter.save();
    painter.setClipRect(place, Qt::IntersectClip);
    painter.save();
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.setTransform(fromPixels * toPlace, true);
    painter.drawImage(QPoint(), picture.convertToFormat(QImage::Format_RGB32)); // Qt scales only that quickly
    painter.restore();
    if (aim && showsAim)
        PaintAim(painter, toPlace.map(outline), place);
    painter.restore();
}

QImage TCameraScene::Render() const {
    if (picture.isNull())
        return {};
    QImage result(Size(), QImage::Format_RGB32);
    result.fill(Qt::black);
    QPainter painter(&result);
    Paint(painter, result.rect());
    return result;
}
