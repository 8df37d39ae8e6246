#pragma once

#include <QObject>
#include <QWidget>

#include <functional>
#include <map>

// Follows the windows that come and go, and knows when input reaches them. A message whose Enter agrees to a loss fails
// the test.
class CScreen final : public QObject {
  public:
    // It is called just before a window appears.
    explicit CScreen(std::function<void(QWidget&)> onShown);

    // The open menu or list, else the modal dialog; null when there is neither.
    static QWidget* Front();
    // Its title, or the text of a message.
    static std::string Describe(const QWidget& window);

    // False while the program makes the user wait: in an event loop that belongs to no window, or when it drops keys.
    // `restingLevel` is the depth of event loops in which the main window is used.
    bool TakesInput(int restingLevel);

  private:
    bool eventFilter(QObject* watched, QEvent* event) override;
    bool event(QEvent* event) override;

    std::function<void(QWidget&)> m_onShown;
    std::map<const QWidget*, int> m_levels; // the depth of event loops at which each window has appeared
    bool m_hasKeyArrived = false;
};
