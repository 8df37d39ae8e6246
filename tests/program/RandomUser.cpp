#include "program/RandomUser.h"

#include <QApplication>
#include <QThread>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

// A step that opens a dialog returns only when later steps have closed it, so each has a timer of its own.
void CRandomUser::Schedule() {
    QTimer::singleShot(1ms, Qt::PreciseTimer, this, &CRandomUser::OnTurn);
}

void CRandomUser::OnTurn() {
    Schedule();
    const int level = thread()->loopLevel();
    if (m_busyLevels.contains(level))
        return;
    m_busyLevels.insert(level);
    TakeTurn();
    m_busyLevels.erase(level);
}

void CRandomUser::OnShown(QWidget& window) {
    m_dice.Note("(" + CScreen::Describe(window) + " appears)");
    m_patience.erase(&window);
}

void CRandomUser::Attend(QWidget& window) {
    static constexpr size_t FEW_STEPS = 4;
    static constexpr size_t MOST_STEPS = 60;
    static constexpr int VAIN_TRIES = 20;
    if (Activate(window))
        return;
    const size_t most = m_dice.OneIn(4) ? std::min(2 * CRandomHands::ControlsOf(window).size(), MOST_STEPS) : FEW_STEPS;
    int& patience = m_patience.try_emplace(&window, m_dice.Below(most) + 1).first->second;
    if (patience-- > 0 || (m_hands.HasNews(window) && !m_dice.OneIn(10)))
        return m_hands.Use(window);
    if (patience < -VAIN_TRIES)
        m_patience.erase(&window); // it stays open because it wants something, like a value that must be entered
    if (&window == m_floating) {
        m_patience.erase(&window);
        m_floating = nullptr;
        if (!m_dice.OneIn(3))
            return;
    }
    m_hands.Leave(window, !m_dice.OneIn(3));
}

bool CRandomUser::Activate(QWidget& window) {
    if (window.isActiveWindow())
        m_activated = nullptr;
    if (window.isActiveWindow() || window.windowType() == Qt::Popup || std::exchange(m_activated, &window) == &window)
        return false;
    window.activateWindow();
    return true;
}

void CRandomUser::TurnToFloatingWindow(const QWidget& mainWindow) {
    std::vector<QWidget*> windows;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (window->isVisible() && window != &mainWindow && window->windowType() != Qt::ToolTip)
            windows.push_back(window);
    std::ranges::sort(windows, {}, [](const QWidget* window) { return CScreen::Describe(*window); });
    if (!windows.empty())
        m_floating = m_dice.Pick(windows);
}

void CRandomUser::GiveUp(const char* complaint) {
    ADD_FAILURE() << complaint;
    std::fflush(stdout);
    std::abort();
}

int CRandomUser::FromEnvironment(const char* name, int otherwise) {
    return qEnvironmentVariableIsSet(name) ? qEnvironmentVariableIntValue(name) : otherwise;
}
