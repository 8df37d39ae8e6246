#pragma once

#include "products/Product.h"

#include <vector>

enum class ETermSearch { Fitted = 0, NoTermsAllowed = 1, NoAnalytes = 3, NothingFitted = 4 };

// Fits the current method of a product: the certified content of each analyte as a sum of terms, each a coefficient
// times two inputs (intensities, or the constant 1).
//
// Terms are chosen one at a time. Each step tries every allowed term that is left, in the order (0,0), (1,0), (1,1),
// (2,0) ..., and keeps the first with the smallest root-mean-square residual. The equations may be weighted with
// (smallest error / error of the sample)²; the residual never is. An analyte gets as many terms as its limit says, as
// long as any are left that can be solved, and never more than it has usable samples: those that certify it and are
// not excluded for it.
class CRegressionTermSearch {
  public:
    // CheckRegressionData must have found a current method, and intensities of all samples.
    explicit CRegressionTermSearch(CProduct& product) : m_product(product) {}

    // Only with the result Fitted does the method change: it then has the fit and its statistics.
    ETermSearch FitRegressionTerms();
    // Those that got no term in the last run.
    const std::vector<TElementIndex>& GetUnfittedAnalytes() const { return m_unfitted; }

  private:
    CProduct& m_product;
    std::vector<TElementIndex> m_unfitted;
};
