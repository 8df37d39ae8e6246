#pragma once

#include "platform/Commands.h"

#include <QObject>
#include <QPointer>

class CCompareBar;
class CFrameWindow;
class COpenSpectra;

// The main window's commands for the active document, and the legend.
class CDocumentCommands : public QObject, public CCommandTarget {
  public:
    CDocumentCommands(COpenSpectra& spectra, CFrameWindow& frame);
    ~CDocumentCommands() override;

    void ShowCompareLegend(bool show = true);
    // When the main window has been shown, and before it closes: whether and where the legend is open.
    void RestoreLegend();
    void SaveLegend() const;

  private:
    void OnClearElements();

    COpenSpectra& m_spectra;
    CFrameWindow& m_frame;
    QPointer<CCompareBar> m_legend; // a child of the main window
    bool m_isLegendPlaced = false;
};
