#include "editor/ui/WindowPlace.h"

#include "platform/ui/Application.h"
#include "platform/ui/WindowPlacement.h"

#include <QWidget>

namespace Kez {

static constexpr const char* Names[] = {"WndX", "WndY", "WndW", "WndH"};

void StoreWindowPlace(const QWidget& window, const char* section) {
    CSettings& settings = Application().Settings();
    const CSettings::CGroup group(settings);
    const QRect place = window.normalGeometry();
    const int values[] = {place.x(), place.y(), place.width(), place.height()};
    for (size_t i = 0; i < std::size(Names); i++)
        (void)settings.SetInt(section, Names[i], values[i]);
}

void RestoreWindowPlace(QWidget& window, const char* section) {
    int values[std::size(Names)];
    for (size_t i = 0; i < std::size(Names); i++)
        values[i] = Application().Settings().GetInt(section, Names[i]);
    const QRect place(values[0], values[1], values[2], values[3]);
    if (IsRectOnScreen(place))
        window.setGeometry(place);
}

} // namespace Kez
