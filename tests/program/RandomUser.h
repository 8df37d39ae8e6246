#pragma once

#include "program/RandomHands.h"
#include "program/Screen.h"
#include "program/SteppedThreads.h"

#include <set>

// Somebody who uses the windows of a program at random, one step in each turn, while the program runs its event loops.
// docs/architecture.md says how to choose seed and length.
class CRandomUser : public QObject {
  public:
    static int FromEnvironment(const char* name, int otherwise);

  protected:
    static constexpr int RESTING_LEVEL = 1; // of event loops, as in main

    explicit CRandomUser(unsigned seed) : m_dice(seed) {}

    // From now on there are turns.
    void Schedule();
    virtual void TakeTurn() = 0;
    virtual void OnShown(QWidget& window);

    // The user stays in a window for a few steps; longer now and then, and while there is something new to try.
    void Attend(QWidget& window);
    // The screen that Qt only pretends to have has no window manager to do it. True when it takes this turn.
    bool Activate(QWidget& window);
    void TurnToFloatingWindow(const QWidget& mainWindow);

    // There is no way out of the program's event loops.
    [[noreturn]] static void GiveUp(const char* complaint);

    const CSteppedThreads m_stepped;
    CDice m_dice;
    CScreen m_screen{std::bind_front(&CRandomUser::OnShown, this)};
    CRandomHands m_hands{m_dice};
    QPointer<QWidget> m_floating; // the one that has the user's attention

  private:
    void OnTurn();

    std::set<int> m_busyLevels; // of the event loops in which a step is being taken
    std::map<const QWidget*, int> m_patience;
    const QWidget* m_activated = nullptr;
};
