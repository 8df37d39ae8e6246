#pragma once

#include "document/CompareSpectrum.h"
#include "platform/ui/Dialog.h"

class CBkgListCtrl;
class COpenSpectra;
class CSafeFileDialog;
class CStillOpen;
class QTreeWidgetItem;

// The legend: a small window that lists the curves of the active document and lets the user add, combine, hide and
// remove them.
class CCompareBar : public CDialog {
  public:
    CCompareBar(COpenSpectra& spectra, QWidget* parent);

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void showEvent(QShowEvent* event) override;

  private:
    void DeclareCommands();
    void SetUpList();
    const TCompareSpectrum* CurrentEntry() const;
    void FillCompareList();
    void UpdateButtons();

    void OnTicked(const QTreeWidgetItem& item);
    void OnSelectionChanged();
    void OnAddSpectra();
    void OnProperties(EEntryId entry);
    void OnSaveCombination();
    void RememberFolder(const CSafeFileDialog& dialog);
    bool CheckStillOpen(const CStillOpen& stillOpen);

    COpenSpectra& m_spectra;
    CBkgListCtrl* m_list;
};
