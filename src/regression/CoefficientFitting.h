#pragma once

#include "platform/Result.h"
#include "products/Product.h"
#include "services/Services.h"

class CMethodSolver;

// The root-mean-square difference between quantified and certified contents, in per cent by mass, before and after the
// last fit. Contents that are not certified do not count; where there are no others, and before the first fit, a value
// is missing.
struct TDeviations {
    std::optional<double> previous;
    std::optional<double> current;
};

struct TCoefficientRow {
    TElementIndex element;
    std::optional<double> previousCoefficient;
    double coefficient = 0;
    TDeviations deviation;
};

struct TDeviationRow {
    std::string sample;
    TDeviations deviation;
};

// Fits the concentration coefficients in the reference database of the active product to its standard samples. The
// product's current method must be based on the results of the quantification.
class CCoefficientFitting {
  public:
    CCoefficientFitting(const TServices& services, CMethodSolver& solver);

    // In the product's order. Elements that the database lacks are left out.
    const std::vector<TCoefficientRow>& Elements() const { return m_elements; }
    const std::vector<TDeviationRow>& Samples() const { return m_samples; }
    // Whether the product subtracts lines of the instrument itself, which the fit then takes as right.
    bool HasSpuriousIntensities() const;

    // With these rows of both lists; the other elements keep their coefficients. The product then loses its fits and
    // has new intensities. After a failure the user was told and nothing has changed.
    bool FitCoefficients(std::span<const int> elementRows, std::span<const int> sampleRows);

  private:
    void ComputeDeviations();

    TServices m_services;
    CMethodSolver& m_solver;
    CProduct& m_product;
    std::vector<TCoefficientRow> m_elements;
    std::vector<TDeviationRow> m_samples;
};
