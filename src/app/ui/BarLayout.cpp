#include "app/ui/BarLayout.h"

#include "platform/Text.h"

#include <QDockWidget>
#include <QMainWindow>
#include <QToolBar>

#include <set>
#include <sstream>

static constexpr const char* IS_SAVED = "LoadToolBars";
static constexpr const char* CHECK_STRING = "CheckString"; // the numbers of the bars: "1235 30120 z"
static constexpr const char* STATE_SECTION = "Toolbars";
static constexpr const char* STATE = "State";

QList<QWidget*> FindBars(const QMainWindow& window) {
    QList<QWidget*> bars = window.findChildren<QWidget*>(Qt::FindDirectChildrenOnly);
    bars.removeIf([](const QWidget* child) {
        const bool isBar = qobject_cast<const QToolBar*>(child) || qobject_cast<const QDockWidget*>(child);
        return !isBar || child->objectName().toInt() == 0;
    });
    return bars;
}

static std::multiset<int> BarNumbers(const QMainWindow& window) {
    std::multiset<int> numbers;
    for (const QWidget* bar : FindBars(window))
        numbers.insert(bar->objectName().toInt());
    return numbers;
}

static bool ToolbarLayoutMatches(const QMainWindow& window, const CSettings& section) {
    std::istringstream text(section.GetText("", CHECK_STRING));
    std::multiset<int> saved;
    for (int number = 0; text >> number;)
        saved.insert(number);
    return saved == BarNumbers(window);
}

void SaveBarLayout(const QMainWindow& window, CSettings section) {
    std::string numbers;
    for (const int number : BarNumbers(window))
        numbers += SafeFormat("%d ", number);
    // A layout that cannot be stored costs the user nothing but the layout.
    const CSettings::CGroup group(section);
    (void)section.SetBinary(STATE_SECTION, STATE, window.saveState().toStdString());
    (void)section.SetInt("", IS_SAVED, 1);
    (void)section.SetText("", CHECK_STRING, numbers + "z");
}

bool RestoreBarLayout(QMainWindow& window, const CSettings& section) {
    return section.GetInt("", IS_SAVED) != 0 && ToolbarLayoutMatches(window, section) &&
           window.restoreState(QByteArray::fromStdString(section.GetBinary(STATE_SECTION, STATE).value_or("")));
}
