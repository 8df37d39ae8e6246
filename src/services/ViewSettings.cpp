#include "services/ViewSettings.h"

#include "common/UserSettings.h"

#include <QGuiApplication>
#include <QScreen>

TViewSettings DefaultViewSettings() {
    return {LOG_SCALE.otherwise,  SHOW_LABELS.otherwise, SHOW_LABEL_BOXES.otherwise,
            SHOW_SCALE.otherwise, SHOW_GRID.otherwise,   ELEMENT_REPRESENTATION.otherwise};
}

TViewSettings ReadViewSettings(const CSettings& settings) {
    return {Get(settings, LOG_SCALE),  Get(settings, SHOW_LABELS), Get(settings, SHOW_LABEL_BOXES),
            Get(settings, SHOW_SCALE), Get(settings, SHOW_GRID),   Get(settings, ELEMENT_REPRESENTATION)};
}

bool IsVerticalTiling(CSettings& settings) {
    if (const int32_t chosen = Get(settings, VERTICAL_TILING); chosen != VERTICAL_TILING.otherwise)
        return chosen;
    const bool wide = IsWideScreen();
    (void)Set(settings, VERTICAL_TILING, wide); // unsaved, the screen decides again the next time
    return wide;
}

bool IsWideScreen() {
    const QScreen* screen = QGuiApplication::primaryScreen();
    return screen && 2 * screen->size().width() > 3 * screen->size().height();
}
