#pragma once

#include "platform/ui/MdiFrameWindow.h"
#include "xraydata/ElementSelection.h"

#include <optional>

class CCustomBar;
class CProductBox;
class CWyvDoc;
struct TServices;

// The main window: its menu, bars, caption and status line, and where they stand.
//
// A module adds a bar of its own as a QDockWidget whose object name is the bar's number, before RestoreLayout. The
// frame then keeps its place, puts it on the right by default, and hides it from operators. iconSize is that of the
// buttons.
class CMainFrame : public CMdiFrameWindow {
    Q_OBJECT

  public:
    explicit CMainFrame(const TServices& services);

    // Puts the window and all its bars where they were when it last closed.
    void RestoreLayout();

    void ShowInstrument(std::string_view caption);
    void ShowActivity(std::string_view text);
    void ShowProgress(const CWyvDoc* document); // in the operator's panel

    QMenu* createPopupMenu() override;

    // Asked once all documents are closed. False keeps the program open.
    std::function<bool()> mayEnd;

  Q_SIGNALS:
    // Tool windows go to their default places too.
    void DefaultLayoutApplied();
    // The moment to store settings. The user may still keep a document, and with it the program, open.
    void Closing();
    // All documents are closed, and the program ends.
    void Closed();

  protected:
    void OnIdle() override;
    bool OnClose() override;

  private:
    bool IsOperator() const;
    CSettings BarSettings() const;
    void RemoveHomeMenuItems();
    void CreateBars();
    QLabel* AddPane(int id, int width);
    void ApplyDefaultBarLayout();
    void ResetBarLayout();
    void ToggleDoubleSizeButtons();
    void UpdateCaption();

    const TServices& m_services;
    std::vector<CToolBarEx*> m_buttonBars; // in their default order
    CCustomBar* m_operatorPanel = nullptr;
    CProductBox* m_productBox;
    QLabel* m_instrumentPane;
    QLabel* m_activityPane;
    QLabel* m_elementsPane;
    std::optional<TElementList> m_shownElements;
};
