#include "services/ViewSettings.h"

#include <QGuiApplication>
#include <QScreen>

static constexpr const char* VERTICAL_TILING = "Vertical Tiling";
static constexpr int32_t NOT_CHOSEN = -1;

TViewSettings ReadViewSettings(const CSettings& settings) {
    TViewSettings view;
    const auto read = [&settings]<class T>(const char* name, T& value) {
        value = static_cast<T>(settings.GetInt(TViewSettings::SECTION, name, static_cast<int32_t>(value)));
    };
    read(TViewSettings::LOG_SCALE, view.logScale);
    read(TViewSettings::SHOW_LABELS, view.showLabels);
    read(TViewSettings::SHOW_LABEL_BOXES, view.showLabelBoxes);
    read(TViewSettings::SHOW_SCALE, view.showScale);
    read(TViewSettings::SHOW_GRID, view.showGrid);
    read(TViewSettings::ELEMENT_REPRESENTATION, view.elementRepresentation);
    return view;
}

bool IsVerticalTiling(CSettings& settings) {
    const int32_t stored = settings.GetInt(TViewSettings::SECTION, VERTICAL_TILING, NOT_CHOSEN);
    if (stored == 0 || stored == 1)
        return stored;
    const bool wide = IsWideScreen();
    (void)SaveVerticalTiling(settings, wide); // unsaved, the screen decides again the next time
    return wide;
}

TStatus SaveVerticalTiling(CSettings& settings, bool vertical) {
    return settings.SetInt(TViewSettings::SECTION, VERTICAL_TILING, vertical);
}

bool IsWideScreen() {
    const QScreen* screen = QGuiApplication::primaryScreen();
    return screen && 2 * screen->size().width() > 3 * screen->size().height();
}
