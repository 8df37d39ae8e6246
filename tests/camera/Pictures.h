#pragma once

#include "camera/CameraScene.h"
#include "camera/PictureAnalysis.h"

#include <QPainter>
#include <gtest/gtest.h>

// Generated pictures, and what can be measured in those that the program shows.

inline QImage Plain(QSize size, QColor color) {
    QImage picture(size, QImage::Format_RGB32);
    picture.fill(color);
    return picture;
}

// The centre is in the numbers of pixels.
inline QImage WithDisc(QImage picture, QPointF centre, QSizeF size, QColor color) {
    QPainter painter(&picture);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(color);
    painter.drawEllipse(centre + QPointF(0.5, 0.5), size.width() / 2, size.height() / 2);
    painter.end();
    return picture;
}

inline const QColor GLOW(0, 255, 60);

inline QImage WithMarks(QImage picture, const QPolygon& corners) {
    const QColor colors[] = {{130, 25, 0}, {110, 130, 0}, {0, 50, 140}, {130, 0, 80}};
    for (int i = 0; i < corners.size(); ++i)
        picture = WithDisc(picture, corners[i], {18, 18}, colors[i]);
    return picture;
}

// The box around what glows.
inline QRectF GlowIn(TCameraScene scene) {
    scene.showsAim = false;
    const QImage picture = scene.Render();
    QRect box;
    for (int y = 0; y < picture.height(); ++y) {
        for (int x = 0; x < picture.width(); ++x) {
            if (const QRgb pixel = picture.pixel(x, y); qGreen(pixel) - qRed(pixel) > 110)
                box |= QRect(x, y, 1, 1);
        }
    }
    return box;
}

// The box around the aim's ellipse, from its lines: they run from the edges of the picture up to it.
inline QRectF AimIn(TCameraScene scene) {
    scene.picture = Plain(scene.picture.size(), Qt::black);
    const QImage picture = scene.Render();
    const auto extent = [&](const QImage& across) {
        const auto redness = [&](int x, int y) { return qRed(across.pixel(x, y)) - qGreen(across.pixel(x, y)); };
        int row = 0;
        for (int y = 0; y < across.height(); ++y)
            row = redness(0, y) > redness(0, row) ? y : row;
        int first = 0;
        int last = across.width() - 1;
        while (first < last && redness(first, row) > 50)
            ++first;
        while (last > first && redness(last, row) > 50)
            --last;
        return std::pair(first - 0.7, last + 1.7); // to the middle of the pen
    };
    const auto [left, right] = extent(picture);
    const auto [top, bottom] = extent(picture.transformed(QTransform(0, 1, 1, 0, 0, 0)));
    return {QPointF(left, top), QPointF(right, bottom)};
}

inline void ExpectAimCoversGlow(TCameraScene scene, double pixels) {
    scene.zoom = 1;
    const QRectF glow = GlowIn(scene);
    const QRectF aim = AimIn(scene);
    ASSERT_FALSE(glow.isEmpty());
    EXPECT_NEAR(aim.left(), glow.left(), pixels);
    EXPECT_NEAR(aim.right(), glow.right(), pixels);
    EXPECT_NEAR(aim.top(), glow.top(), pixels);
    EXPECT_NEAR(aim.bottom(), glow.bottom(), pixels);
}
