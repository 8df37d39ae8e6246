#pragma once

#include "common/AutoListData.h"
#include "platform/ui/Dialog.h"
#include "regression/CoefficientFitting.h"

class CAutoListView;

// Shows how far the quantification of the standard samples lies from their certificates, and fits the concentration
// coefficients of the selected elements on the selected samples.
class CFitCoeffsDialog : public CDialog {
  public:
    CFitCoeffsDialog(QWidget* parent, const TServices& services, CMethodSolver& solver);
    ~CFitCoeffsDialog() override;

  private:
    // The texts of a list, whose rows keep their order.
    struct TRows : CAutoListViewData {
        std::vector<std::vector<std::string>> cells;

        int GetItemCount() const override { return static_cast<int>(cells.size()); }
        std::string GetItemText(int item, int column) const override { return cells.at(item).at(column); }
        std::vector<int> Sort(int, int) override {
            return SortRows(cells, 1, [](const auto&, const auto&) { return 0; });
        }
    };

    void FillFitData();
    void OnFitCoefficients();
    void UpdateFitButton();

    TServices m_services;
    CCoefficientFitting m_fitting;
    TRows m_analyteData;
    TRows m_sampleData;
    CAutoListView* m_analyteView; // children
    CAutoListView* m_sampleView;
};
