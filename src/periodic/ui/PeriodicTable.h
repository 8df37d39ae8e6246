#pragma once

#include "periodic/ReferenceEditor.h"
#include "periodic/ui/ElBut.h"
#include "platform/ui/Dialog.h"
#include "services/Services.h"

class CElementTiles;
class QTreeWidget;
class QTreeWidgetItem;

// Where users choose elements, look up the reference data of one of them and, with the right, correct those data.
// Corrections are stored at once, so there is nothing to cancel: however the dialog is closed, the caller's record has
// the new selection and tells what was changed. The program's own selection is left to the caller.
class CPeriodicTable : public CDialog, public CElButtonHandler {
  public:
    CPeriodicTable(QWidget* parent, const TServices& services, TElementSelection& selection);

    bool IsCurrentElement(int z) const override { return z == m_current; }
    bool IsChosenElement(int z) const override { return z == m_chosen; }
    void SetCurrentElement(int z) override;
    bool IsElementSelected(int z) const override { return ElementListContains(m_selected, z); }
    void SetElementSelected(int z, bool selected) override;
    bool GetElementStranger(int z) const override { return ElementListContains(m_strangers, z); }

    // Brings up to date what is derived from the corrected reference data. Closing the table does it.
    void FinishEditing();

  protected:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override { Close(); }
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    // The numbers are stored in the settings.
    enum EPanel { PANEL_LINES, PANEL_PROPERTIES, PANEL_COEFFICIENTS };
    enum EPropertyRow { ROW_KLEAD = 7, ROW_FORMULA, ROW_COMPOUND };
    enum ELineColumn { COLUMN_LINE, COLUMN_ENERGY, COLUMN_PROBABILITY, COLUMN_EDGE };

    bool OnKey(int key);
    void Close();
    void SetSelection(TElementList elements);
    void LoadSelection();
    void SaveSelection();
    std::optional<std::string> ChooseSelectionFile(bool toSave);
    void RestoreSettings();
    TStatus StoreSettings();
    bool Report(const TStatus& status);

    // PeriodicTablePanels.cpp
    EPanel Panel() const;
    void UpdateControls();
    void ReadElement();
    void ShowElementInfo();
    void ShowProperties();
    void ShowCoefficient(int id, double value);
    void ShowCoefficients();
    void ShowLines();

    // PeriodicTableEditing.cpp
    void ConnectEditing();
    bool MayGoWithout(int32_t key);
    void ToggleLineUse(int32_t key, bool use);
    void EditLine(int32_t key);
    void EditProperty(int row);
    void EditAssociatedCompound();
    void EditKlead();
    bool HasTypedCoefficients() const;
    // False when a field has no number; then the user is there.
    bool ApplyCoefficients();
    void ToggleStranger();

    TServices m_services;
    TElementSelection& m_selection;
    CReferenceEditor m_editor;
    CElementTiles* m_tiles;
    QTreeWidget& m_lines;
    QTreeWidget& m_properties;

    TElementList m_selected; // ascending
    TElementList m_strangers;
    int32_t m_current = 0; // 0: none
    int32_t m_chosen = 0;  // the same, once the user has gone to it
    TElementData m_element;
};

// Runs the table with these elements selected. Of the program's selection it takes and changes only the file name: the
// elements there decide what the next measurement is analysed for.
TElementSelection ChooseElements(QWidget* parent, const TServices& services, const TElementList& elements);

// Lets the user change a list of elements. True when the list holds other elements than before. It then is in ascending
// order, with at most `limit` of them; entries that the table cannot show stay at its end.
bool EditElementListInPeriodicTable(QWidget* parent, const TServices& services, TElementList& list,
                                    size_t limit = ELEMENT_LIST_LIMIT);
