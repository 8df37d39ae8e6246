#pragma once

#include "periodic/ui/ElementValueGrid.h"
#include "platform/ui/Dialog.h"
#include "services/Services.h"

// Edits a list of elements, each with one or two numbers from 0 on. Elements come and go through the periodic table.
// OK replaces the caller's list; Cancel leaves it.
class CExtraElementDialog : public CDialog {
  public:
    // Whether the caller takes the proposed list. When it does not, it tells the user why, and the dialog stays open.
    using TCheck = std::function<bool(const TElementValuePairs& proposed)>;

    // For the elements that are added to a report: a concentration, and its uncertainty in the second column. With
    // `decimals` of -1 a value shows as many as it needs.
    CExtraElementDialog(QWidget* parent, const TServices& services, std::string caption, int decimals,
                        bool hasSecondColumn, TCheck check, TElementValuePairs& list);

  protected:
    struct TTemplate {
        int dialog;
        int list;
        int chooseButton;
    };
    CExtraElementDialog(QWidget* parent, const TServices& services, TTemplate ids, TElementValueColumns columns,
                        TCheck check, TElementValuePairs& list);

    void OnOK() override;

  private:
    TServices m_services;
    CElementValueGrid m_grid;
    TCheck m_check;
    TElementValuePairs& m_list;
};

// The intensities that the instrument itself adds to the lines of elements. Second values become 0.
class CSpuriousPeakCompensationDialog : public CExtraElementDialog {
  public:
    CSpuriousPeakCompensationDialog(QWidget* parent, const TServices& services, TElementValuePairs& list);
};

// The concentrations below which reports hide an element. Second values become 0.
class CHideElementsBelowDialog : public CExtraElementDialog {
  public:
    CHideElementsBelowDialog(QWidget* parent, const TServices& services, std::string caption, TElementValuePairs& list);
};
