#pragma once

#include "app/ui/CustomComboBox.h"

struct TServices;

// Shows the active product and lets the user choose another. Calibrated products are bold. It follows CChanges.
class CProductBox : public CCustomComboBox {
  public:
    explicit CProductBox(const TServices& services);

    void showPopup() override;

  private:
    void FillProductCombo();
    void SelectProductFromCombo();

    const TServices& m_services;
};
