#pragma once

#include "platform/Commands.h"
#include "platform/Resources.h"

#include <QElapsedTimer>
#include <QObject>
#include <QTimer>

#include <functional>
#include <map>
#include <vector>

class QAction;
class QKeySequence;
class QMenu;
class QMenuBar;
class QWidget;

// The numbered commands of one window: one QAction for each, shared by menus, bars and keys. A command goes along the
// route; the first target that knows it runs it and decides how it shows. Nobody: grey.
//
// Rules run when the program becomes idle, before a menu opens, and before a command runs. When nothing happens,
// nothing runs.
class CCommandRouter : public QObject {
    Q_OBJECT

  public:
    using TRoute = std::function<std::vector<CCommandTarget*>()>; // in the order in which they are asked

    CCommandRouter(QWidget& window, TRoute route);

    // The command's one action, with the prompt, tool tip and picture of its number.
    QAction* Action(int id);

    // Runs a command; false when nobody knows it or its rule disables it.
    bool Send(int id);
    // The same from the event loop, after what runs now.
    void Post(int id);

    TCommandState State(int id) const;
    void Update(); // asks all rules now

    // Appends items. The places of the recent files and of the open windows become a row for each.
    void FillMenu(QMenu& menu, const TMenuItem* items, size_t count);
    // The keys that the items name work wherever the focus is in the window, but a text field keeps its own.
    void FillMenuBar(QMenuBar& bar, int menu);
    // Shows the pop-up at `index` of a menu, at a point of the screen, until the user has chosen or left it. The
    // command `highlight` is marked when it opens.
    void ShowMenu(int menu, int index, QPoint position, int highlight = 0);
    // Further keys, which no menu names.
    void SetAccelerators(int table);

  Q_SIGNALS:
    void Updated(); // all rules have been asked

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    struct TEntry {
        QAction* action = nullptr;
        QString text; // of the menu
    };

    TEntry& Entry(int id);
    void UpdateAction(int id, const TEntry& entry);
    void AddItem(QWidget& menu, const TMenuItem& item);
    void AddKeysOf(const TMenuItem& item);
    void AddKeys(int id, const QKeySequence& keys);
    void OnIdle();

    QWidget& m_window;
    TRoute m_route;
    std::map<int, TEntry> m_entries;
    QElapsedTimer m_sinceUpdate;
    QTimer m_lateUpdate{this};
};

// The menu, at any depth, that holds a command itself. None when no menu does.
QMenu* FindMenuContainingCommand(QWidget& menuOrBar, int id);
