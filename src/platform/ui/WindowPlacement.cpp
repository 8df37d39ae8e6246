#include "platform/ui/WindowPlacement.h"

#include "platform/ui/Application.h"

#include <QGuiApplication>
#include <QScreen>
#include <QWidget>

#include <algorithm>

static constexpr int NOWHERE = -1'000'000; // far beyond every screen, and safe to calculate with

static int Load(const std::string& section, const std::string& name) {
    return std::clamp(Application().Settings().GetInt(section, name, NOWHERE), NOWHERE, -NOWHERE);
}

static void Store(const std::string& section, const std::string& name, int value) {
    (void)Application().Settings().SetInt(section, name, value);
}

void SaveWindowOnFlag(const std::string& section, const std::string& name, bool on) {
    Store(section, name + ".On", on);
}

bool IsWindowOnFlag(const std::string& section, const std::string& name) {
    return Application().Settings().GetInt(section, name + ".On") != 0;
}

void SaveWindowPosition(const QWidget& window, const std::string& section, const std::string& name) {
    Store(section, name + ".X", window.x());
    Store(section, name + ".Y", window.y());
}

void ClearWindowPosition(const std::string& section, const std::string& name) {
    (void)Application().Settings().DeleteValue(section, name + ".X");
    (void)Application().Settings().DeleteValue(section, name + ".Y");
}

bool RestoreWindowPosition(QWidget& window, const std::string& section, const std::string& name,
                           std::optional<QPoint> fallback) {
    const QPoint stored(Load(section, name + ".X"), Load(section, name + ".Y"));
    const bool isGood = IsRectOnScreen({stored, window.size()});
    if (isGood || fallback)
        window.move(isGood ? stored : *fallback);
    return isGood || fallback;
}

TRectNames RectNames(const std::string& name) {
    return {name + " PosX", name + " PosY", name + " Width", name + " Height"};
}

void SaveWindowRect(const QWidget& window, const std::string& section, const TRectNames& names) {
    const CSettings::CGroup group(Application().Settings());
    const QRect place = window.normalGeometry();
    const int values[] = {place.x(), place.y(), place.width(), place.height()};
    for (size_t i = 0; i < names.size(); i++)
        Store(section, names[i], values[i]);
}

bool RestoreWindowRect(QWidget& window, const std::string& section, const TRectNames& names) {
    const QRect place(Load(section, names[0]), Load(section, names[1]), Load(section, names[2]),
                      Load(section, names[3]));
    const bool isGood = IsRectOnScreen(place);
    if (isGood)
        window.setGeometry(place);
    return isGood;
}

bool IsRectOnScreen(const QRect& place, QSize least) {
    const QList<QScreen*> screens = QGuiApplication::screens();
    return std::any_of(screens.begin(), screens.end(), [&](const QScreen* screen) {
        const QRect shown = screen->geometry() & place;
        return shown.width() >= least.width() && shown.height() >= least.height();
    });
}
