#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

// Commands that every program has.
enum EStandardCommand {
    ID_FILE_NEW = 57600,
    ID_FILE_OPEN = 57601,
    ID_FILE_CLOSE = 57602,
    ID_FILE_SAVE = 57603,
    ID_FILE_SAVE_AS = 57604,
    ID_FILE_RECENT_FIRST = 57616, // in a menu: the place of the recent files
    ID_FILE_RECENT_LAST = 57631,
    ID_WINDOW_CASCADE = 57650,
    ID_WINDOW_TILE_HORIZONTALLY = 57651, // one above the other
    ID_WINDOW_TILE_VERTICALLY = 57652,   // side by side
    ID_APP_ABOUT = 57664,
    ID_APP_EXIT = 57665,
    ID_HELP_INDEX = 57666,
    ID_HELP_CONTENTS = 57667,
    ID_HELP_WHAT_IS_THIS = 57669,
    ID_HELP = 57670,
    ID_HELP_DEFAULT = 57671,
    ID_NEXT_PANE = 57680,
    ID_PREVIOUS_PANE = 57681,
    ID_VIEW_TOOLBAR = 59392,
    ID_VIEW_STATUS_BAR = 59393,
    ID_WINDOW_FIRST = 65280, // in a menu: the place of the open windows
    ID_WINDOW_LAST = 65535,
};

// How a command shows in menus, bars and dialogs.
struct TCommandState {
    bool enabled = true;
    std::optional<bool> checked = {}; // none: it never has a mark
    bool radio = false;               // the mark is that of one choice among several
    bool visible = true;
    std::optional<std::string> text = {}; // in place of the menu's text
};

// Something that carries out numbered commands: a view, a document, a frame, the application. The first of them that
// knows a command runs it and decides how it shows; a command that nobody knows is grey.
class CCommandTarget {
  public:
    CCommandTarget() = default;
    virtual ~CCommandTarget() = default;
    CCommandTarget(const CCommandTarget&) = delete;
    CCommandTarget& operator=(const CCommandTarget&) = delete;

    bool HandlesCommand(int id) const { return FindCommand(id) != nullptr; }
    TCommandState CommandState(int id) const;
    // The target may be gone afterwards.
    void RunCommand(int id) const;
    std::vector<int> HandledCommands() const;
    // Expires when the target is destroyed.
    std::weak_ptr<CCommandTarget> Watch() const { return m_self; }

    // The handler may take the command's number. The rule gives a TCommandState, or a bool: whether it is enabled.
    // A second handler for a command is a defect, and the first one stays.
    template<class THandler>
    void OnCommand(int id, THandler handler) {
        OnCommands(id, id, std::move(handler));
    }
    template<class THandler, class TRule>
    void OnCommand(int id, THandler handler, TRule rule) {
        OnCommands(id, id, std::move(handler), std::move(rule));
    }
    template<class THandler>
    void OnCommands(int first, int last, THandler handler) {
        AddCommands(last, {first, WithNumber(std::move(handler)), {}});
    }
    template<class THandler, class TRule>
    void OnCommands(int first, int last, THandler handler, TRule rule) {
        AddCommands(last, {first, WithNumber(std::move(handler)), [rule = WithNumber(std::move(rule))](int id) {
                               if constexpr (std::is_same_v<decltype(rule(id)), bool>)
                                   return TCommandState{.enabled = rule(id)};
                               else
                                   return rule(id);
                           }});
    }

  protected:
    // For a class that gives a command of its base class another handler. Removes the whole range that has it.
    void RemoveCommand(int id);
    // What RunCommand holds on to while a handler runs, for a target whose owner may let go of it meanwhile.
    virtual std::shared_ptr<const void> KeepAlive() const { return nullptr; }

  private:
    struct TCommand {
        int first;
        std::function<void(int)> run;
        std::function<TCommandState(int)> rule;
    };

    template<class TFunction>
    static auto WithNumber(TFunction function) {
        if constexpr (std::is_invocable_v<TFunction, int>)
            return function;
        else
            return [function = std::move(function)](int) { return function(); };
    }
    void AddCommands(int last, TCommand command);
    const TCommand* FindCommand(int id) const;

    std::map<int, TCommand> m_commands;                                   // by their last number
    std::shared_ptr<CCommandTarget> m_self{this, [](CCommandTarget*) {}}; // owns nothing
};
