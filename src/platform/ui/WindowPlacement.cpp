#include "platform/ui/WindowPlacement.h"

#include "platform/ui/Application.h"
#include "platform/ui/FrameWindow.h"

#include <QApplication>
#include <QDockWidget>
#include <QRegion>
#include <QScreen>
#include <QToolBar>
#include <QWidget>

#include <algorithm>
#include <limits>
#include <vector>

static constexpr int NOWHERE = -1'000'000; // far beyond every screen, and safe to calculate with

static int Load(const std::string& section, const std::string& name) {
    return std::clamp(Application().Settings().GetInt(section, name, NOWHERE), NOWHERE, -NOWHERE);
}

static void Store(const std::string& section, const std::string& name, int value) {
    (void)Application().Settings().SetInt(section, name, value);
}

// The place itself if the screens show all of it, else the nearest one on the screen that shows the most. `title` is
// the height that the window's frame needs above the place.
static QRect WithinScreens(QRect place, const QWidget& window, int title) {
    QRegion unseen = place;
    QRect room;
    const auto shown = [&](const QRect& area) { return qint64((area & place).width()) * (area & place).height(); };
    for (const QScreen* screen : QGuiApplication::screens()) {
        unseen -= screen->availableGeometry();
        if (room.isNull() || shown(screen->availableGeometry()) > shown(room))
            room = screen->availableGeometry();
    }
    if (unseen.isEmpty())
        return place;
    room.setTop(room.top() + title);
    place.setSize(place.size().boundedTo(room.size()).expandedTo(window.minimumSize()));
    place.moveRight(std::min(place.right(), room.right()));
    place.moveBottom(std::min(place.bottom(), room.bottom()));
    place.moveTopLeft({std::max(place.left(), room.left()), std::max(place.top(), room.top())});
    return place;
}

// A window that has not been shown does not know its frame.
static int TitleHeight(const QWidget& window) {
    return 2 * window.fontMetrics().height();
}

// A dialog by structure gets its size only when it is shown.
static QSize ComingSize(const QWidget& window) {
    return window.testAttribute(Qt::WA_Resized) || !window.layout() ? window.size() : window.sizeHint();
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
    const QRect frame(stored, ComingSize(window) + QSize(0, TitleHeight(window)));
    const bool isGood = IsRectOnScreen(frame);
    if (isGood || fallback)
        window.move(isGood ? WithinScreens(frame, window, 0).topLeft() : *fallback);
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
        window.setGeometry(WithinScreens(place, window, TitleHeight(window)));
    return isGood;
}

void MoveClearOfOthers(QWidget& window, QSize coming) {
    const QSize size = ComingSize(window).expandedTo(coming) + QSize(0, TitleHeight(window));
    const QRect screen = window.screen()->availableGeometry();
    std::vector<QRect> others;
    std::vector<int> lefts = {window.x(), screen.left(), screen.right() + 1 - size.width()};
    std::vector<int> tops = {window.y(), screen.top(), screen.bottom() + 1 - size.height()};
    for (const QWidget* other : QApplication::topLevelWidgets()) {
        const QRect place = other->frameGeometry();
        if (other == &window || other == Application().MainWindow() || !other->isVisible() || other->isMinimized())
            continue;
        others.push_back(place);
        lefts.insert(lefts.end(), {place.left() - size.width(), place.right() + 1});
        tops.insert(tops.end(), {place.top() - size.height(), place.bottom() + 1});
    }
    // While a modal dialog is open, nobody needs them.
    if (const CFrameWindow* main = Application().MainWindow(); main && !window.isModal())
        for (const QWidget* bar : main->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
            if (bar->isVisible() && (qobject_cast<const QToolBar*>(bar) || qobject_cast<const QDockWidget*>(bar)))
                others.emplace_back(bar->mapToGlobal(QPoint()), bar->size());
    // First what would be covered or beyond the screen, then how far it is.
    const auto areaOf = [](const QRect& place) { return qint64(place.width()) * place.height(); };
    std::pair<qint64, int> best{std::numeric_limits<qint64>::max(), 0};
    const QPoint usual = window.pos();
    for (const int left : lefts)
        for (const int top : tops) {
            const QRect place(QPoint(left, top), size);
            qint64 lost = areaOf(place) - areaOf(place & screen);
            for (const QRect& other : others)
                lost += areaOf(place & other);
            const std::pair cost{lost, (place.topLeft() - usual).manhattanLength()};
            if (cost < best) {
                best = cost;
                window.move(place.topLeft());
            }
        }
}

bool IsRectOnScreen(const QRect& place, QSize least) {
    const QList<QScreen*> screens = QGuiApplication::screens();
    return std::any_of(screens.begin(), screens.end(), [&](const QScreen* screen) {
        const QRect shown = screen->geometry() & place;
        return shown.width() >= least.width() && shown.height() >= least.height();
    });
}
