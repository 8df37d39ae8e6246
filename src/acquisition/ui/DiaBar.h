#pragma once

#include "platform/ui/Dialog.h"

class CAcquisition;
class CCommandRouter;
class COpenSpectra;
class CTextProgressCtrl;
class CWyvDoc;

// The acquisition bar: the buttons of a measurement, and the state of the document that is being measured, or else of
// the active one. It keeps itself up to date.
class CDiaBar : public CDialog {
  public:
    CDiaBar(CCommandRouter& commands, QSize iconSize, COpenSpectra& spectra, const CAcquisition& acquisition);

    void ShowAveragingRow(bool show);

  protected:
    void changeEvent(QEvent* event) override;

  private:
    void AddButtons(CCommandRouter& commands, QSize iconSize);
    void ShowEquipmentRows();
    void UpdateProgress();
    void EnableControls(const CWyvDoc* document);
    void SetIndicatorsActive(bool isProgressActive, bool isDeadTimeActive);

    COpenSpectra& m_spectra;
    const CAcquisition& m_acquisition;
    CTextProgressCtrl* m_progress = nullptr;
    CTextProgressCtrl* m_deadTime = nullptr;
};
