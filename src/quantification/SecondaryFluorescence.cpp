#include "quantification/SecondaryFluorescence.h"

#include "quantification/VectorMath.h"
#include "spectrum/Statistics.h"

#include <algorithm>
#include <cmath>
#include <limits>

constexpr size_t NONE = static_cast<size_t>(-1);

// The mean of 1 / (µ + u·attenuation) for u from 0 to 1: what a photon meets on its way through layers that absorb it
// with µ while another one is lost with `attenuation`.
static double LayerTerm(double attenuation, double lineAttenuation) {
    return attenuation > 0 ? std::log1p(attenuation / lineAttenuation) / attenuation : 1 / lineAttenuation;
}

void CSecondaryFluorescence::Prepare(CExcitation& excitation, std::vector<TEnhancer> enhancers, size_t enhancedFamilies,
                                     bool exact) {
    m_excitation = &excitation;
    m_enhancers = std::move(enhancers);
    m_exact = exact;
    m_edge = -1;
    m_familyWithResponse = -1;
    m_depth.clear();
    m_inverseDepth.clear();
    for (const double attenuation : excitation.MatrixAttenuation()) {
        m_depth.push_back(attenuation / excitation.SinIncidence());
        m_inverseDepth.push_back(SafeDivide(1, m_depth.back()));
    }
    m_selfTerms.resize(m_enhancers.size() * m_depth.size());
    m_selfParts.assign(m_enhancers.size(), {});

    if (exact)
        return;
    m_representatives.clear();
    for (size_t i = 0; i < m_enhancers.size(); ++i) {
        const auto family = static_cast<size_t>(m_enhancers[i].Family);
        if (family >= m_representatives.size())
            m_representatives.resize(family + 1, NONE);
        size_t& first = m_representatives[family];
        if (first == NONE || m_enhancers[i].Record->Line < m_enhancers[first].Record->Line)
            first = i;
    }
    m_meanAttenuations.assign(enhancedFamilies * m_representatives.size(), std::numeric_limits<double>::quiet_NaN());
}

std::span<double> CSecondaryFluorescence::SelfTerms(size_t enhancer) {
    return std::span(m_selfTerms).subspan(enhancer * m_depth.size(), m_depth.size());
}

void CSecondaryFluorescence::UpdateSelfPart(size_t enhancer) {
    TSelfPart& part = m_selfParts[enhancer];
    if (part.isKnown)
        return;
    part.isKnown = true;
    const TEdgeExcitation& source = m_excitation->Edge(m_enhancers[enhancer].Edge);
    const std::span<double> terms = SelfTerms(enhancer);
    const double inverseAttenuation = 1 / m_enhancers[enhancer].Attenuation;
    for (size_t i = source.FirstTerm; i < terms.size(); ++i) {
        terms[i] = source.Terms[i] * m_inverseDepth[i] * std::log1p(m_depth[i] * inverseAttenuation);
        part.integral += terms[i];
    }
}

void CSecondaryFluorescence::UpdateCouplings(int32_t edge) {
    if (edge == m_edge)
        return;
    m_edge = edge;
    const TAbsorptionEdge& record = m_excitation->EdgeRecord(edge);
    const TEdgeExcitation& enhanced = m_excitation->Edge(edge);
    m_couplings.assign(m_enhancers.size(), 0);
    m_pooledTerms.assign(m_depth.size(), 0);
    for (size_t i = 0; i < m_enhancers.size(); ++i) {
        const TEnhancer& enhancer = m_enhancers[i];
        const double share = EdgeShareAt(enhanced.Steps, enhancer.Record->Energy);
        if (share == 0)
            continue;
        m_couplings[i] = 0.5 * enhancer.Strength * enhancer.Record->mu[record.Atomic] * record.FluorYield * share;
        UpdateSelfPart(i);
        if (m_exact) {
            const size_t first = m_excitation->Edge(enhancer.Edge).FirstTerm;
            AddScaled(std::span(m_pooledTerms).subspan(first), m_couplings[i], SelfTerms(i).subspan(first));
        }
    }
}

double CSecondaryFluorescence::SecondaryExcitation(const TEnhancedLine& line, std::span<const double> response) {
    if (m_enhancers.empty())
        return 0;
    UpdateCouplings(line.Edge);
    return m_exact ? ExactSum(line, response) : FamilySum(line);
}

// Σ coupling·T, with the integrals over the beam taken once for each enhancing edge instead of each line.
double CSecondaryFluorescence::ExactSum(const TEnhancedLine& line, std::span<const double> response) {
    const double outward = line.Attenuation / m_excitation->SinTakeoff();
    double sum = DotProduct(m_pooledTerms, response);
    for (size_t i = 0; i < m_enhancers.size();) {
        const int32_t edge = m_enhancers[i].Edge;
        double factor = 0;
        for (; i < m_enhancers.size() && m_enhancers[i].Edge == edge; ++i)
            if (m_couplings[i] != 0)
                factor += m_couplings[i] * LayerTerm(outward, m_enhancers[i].Attenuation);
        if (factor != 0) {
            const TEdgeExcitation& source = m_excitation->Edge(edge);
            sum += factor *
                   DotProduct(std::span(source.Terms).subspan(source.FirstTerm), response.subspan(source.FirstTerm));
        }
    }
    return sum;
}

double CSecondaryFluorescence::FamilySum(const TEnhancedLine& line) {
    const double depth = m_excitation->GeometryRatio() * line.Attenuation;
    const double outward = line.Attenuation / m_excitation->SinTakeoff();
    double sum = 0;
    for (size_t i = 0; i < m_enhancers.size(); ++i) {
        if (m_couplings[i] == 0)
            continue;
        double& mean = m_meanAttenuations[line.Family * m_representatives.size() + m_enhancers[i].Family];
        if (std::isnan(mean))
            mean = MeanAttenuation(line, i);
        if (mean != 0)
            sum += m_couplings[i] *
                   (LayerTerm(outward, m_enhancers[i].Attenuation) * m_excitation->Edge(m_enhancers[i].Edge).Integral +
                    m_selfParts[i].integral) /
                   (depth + mean);
    }
    return sum;
}

// The first line of the enhancer's family, or the next one that reaches the energy.
size_t CSecondaryFluorescence::Representative(size_t enhancer, double leastEnergy) const {
    const int32_t family = m_enhancers[enhancer].Family;
    for (size_t i = m_representatives[family]; i < m_enhancers.size(); ++i)
        if (m_enhancers[i].Family == family && m_enhancers[i].Record->Energy >= leastEnergy)
            return i;
    return enhancer;
}

// The mean attenuation of the beam: the single value of A with which T becomes its integral without the denominator,
// divided by a(i) + A.
double CSecondaryFluorescence::MeanAttenuation(const TEnhancedLine& line, size_t enhancer) {
    const size_t source = Representative(enhancer, m_excitation->EdgeRecord(line.Edge).Energy);
    UpdateSelfPart(source);
    const double depth = m_excitation->GeometryRatio() * line.FamilyAttenuation;
    if (m_familyWithResponse != line.Family) {
        m_familyWithResponse = line.Family;
        m_familyResponse.clear();
        for (const double attenuation : m_excitation->MatrixAttenuation())
            m_familyResponse.push_back(1 / (depth + attenuation));
    }
    const TEdgeExcitation& edge = m_excitation->Edge(m_enhancers[source].Edge);
    const auto used = [&edge](std::span<const double> rows) { return rows.subspan(edge.FirstTerm); };
    const double layer =
        LayerTerm(line.FamilyAttenuation / m_excitation->SinTakeoff(), m_enhancers[source].Attenuation);
    const double total = layer * DotProduct(used(edge.Terms), used(m_familyResponse)) +
                         DotProduct(used(SelfTerms(source)), used(m_familyResponse));
    return total != 0 ? (layer * edge.Integral + m_selfParts[source].integral) / total - depth : 0;
}
