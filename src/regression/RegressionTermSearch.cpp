#include "regression/RegressionTermSearch.h"

#include "products/RegressionData.h"
#include "regression/NormalEquations.h"

#include <algorithm>
#include <cmath>

namespace {

// What a usable sample gives the fit of one analyte.
struct TObservation {
    const TElementValues* intensities;
    double content;
    double error;
    double weight;

    double Input(int input) const { return input == 0 ? 1 : (*intensities)[TElementIndex::Of(input)]; }
};

struct TCandidate {
    int inputA;
    int inputB;
    bool used = false;
    std::vector<double> values; // in each usable sample
    std::vector<double> row;    // of the normal equations: with each chosen term, then with itself
    double rightSide = 0;
};

// The stepwise search for one analyte.
class CAnalyteSearch {
  public:
    CAnalyteSearch(const CProductMethod& method, TElementIndex element, std::span<const TObservation> samples)
        : m_samples(samples), m_ownInput(element.AtomicNumber()),
          m_ownTermFirst(method.RegressionType[element] == ERegressionType::OwnTermFirst), m_fit{element},
          m_fitted(samples.size()) {
        if (const auto matrix = method.TermMatrices.find(element); matrix != method.TermMatrices.end())
            ListCandidates(matrix->second);
        m_limit = std::min({size_t(std::max(method.MaxTerms[element], 0)), samples.size(), m_candidates.size()});
        m_equations = CNormalEquations(m_limit);
    }

    TAnalyteFit Run() {
        while (m_chosen.size() < m_limit) {
            TCandidate* next = m_ownTermFirst && m_chosen.empty() ? FindOwnTerm() : FindBestTerm();
            if (!next)
                break;
            Choose(*next);
        }
        return m_fit;
    }

  private:
    void ListCandidates(const CTermMatrix& allowed) {
        for (int a = 0; a < TERM_INPUTS; a++)
            for (int b = 0; b <= a; b++)
                if ((!m_ownTermFirst || a == 0 || a == m_ownInput || b == m_ownInput) && allowed.Allows(a, b))
                    m_candidates.push_back(MakeCandidate(a, b));
    }

    TCandidate MakeCandidate(int a, int b) const {
        TCandidate candidate{a, b};
        candidate.values.reserve(m_samples.size());
        for (const TObservation& sample : m_samples) {
            candidate.values.push_back(sample.Input(a) * sample.Input(b));
            candidate.rightSide += sample.weight * sample.content * candidate.values.back();
        }
        candidate.row = {WeightedProduct(candidate, candidate)};
        return candidate;
    }

    double WeightedProduct(const TCandidate& a, const TCandidate& b) const {
        const TObservation* samples = m_samples.data();
        const double* first = a.values.data();
        const double* second = b.values.data();
        double sum = 0;
        for (size_t j = 0, count = m_samples.size(); j < count; j++)
            sum += samples[j].weight * first[j] * second[j];
        return sum;
    }

    // Fits the chosen terms together with this one. Gives the residual; none when they cannot be solved.
    std::optional<double> Try(const TCandidate& trial) {
        m_equations.SetEquation(trial.row, trial.rightSide);
        m_solution.resize(m_chosen.size() + 1);
        if (!m_equations.SolveNormalEquations(m_solution))
            return std::nullopt;

        const size_t count = m_samples.size();
        double* fitted = m_fitted.data();
        std::fill_n(fitted, count, 0.0);
        for (size_t i = 0; i < m_solution.size(); i++) {
            const double coefficient = m_solution[i];
            const double* values = (i < m_chosen.size() ? m_chosen[i] : &trial)->values.data();
            for (size_t j = 0; j < count; j++)
                fitted[j] += coefficient * values[j];
        }
        double squares = 0;
        for (size_t j = 0; j < count; j++) {
            const double difference = fitted[j] - m_samples[j].content;
            squares += difference * difference;
        }
        return std::isfinite(squares) ? std::optional(std::sqrt(squares / double(count))) : std::nullopt;
    }

    // The analyte's own intensity, which must be allowed; where that cannot be solved, the first term that can.
    TCandidate* FindOwnTerm() {
        const auto own = std::ranges::find_if(
            m_candidates, [&](const TCandidate& term) { return term.inputA == m_ownInput && term.inputB == 0; });
        if (own == m_candidates.end())
            return nullptr;
        if (Try(*own))
            return &*own;
        for (TCandidate& candidate : m_candidates)
            if (Try(candidate))
                return &candidate;
        return nullptr;
    }

    TCandidate* FindBestTerm() {
        TCandidate* best = nullptr;
        double smallest = 0;
        for (TCandidate& candidate : m_candidates) {
            const std::optional<double> residual = candidate.used ? std::nullopt : Try(candidate);
            if (residual && (!best || *residual < smallest)) {
                best = &candidate;
                smallest = *residual;
            }
        }
        return best;
    }

    void Choose(TCandidate& term) {
        m_fit.error = *Try(term); // which also leaves its equation in place
        m_fit.terms.push_back({term.inputA, term.inputB});
        for (size_t i = 0; i < m_solution.size(); i++)
            m_fit.terms[i].Coeff = m_solution[i];
        term.used = true;
        m_chosen.push_back(&term);
        if (m_chosen.size() < m_limit)
            for (TCandidate& candidate : m_candidates)
                if (!candidate.used)
                    candidate.row.insert(candidate.row.end() - 1, WeightedProduct(candidate, term));
    }

    std::span<const TObservation> m_samples;
    int m_ownInput;
    bool m_ownTermFirst;
    size_t m_limit = 0;
    std::vector<TCandidate> m_candidates;
    std::vector<const TCandidate*> m_chosen;
    CNormalEquations m_equations{0};
    TAnalyteFit m_fit;
    // Of the last trial.
    std::vector<double> m_solution;
    std::vector<double> m_fitted;
};

} // namespace

static std::vector<TObservation> CollectUsableSamples(const CProduct& product, TElementIndex element,
                                                      std::span<const TElementValues* const> intensities,
                                                      std::optional<double> smallestError) {
    const CProductMethod& method = *product.CurrentMethod();
    const bool isWeighted = method.UseWeightRegression[element] && smallestError;
    std::vector<TObservation> usable;
    for (size_t j = 0; j < intensities.size(); j++) {
        const CStandardSample& sample = product.Samples()[j];
        if (!intensities[j] || !sample.IsCertified(element) || method.IsExcluded(element, sample.Name))
            continue;
        const double error = sample.CertifiedErrors[element];
        const double ratio = isWeighted ? *smallestError / error : 1;
        usable.push_back({intensities[j], sample.Certified[element], error, ratio * ratio});
    }
    return usable;
}

// A sample without a certified error counts as one with the error 0.
static void AddStatistics(TFitStatistics& statistics, const TAnalyteFit& fit, std::span<const TObservation> samples) {
    if (!statistics.MaxFitErrorElement || fit.error > statistics.MaxFitError) {
        statistics.MaxFitError = fit.error;
        statistics.MaxFitErrorElement = fit.element;
    }
    if (samples.empty())
        return;
    double squares = 0;
    for (const TObservation& sample : samples)
        squares += sample.error >= 0 ? sample.error * sample.error : 0;
    const double errorRms = std::sqrt(squares / double(samples.size()));
    statistics.ResidualRms[fit.element] = errorRms;
    statistics.TotalError[fit.element] = std::sqrt(fit.error * fit.error + errorRms * errorRms);
}

ETermSearch CRegressionTermSearch::FitRegressionTerms() {
    m_unfitted.clear();
    CProductMethod& method = *m_product.CurrentMethod();
    const std::vector<TElementIndex> analytes = m_product.GetCertifiedElements();
    if (analytes.empty())
        return ETermSearch::NoAnalytes;
    if (std::ranges::none_of(analytes, [&](TElementIndex element) { return method.MaxTerms[element] > 0; }))
        return ETermSearch::NoTermsAllowed;

    std::vector<const TElementValues*> intensities;
    for (const CStandardSample& sample : m_product.Samples())
        intensities.push_back(m_product.FindIntensities(sample.Name, method.Name));
    const std::optional<double> smallestError = GetSmallestCertifiedError(m_product);

    std::vector<TAnalyteFit> fits;
    TFitStatistics statistics;
    double squares = 0;
    for (const TElementIndex element : analytes) {
        const std::vector<TObservation> samples = CollectUsableSamples(m_product, element, intensities, smallestError);
        const TAnalyteFit& fit = fits.emplace_back(CAnalyteSearch(method, element, samples).Run());
        if (fit.terms.empty())
            m_unfitted.push_back(element);
        AddStatistics(statistics, fit, samples);
        squares += fit.error * fit.error;
    }
    if (m_unfitted.size() == analytes.size())
        return ETermSearch::NothingFitted;

    statistics.MeanFitError = std::sqrt(squares / double(analytes.size()));
    method.FittedTermCounts = {};
    method.SetFit(std::move(fits));
    method.FitStatistics = statistics;
    return ETermSearch::Fitted;
}
