#include "regression/MethodEditor.h"

#include "common/FindBy.h"

#include <algorithm>

const TAnalyteFit* CMethodEditor::FindFit(std::optional<TElementIndex> analyte) const {
    return analyte && m_method.Fit ? FindBy(*m_method.Fit, &TAnalyteFit::element, *analyte) : nullptr;
}

const TAnalyteFit* CMethodEditor::SelectedFit() const {
    const TAnalyteFit* fit = FindFit(SelectedAnalyte());
    return fit && !fit->terms.empty() ? fit : nullptr;
}

bool CMethodEditor::HasManualTerms() const {
    return Abilities().chooseAutoTerms && !m_method.AutoTerms[*SelectedAnalyte()];
}

// Whoever chooses terms by hand goes on from those that the fit has taken, which are what the grid shows.
void CMethodEditor::ResetMatricesToFit() {
    if (!HasManualTerms() || !m_method.Fit)
        return;
    for (const TAnalyteFit& fit : *m_method.Fit) {
        if (m_method.AutoTerms[fit.element] || fit.terms.empty())
            continue;
        CTermMatrix& matrix = m_method.TermMatrices[fit.element];
        matrix.Clear();
        for (const TEceCell& term : fit.terms)
            matrix.Allow(term.InputA, term.InputB);
    }
}

void CMethodEditor::SetAutoTerms(bool automatic) {
    const std::optional<TElementIndex> analyte = SelectedAnalyte();
    if (!analyte || std::exchange(m_method.AutoTerms[*analyte], automatic) == automatic)
        return;
    m_matricesChanged = true;
    if (automatic) {
        m_method.SetFullTermMatrices(m_product.GetElements());
        DiscardFit();
    } else {
        m_method.TermMatrices[*analyte].Clear();
        ResetMatricesToFit();
    }
}

// The order outlasts the fit that it came from, so that no cell moves away from under the mouse.
void CMethodEditor::OrderGrid() {
    m_gridInputs = OrderGridInputs(m_product.GetElements(), m_sorted ? FindFit(SelectedAnalyte()) : nullptr);
}

void CMethodEditor::SortGridByCoefficient(bool sorted) {
    m_sorted = sorted;
    OrderGrid();
}

std::vector<TTermCell> CMethodEditor::GridCells() const {
    const std::optional<TElementIndex> analyte = m_method.UsesEceRegression() ? std::nullopt : SelectedAnalyte();
    const auto allowed = analyte ? m_method.TermMatrices.find(*analyte) : m_method.TermMatrices.end();
    return BuildTermCells(m_gridInputs, allowed != m_method.TermMatrices.end() ? &allowed->second : nullptr,
                          SelectedFit());
}

void CMethodEditor::ToggleTerm(int row, int column) {
    if (!HasManualTerms())
        return;
    CTermMatrix& matrix = m_method.TermMatrices[*SelectedAnalyte()];
    const int a = m_gridInputs[row];
    const int b = m_gridInputs[column];
    matrix.Allow(a, b, !matrix.Allows(a, b));
    DiscardFit();
}

TAccuracyData CMethodEditor::AccuracyData() const {
    const TAnalyteFit* fit = SelectedFit();
    return fit ? CollectAccuracyData(m_product, m_method, *fit) : TAccuracyData();
}

bool CMethodEditor::HasExcludedSamples() const {
    const std::optional<TElementIndex> analyte = SelectedAnalyte();
    return analyte && !m_method.UsesEceRegression() &&
           std::ranges::any_of(m_product.Samples(), [&](const CStandardSample& sample) {
               return m_method.IsExcluded(*analyte, sample.Name);
           });
}

void CMethodEditor::ToggleSample(const std::string& sample) {
    if (const std::optional<TElementIndex> analyte = SelectedAnalyte())
        if (std::erase(m_method.Exclusions[*analyte], sample) == 0)
            m_method.AddExclusion(*analyte, sample);
}

void CMethodEditor::UseAllSamples() {
    if (const std::optional<TElementIndex> analyte = SelectedAnalyte())
        m_method.Exclusions[*analyte].clear();
}
