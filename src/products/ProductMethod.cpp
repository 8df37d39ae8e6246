#include "products/ProductMethod.h"

#include <algorithm>
#include <charconv>

static constexpr std::string_view NUMBERED = "Method_";

bool NormUsesEnergyWindow(EMethodNorm norm) {
    return norm == NORM_BACKGROUND || norm == NORM_NET || norm == NORM_GROSS;
}

CProductMethod::CProductMethod(std::string name) : Name(std::move(name)) {
    Inputs.fill(EEceIntensityKind::Model);
    NormWindowMin.fill(3);
    AutoTerms.fill(true);
    ACUse.fill(true);
    ACCoeffs.fill(1);
}

int32_t CProductMethod::GetNumber() const {
    int32_t number = 0;
    if (Name.starts_with(NUMBERED))
        std::from_chars(Name.data() + NUMBERED.size(), Name.data() + Name.size(), number);
    return number;
}

bool CProductMethod::IsExcluded(TElementIndex element, const std::string& sample) const {
    const std::vector<std::string>& names = Exclusions[element];
    return std::find(names.begin(), names.end(), sample) != names.end();
}

void CProductMethod::AddExclusion(TElementIndex element, const std::string& sample) {
    if (!IsExcluded(element, sample))
        Exclusions[element].push_back(sample);
}

void CProductMethod::RemoveExclusionEverywhere(const std::string& sample) {
    for (std::vector<std::string>& names : Exclusions)
        std::erase(names, sample);
}

void CProductMethod::ResetACCoeffs() {
    if (UsesEceRegression())
        return;
    ACCoeffs.fill(1);
    ACConditions = {};
}

double CProductMethod::AccuracyFactor(int32_t atomicNumber) const {
    const std::optional<TElementIndex> element = TElementIndex::FromAtomicNumber(atomicNumber);
    return element && ACUse[*element] && ACCoeffs[*element] != 0 ? ACCoeffs[*element] : 1;
}

bool CProductMethod::HasACCoeffsToReset() const {
    return !UsesEceRegression() && ACCoeffs != CProductMethod().ACCoeffs;
}

void CProductMethod::OnInputsChanged() {
    Fit.reset();
    ResetACCoeffs();
}

// Every square, product and single input, and the constant.
static CTermMatrix FullTermMatrix(std::span<const TElementIndex> inputs) {
    CTermMatrix matrix;
    matrix.Allow(0, 0);
    for (const TElementIndex element : inputs) {
        matrix.Allow(element.AtomicNumber(), 0);
        for (const TElementIndex other : inputs)
            matrix.Allow(element.AtomicNumber(), other.AtomicNumber());
    }
    return matrix;
}

void CProductMethod::SetFullTermMatrices(std::span<const TElementIndex> inputs) {
    const CTermMatrix full = FullTermMatrix(inputs);
    for (auto& [element, matrix] : TermMatrices)
        if (AutoTerms[element])
            matrix = full;
}

void CProductMethod::RemoveTermInput(TElementIndex element) {
    for (auto& [analyte, matrix] : TermMatrices)
        for (int input = 0; input < TERM_INPUTS; input++)
            matrix.Allow(input, element.AtomicNumber(), false);
}

void CProductMethod::AddAnalyte(TElementIndex element, std::span<const TElementIndex> inputs) {
    TermMatrices[element] = AutoTerms[element] ? FullTermMatrix(inputs) : CTermMatrix();
    Fit.reset();
}

bool CProductMethod::RemoveAnalyte(TElementIndex element) {
    const bool removed = TermMatrices.erase(element) != 0;
    if (removed)
        Fit.reset();
    return removed;
}

void CProductMethod::SetFit(std::vector<TAnalyteFit> fit) {
    for (const TAnalyteFit& analyte : fit)
        FittedTermCounts[analyte.element] = static_cast<int32_t>(analyte.terms.size());
    Fit = std::move(fit);
}

void CProductMethod::SetEceRegression(TEceRegression regression) {
    BaseModelOnFpaResults = regression.UsesFpaOutput();
    if (BaseModelOnFpaResults)
        FpaBasisMode = EFpaBasis::ProductElements;
    EceRegression = std::move(regression);
}

bool ACCoeffsInRange(const TElementValues& factors) {
    return std::all_of(factors.begin(), factors.end(),
                       [](double factor) { return factor == 0 || (0.2 <= factor && factor <= 5); });
}
