#pragma once

#include "common/ElementIndex.h"
#include "services/Services.h"

#include <functional>
#include <span>
#include <string>

class CProduct;
struct TRegressionCheck;

// How messages call the elements.
enum class EElementNaming { Symbols, Names };

// The way from the standard samples of the active product to the fit of its current method, with all checks, questions
// and messages. The product window and the method window share one object. It emits no signal of CChanges.
class CMethodSolver {
  public:
    // Shows a warning, and gives true when the user never wants to see it again.
    using TWarning = std::function<bool(const std::string& text)>;

    CMethodSolver(const TServices& services, TWarning warn) : m_services(services), m_warn(std::move(warn)) {}

    // Brings the term limits into their range (those of the method "Default" to their defaults), computes missing
    // intensities, and fits. False when no new fit was made: the user knows why, and a former fit stays.
    bool Solve(EElementNaming naming = EElementNaming::Symbols);
    // The same for a method that is not calibrated, without questions and warnings: where Solve would ask or warn of
    // the voltages, nothing is fitted. Only a failed computation of intensities is reported.
    void RefitSilently();
    // Of all standard samples and of the reference sample of the accuracy control. The user is told of a failure.
    bool RecalculateIntensities();

    // The warning of certified contents without errors comes once, and again after this call.
    void RenewErrorsWarning() { m_warnMissingErrors = true; }

  private:
    CProduct* ActiveProduct() const;
    bool AcceptData(CProduct& product, EElementNaming naming);
    bool AcceptExcessiveTotal(const CProduct& product, const std::string& sample);
    void WarnOfMissingErrors(const TRegressionCheck& check, EElementNaming naming);
    std::string ListElements(std::span<const TElementIndex> elements, EElementNaming naming) const;

    TServices m_services;
    TWarning m_warn;
    bool m_warnMissingErrors = true;
};
