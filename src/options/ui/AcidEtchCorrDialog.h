#pragma once

#include "platform/ui/Dialog.h"
#include "products/SettingRecords.h"
#include "services/Services.h"

#include <filesystem>

class CHotEdit;
class QListWidget;
class QTreeWidget;
enum class EFileDialog;

// Edits a table of acid-etch corrections: a list of metals, and the ranges of the current one in the given unit. What
// is typed into the ranges is checked when the metal is left. OK replaces the caller's table; Cancel leaves it.
class CAcidEtchCorrDialog : public CDialog {
  public:
    CAcidEtchCorrDialog(QWidget* parent, const TServices& services, TAcidEtchCorrections& table, std::string_view unit);

  protected:
    bool OnInitDialog() override;
    void OnOK() override;
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    TAcidEtchMetal* CurrentMetal();
    int SelectedRange() const;

    void ShowTable(TAcidEtchCorrections table, int metal);
    void ShowMetal(int metal);
    void ShowRanges(int selected);
    void UpdateRangeButtons();
    void FollowMetalList();
    bool SaveMetal();

    void AddRange();
    void RemoveRange();
    void ChooseMetals();
    void TellOfMoreMetals();
    std::filesystem::path ChooseFile(EFileDialog kind);
    void Export();
    void Import();

    TServices m_services;
    TAcidEtchCorrections& m_result;
    TAcidEtchCorrections m_table;
    double m_factor; // from a mass fraction to the unit
    int m_current = -1;
    std::string m_useCaption; // has a place for the metal
    QListWidget& m_metals;
    QTreeWidget& m_ranges;
    CHotEdit& m_editor;
};

// True when it ended with OK.
bool RunAcidEtchCorrDialog(QWidget* parent, const TServices& services, TAcidEtchCorrections& table,
                           std::string_view unit);
