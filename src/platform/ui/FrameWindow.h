#pragma once

#include "platform/ui/CommandRouter.h"
#include "platform/ui/ToolBarEx.h"

#include <QMainWindow>

#include <string>
#include <string_view>
#include <vector>

class CDocument;
class CDocuments;
class QLabel;

// A program's main window: the menu and keys with its number, toolbars, and a status line whose first pane shows
// messages and the prompts of commands. The first one made is the application's main window.
class CFrameWindow : public QMainWindow, public CCommandTarget {
    Q_OBJECT

  public:
    explicit CFrameWindow(int id);
    ~CFrameWindow() override;

    CCommandRouter& Commands() { return m_commands; }

    // The target is asked after the window itself, until it is destroyed. A command that the window or another added
    // target handles already is a defect.
    void AddCommandTarget(CCommandTarget& target);
    // Who is asked for a command: the active view, its document, what ActiveChild names, the window, the added targets,
    // the documents, the application.
    std::vector<CCommandTarget*> CommandRoute();
    // A command that shows and hides a bar, marked while it is shown.
    static void OnToggleBar(CCommandTarget& owner, int command, QWidget& bar);

    CToolBarEx* AddToolBar(int id, std::string_view title);

    // The first pane until the next text; empty: the idle text.
    void SetStatus(std::string_view text);
    std::string GetStatus() const { return m_status; }

    // The button or control of a command in the bars, or the control with that id anywhere in the window; null when
    // none is to be seen.
    QWidget* FindCommandControl(int id) const;

    // The documents shown here, null at their end. The window closes only when all of them do. Files dropped on it are
    // opened.
    void SetDocuments(CDocuments* documents);

  protected:
    void OnToggleBar(int command, QWidget& bar) { OnToggleBar(*this, command, bar); }

    virtual CCommandTarget* ActiveView() const { return nullptr; }
    virtual CCommandTarget* ActiveChild() const { return nullptr; }

    // Runs with the rules of the commands: the place to refresh titles and panes.
    virtual void OnIdle() {}
    // Whether the window may close.
    virtual bool OnClose();

    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    bool event(QEvent* event) override;

  private:
    CCommandRouter m_commands;
    std::vector<std::weak_ptr<CCommandTarget>> m_addedTargets;
    CDocuments* m_documents = nullptr;
    QLabel* m_statusPane;
    std::string m_status;
};

// The title for a document's windows, with a star while it holds unsaved work.
std::string WindowTitleOf(const CDocument& document);
