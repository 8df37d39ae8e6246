#pragma once

#include "platform/ui/MdiFrameWindow.h"
#include "view/ui/ViewCommands.h"

class QSplitter;

// What stands in the window of a spectrum: its plot, and below a splitter bar its overview pane.
class CChildFrame : public CDocumentWindow {
    Q_OBJECT

  public:
    static constexpr double USUAL_FRACTION = 0.8;

    // The fraction is the plot's share of the height that the overview's header and the bar leave.
    CChildFrame(CWyvDoc& document, CSpectrumWindows& windows, double fraction);

    CWyvView& View() const { return *m_view; }
    double Fraction() const { return m_fraction; }
    CCommandTarget* ActiveView() const override { return m_commands.get(); }
    QSize sizeHint() const override; // once the window is no longer maximised

  Q_SIGNALS:
    void FractionChanged(double fraction); // by the user
    void NextRequested();

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    int SharedHeight() const;
    void ApplyFraction();
    void SetFraction(double fraction);
    void OnToggleSplitter();
    bool TakeWindowKey(QKeyEvent& key);
    void UpdateIcon();

    QSplitter* m_splitter;
    CWyvView* m_view;
    std::unique_ptr<CViewCommands> m_commands;
    double m_fraction;
    int m_icon = 0;
};
