#include "platform/ui/CommandRouter.h"

#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"

#include <QAbstractEventDispatcher>
#include <QAbstractSpinBox>
#include <QAction>
#include <QActionGroup>
#include <QApplication>
#include <QComboBox>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QPointer>
#include <QTextEdit>

#include <algorithm>
#include <cassert>

static constexpr int SHORTEST_PAUSE = 50; // between two runs of the rules when idle, in ms

// Commands with a row for each of a list that grows and shrinks.
static constexpr std::pair<int, int> LISTS_IN_MENUS[] = {
    {ID_FILE_RECENT_FIRST, ID_FILE_RECENT_LAST},
    {ID_WINDOW_FIRST, ID_WINDOW_LAST},
};

// The rows of a list have the texts of its first.
static int WithTexts(int command) {
    for (const auto& [first, last] : LISTS_IN_MENUS)
        if (first < command && command <= last)
            return first;
    return command;
}

static bool IsTextField(const QWidget* widget) {
    const auto* box = qobject_cast<const QComboBox*>(widget);
    return qobject_cast<const QLineEdit*>(widget) || qobject_cast<const QPlainTextEdit*>(widget) ||
           qobject_cast<const QTextEdit*>(widget) || qobject_cast<const QAbstractSpinBox*>(widget) ||
           (box && box->isEditable());
}

static bool IsEditingKey(const QKeyEvent& key) {
    static constexpr QKeySequence::StandardKey KEYS[] = {
        QKeySequence::Cut,    QKeySequence::Copy, QKeySequence::Paste,     QKeySequence::Undo,
        QKeySequence::Delete, QKeySequence::Redo, QKeySequence::SelectAll,
    };
    return (key.key() == Qt::Key_Insert && key.modifiers() == Qt::NoModifier) ||
           std::any_of(std::begin(KEYS), std::end(KEYS), [&key](auto standard) { return key.matches(standard); });
}

// As menus name them.
static QKeySequence KeysOf(QString name) {
    name.replace(QStringLiteral("Enter"), QStringLiteral("Return")); // Qt's Enter is that of the number pad
    name.replace(QStringLiteral("PgDn"), QStringLiteral("PgDown"));
    const QKeySequence keys(name, QKeySequence::PortableText);
    assert(!keys.toString().isEmpty()); // the table has a key that Qt does not know
    return keys;
}

// Letters, Space and Esc are for the control with the focus. The frame itself takes F1.
static bool IsLeftToControls(const QKeySequence& keys) {
    const int key = keys[0].toCombined();
    return key <= Qt::Key_Escape || key == Qt::Key_F1;
}

CCommandRouter::CCommandRouter(QWidget& window, TRoute route)
    : QObject(&window), m_window(window), m_route(std::move(route)) {
    m_lateUpdate.setSingleShot(true);
    connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this,
            &CCommandRouter::OnIdle);
}

CCommandRouter::TEntry& CCommandRouter::Entry(int id) {
    TEntry& entry = m_entries[id];
    if (!entry.action) {
        const QString texts = QtText(LoadText(WithTexts(id))); // prompt, line end, tool tip
        // Its parent is told the prompt when no menu bar is: the window.
        entry.action = new QAction(LoadIcon(id), texts.section(u'\n', 1, 1), &m_window);
        entry.action->setData(id);
        entry.action->setStatusTip(texts.section(u'\n', 0, 0));
        entry.action->setToolTip(texts.section(u'\n', 1, 1));
        entry.action->setWhatsThis(entry.action->statusTip());
        connect(entry.action, &QAction::triggered, this, [this, id] { Send(id); });
        UpdateAction(id, entry);
    }
    return entry;
}

QAction* CCommandRouter::Action(int id) {
    return Entry(id).action;
}

TCommandState CCommandRouter::State(int id) const {
    for (const CCommandTarget* target : m_route())
        if (target->HandlesCommand(id))
            return target->CommandState(id);
    return {.enabled = false};
}

bool CCommandRouter::Send(int id) {
    for (const CCommandTarget* target : m_route()) {
        if (!target->HandlesCommand(id))
            continue;
        const bool enabled = target->CommandState(id).enabled;
        const QPointer<CCommandRouter> guard(this); // the command may close the window
        if (enabled)
            target->RunCommand(id);
        if (const auto entry = guard ? m_entries.find(id) : m_entries.end(); guard && entry != m_entries.end())
            UpdateAction(id, entry->second);
        return enabled;
    }
    return false;
}

void CCommandRouter::Post(int id) {
    QMetaObject::invokeMethod(
        this, [this, id] { Send(id); }, Qt::QueuedConnection);
}

void CCommandRouter::UpdateAction(int id, const TEntry& entry) {
    const TCommandState state = State(id);
    QAction& action = *entry.action;
    action.setEnabled(state.enabled);
    action.setVisible(state.visible);
    if (state.radio && !action.actionGroup())
        (new QActionGroup(this))->addAction(&action); // a group of one makes a round mark
    action.setCheckable(state.checked.has_value());
    action.setChecked(state.checked.value_or(false));
    if (state.text)
        action.setText(QtText(*state.text));
    else if (!entry.text.isEmpty())
        action.setText(entry.text);
}

void CCommandRouter::Update() {
    m_sinceUpdate.start();
    for (const auto& [id, entry] : m_entries)
        UpdateAction(id, entry);
    Q_EMIT Updated();
}

void CCommandRouter::OnIdle() {
    const QWidget* modal = QApplication::activeModalWidget();
    if (modal && modal != &m_window)
        return; // nobody can reach the commands
    if (!m_sinceUpdate.isValid() || m_sinceUpdate.elapsed() >= SHORTEST_PAUSE)
        Update();
    else if (!m_lateUpdate.isActive())
        m_lateUpdate.start(SHORTEST_PAUSE); // its end makes the program idle once more
}

void CCommandRouter::AddItem(QWidget& menu, const TMenuItem& item) {
    if (item.items) {
        auto* popup = new QMenu(QtText(item.text), &menu);
        FillMenu(*popup, item.items, item.itemCount);
        menu.addAction(popup->menuAction());
    } else if (!item.command) {
        auto* separator = new QAction(&menu);
        separator->setSeparator(true);
        menu.addAction(separator);
    } else {
        TEntry& entry = Entry(item.command);
        entry.text = QtText(item.text);
        entry.action->setText(entry.text);
        entry.action->setIconText(entry.text.section(u'\t', 0, 0).remove(u'&')); // on a button without picture
        menu.addAction(entry.action);
    }
}

void CCommandRouter::FillMenu(QMenu& menu, const TMenuItem* items, size_t count) {
    for (const TMenuItem& item : std::span(items, count)) {
        AddItem(menu, item);
        for (const auto& [first, last] : LISTS_IN_MENUS)
            for (int id = first + 1; item.command == first && id <= last; ++id)
                menu.addAction(Action(id));
    }
    connect(&menu, &QMenu::aboutToShow, this, [this, &menu] {
        for (const QAction* action : menu.actions())
            if (const auto entry = m_entries.find(action->data().toInt()); entry != m_entries.end())
                UpdateAction(entry->first, entry->second);
    });
}

void CCommandRouter::FillMenuBar(QMenuBar& bar, int menu) {
    const TMenuResource* resource = CurrentResources().Menu(menu);
    for (const TMenuItem& item : resource ? resource->items : std::span<const TMenuItem>()) {
        AddItem(bar, item);
        AddKeysOf(item);
    }
}

void CCommandRouter::AddKeysOf(const TMenuItem& item) {
    for (const TMenuItem& inner : std::span(item.items, item.itemCount))
        AddKeysOf(inner);
    const QString name = QtText(item.text ? item.text : "").section(u'\t', 1);
    if (!name.isEmpty() && !IsLeftToControls(KeysOf(name)))
        AddKeys(item.command, KeysOf(name));
}

void CCommandRouter::AddKeys(int id, const QKeySequence& keys) {
    QAction* action = Action(id);
    if (!action->shortcuts().contains(keys)) // a command may stand in several menus
        action->setShortcuts(action->shortcuts() << keys);
    m_window.addAction(action);
}

void CCommandRouter::ShowMenu(int menu, int index, QPoint position, int highlight) {
    const TMenuResource* resource = CurrentResources().Menu(menu);
    if (!resource || index < 0 || static_cast<size_t>(index) >= resource->items.size())
        return;
    QMenu popup;
    FillMenu(popup, resource->items[index].items, resource->items[index].itemCount);
    if (highlight)
        popup.setActiveAction(Action(highlight));
    popup.exec(position);
}

void CCommandRouter::SetAccelerators(int table) {
    const TAcceleratorResource* resource = CurrentResources().Accelerators(table);
    for (const TAccelerator& accelerator : resource ? resource->keys : std::span<const TAccelerator>())
        AddKeys(accelerator.command, KeysOf(QtText(accelerator.keys)));
    m_window.installEventFilter(this);
}

// The window is asked before a key becomes a command, when the control with the focus has not claimed it. Text fields
// claim most of their keys, but not all, and none when they are read-only.
bool CCommandRouter::eventFilter(QObject*, QEvent* event) {
    if (event->type() != QEvent::ShortcutOverride)
        return false;
    if (IsTextField(QApplication::focusWidget()) && IsEditingKey(*static_cast<QKeyEvent*>(event))) {
        event->accept();
        return true;
    }
    for (const auto& [id, entry] : m_entries) // the key may come sooner than the next idle moment
        if (!entry.action->shortcut().isEmpty())
            UpdateAction(id, entry);
    return false;
}

QMenu* FindMenuContainingCommand(QWidget& menuOrBar, int id) {
    for (QAction* action : menuOrBar.actions()) {
        if (QMenu* popup = action->menu()) {
            if (QMenu* found = FindMenuContainingCommand(*popup, id))
                return found;
        } else if (action->data().toInt() == id) {
            return qobject_cast<QMenu*>(&menuOrBar);
        }
    }
    return nullptr;
}
