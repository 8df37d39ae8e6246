#include "regression/MethodSolver.h"

#include "analysis/StandardIntensities.h"
#include "common/Numbers.h"
#include "common/TextLists.h"
#include "common/UserSettings.h"
#include "platform/Resources.h"
#include "products/ProductSession.h"
#include "products/RegressionData.h"
#include "regression/Ids.h"
#include "regression/RegressionTermSearch.h"
#include "results/UnitTable.h"

static void Tell(const TServices& services, int text, std::vector<TTextArgument> arguments = {}) {
    services.questions.Tell({text, std::move(arguments)});
}

static void BringTermLimitsIntoRange(CProduct& product) {
    SetDefaultTermCounts(product, product.GetCurrentMethodName() == DEFAULT_METHOD);
}

// The text that tells which voltages differ; none when they agree.
static std::optional<int> FindVoltageWarning(const CProduct& product) {
    const bool mainAgrees = CheckSampleVoltages(product, ECondition::Main);
    if (CheckSampleVoltages(product, ECondition::Light))
        return mainAgrees ? std::nullopt : std::optional<int>(IDS_SOLVE_MAIN_VOLTAGES_DIFFER);
    return mainAgrees ? IDS_SOLVE_LIGHT_VOLTAGES_DIFFER : IDS_SOLVE_BOTH_VOLTAGES_DIFFER;
}

CProduct* CMethodSolver::ActiveProduct() const {
    return m_services.products.Registry().ActiveProduct();
}

bool CMethodSolver::Solve(EElementNaming naming) {
    CProduct* product = ActiveProduct();
    if (!product)
        return false;
    const auto wait = m_services.questions.ShowWait();
    BringTermLimitsIntoRange(*product);
    if (product->GetCertifiedElements().empty()) {
        Tell(m_services, IDS_SOLVE_NOTHING_CERTIFIED);
        return false;
    }
    if (!AcceptData(*product, naming))
        return false;
    if (const std::optional<int> warning = FindVoltageWarning(*product))
        Tell(m_services, *warning);

    CRegressionTermSearch search(*product);
    const ETermSearch result = search.FitRegressionTerms();
    if (result == ETermSearch::NoTermsAllowed)
        Tell(m_services, IDS_SOLVE_NO_TERMS_ALLOWED);
    else if (result == ETermSearch::NoAnalytes)
        Tell(m_services, IDS_SOLVE_NO_ANALYTES);
    else if (result == ETermSearch::NothingFitted)
        Tell(m_services, IDS_SOLVE_NOTHING_FITTED);
    else if (!search.GetUnfittedAnalytes().empty())
        Tell(m_services, IDS_SOLVE_UNFITTED_ANALYTES, {ListElements(search.GetUnfittedAnalytes(), naming)});
    return result == ETermSearch::Fitted;
}

bool CMethodSolver::AcceptData(CProduct& product, EElementNaming naming) {
    bool checkTotals = true;
    bool isRecalculated = false;
    for (;;) {
        const TRegressionCheck check = CheckRegressionData(product, checkTotals);
        switch (check.result) {
        case ERegressionData::NoMethod:
            Tell(m_services, IDS_SOLVE_NO_METHOD);
            return false;
        case ERegressionData::NoSamples:
            Tell(m_services, IDS_SOLVE_NO_SAMPLES);
            return false;
        case ERegressionData::NoIntensities:
            if (std::exchange(isRecalculated, true) || !RecalculateIntensities())
                return false;
            break;
        case ERegressionData::BadSum:
            if (!AcceptExcessiveTotal(product, check.sample))
                return false;
            checkTotals = false;
            break;
        case ERegressionData::ErrorsMissing:
            WarnOfMissingErrors(check, naming);
            return true;
        case ERegressionData::Ready:
            return true;
        }
    }
}

bool CMethodSolver::AcceptExcessiveTotal(const CProduct& product, const std::string& sample) {
    const TUnit* unit = GetUnitTable().FindUnit(product.GetMeasurementUnit());
    return unit &&
           m_services.questions.Confirm({IDS_SOLVE_TOTAL_TOO_LARGE,
                                         {sample, FormatDoubleTrimmed(unit->fullScale), unit->Separator(), unit->title},
                                         EIcon::Question});
}

void CMethodSolver::WarnOfMissingErrors(const TRegressionCheck& check, EElementNaming naming) {
    CSettings& settings = m_services.settings;
    if (!m_warnMissingErrors || !Get(settings, WARN_OF_MISSING_ERRORS))
        return;
    m_warnMissingErrors = false;
    std::vector<TElementIndex> elements;
    for (const TElementIndex element : ALL_ELEMENTS)
        if (check.certifiedWithoutErrors[element])
            elements.push_back(element);
    if (m_warn(SafeFormat(LoadText(IDS_SOLVE_ERRORS_MISSING), ListElements(elements, naming)))) {
        // If these cannot be stored, the warning merely comes again.
        (void)Set(settings, WARN_OF_MISSING_ERRORS, false);
        (void)Set(settings, ALL_MESSAGES, false);
    }
}

std::string CMethodSolver::ListElements(std::span<const TElementIndex> elements, EElementNaming naming) const {
    std::string list;
    for (const TElementIndex element : elements) {
        const std::string label =
            m_services.products.Database().GetElementLabel(element.AtomicNumber(), naming == EElementNaming::Symbols);
        if (!label.empty())
            AppendToList(list, ", ", label);
    }
    return list;
}

void CMethodSolver::RefitSilently() {
    CProduct* product = ActiveProduct();
    if (!product || !product->CurrentMethod() || product->CurrentMethod()->IsCalibrated() ||
        product->GetCertifiedElements().empty() || FindVoltageWarning(*product))
        return;
    const auto wait = m_services.questions.ShowWait();
    BringTermLimitsIntoRange(*product);
    ERegressionData data = CheckRegressionData(*product, true).result;
    if (data == ERegressionData::NoIntensities && RecalculateIntensities())
        data = CheckRegressionData(*product, true).result;
    if (data == ERegressionData::Ready || data == ERegressionData::ErrorsMissing)
        CRegressionTermSearch(*product).FitRegressionTerms();
}

bool CMethodSolver::RecalculateIntensities() {
    CProduct* product = ActiveProduct();
    return product && product->CurrentMethod() &&
           CalculateStandardIntensities(*product, m_services.products.Database(), m_services.questions);
}
