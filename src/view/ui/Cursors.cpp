#include "view/ui/Cursors.h"

#include "platform/ui/Pictures.h"
#include "view/Ids.h"

#include <QGuiApplication>
#include <QPixmap>

static constexpr int HOT_SPOT = 11; // in both directions, in all pictures

static QCursor LoadCursor(EViewPicture picture) {
    const QPixmap pixmap = LoadPicture(picture);
    // Under X11, Qt 6.4 takes the hot spot in pixels of the screen, whatever their scale.
    const double scale = QGuiApplication::platformName() == u"xcb" ? pixmap.devicePixelRatio() : 1;
    const int spot = static_cast<int>((HOT_SPOT + 0.5) * scale);
    return QCursor(pixmap, spot, spot);
}

QCursor PlotCursor(EMouseMode mode, Qt::MouseButton held) {
    switch (mode) {
    case EMouseMode::Pointer:
        break;
    case EMouseMode::IdentifyK:
        return LoadCursor(IDB_CURSOR_K_LINES);
    case EMouseMode::IdentifyL:
        return LoadCursor(IDB_CURSOR_L_LINES);
    case EMouseMode::Pan:
        return held == Qt::LeftButton ? Qt::ClosedHandCursor : Qt::OpenHandCursor;
    case EMouseMode::ZoomBand:
        if (held == Qt::NoButton)
            return LoadCursor(IDB_CURSOR_ZOOM);
        return LoadCursor(held == Qt::LeftButton ? IDB_CURSOR_ZOOM_BAND : IDB_CURSOR_ZOOM_OUT);
    case EMouseMode::FirstPeak:
        return LoadCursor(IDB_CURSOR_FIRST_PEAK);
    case EMouseMode::SecondPeak:
        return LoadCursor(IDB_CURSOR_SECOND_PEAK);
    }
    return LoadCursor(IDB_CURSOR_POINTER);
}
