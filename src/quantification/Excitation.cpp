#include "quantification/Excitation.h"

#include "quantification/VectorMath.h"

#include <algorithm>
#include <cassert>
#include <cmath>

double MatrixAttenuationAt(std::span<const TElementValue> composition, const TAbsorberCoefficients& attenuation) {
    double sum = 0;
    for (const TElementValue& part : composition) {
        assert(part.number >= 1 && part.number <= LAST_ABSORBER);
        sum += part.value * attenuation[part.number];
    }
    return sum;
}

int WeighForIntegral(std::span<double> samples, double step) {
    const int last = static_cast<int>(samples.size()) - 1;
    int first = 0;
    while (first <= last && samples[first] == 0)
        ++first;
    first = std::clamp(first - first % 2, 0, std::max(last - 2, 0));
    for (int i = first; i <= last; ++i) {
        const double weight = i == first || i == last ? 1 : (i - first) % 2 == 1 ? 4 : 2;
        samples[i] *= weight * step / 3;
    }
    return first;
}

// The share of photoabsorption above an edge that this edge accounts for.
static double EdgeShare(double jumpRatio) {
    return jumpRatio > 1 ? (jumpRatio - 1) / jumpRatio : 0;
}

// Above each higher edge of the element this subshell's share falls, but it gains the vacancies that move over from the
// other subshell (Coster-Kronig transitions).
std::vector<TEdgeStep> ComputeEdgeSteps(const TXRayDataSet& dataSet, const TAbsorptionEdge& edge) {
    double share = EdgeShare(edge.JumpRatio);
    std::vector<TEdgeStep> steps{{edge.Energy, share}};
    for (const TAbsorptionEdge& other : dataSet.GetElementEdges(edge.Atomic)) {
        if (!(other.Energy > edge.Energy))
            continue;
        const double taken = EdgeShare(other.JumpRatio);
        share *= 1 - taken;
        if (const auto* transfer = dataSet.FindCosterKronigProbab(edge.Atomic, other.Edge, edge.Edge))
            share += taken * transfer->Probability;
        steps.push_back({other.Energy, share});
    }
    return steps;
}

double EdgeShareAt(std::span<const TEdgeStep> steps, double energy) {
    double share = 0;
    for (const TEdgeStep& step : steps) {
        if (!(step.Energy <= energy))
            break;
        share = step.Share;
    }
    return share;
}

static double SineOfDegrees(double angle) {
    return std::sin(angle * 0.017453292519943295);
}

CExcitation::CExcitation(const TXRayDataSet& dataSet, const TFpaSampleThickness& thickness, CGasPath primaryPath)
    : m_dataSet(&dataSet), m_arealDensity(thickness.density * thickness.thickness),
      m_sinIncidence(SineOfDegrees(dataSet.IncidenceAngle)), m_sinTakeoff(SineOfDegrees(dataSet.TakeoffAngle)),
      m_edges(dataSet.AbsorptionEdges.size()) {
    if (std::abs(m_sinIncidence) < 1e-8 || std::abs(m_sinTakeoff) < 1e-8)
        m_sinIncidence = m_sinTakeoff = 1;

    const std::vector<TPrimaryBeamLine>& rows = dataSet.PrimaryBeamLines;
    const int count = static_cast<int>(rows.size());
    m_rowCount = count < 3 ? 0 : count - 1 + count % 2;
    m_step = m_rowCount ? (rows[m_rowCount - 1].Energy - rows[0].Energy) / (m_rowCount - 1) : 0;
    m_matrixAttenuation.resize(m_rowCount);
    m_response.resize(m_rowCount);
    for (int i = 0; i < m_rowCount; ++i)
        m_beam.push_back(rows[i].Intensity * primaryPath.PathTransmission(rows[i].Energy, rows[i].mu).value_or(1));
}

// B = I0 · τ · ω · share, by row.
const TEdgeExcitation& CExcitation::Edge(int32_t edge) {
    TEdgeExcitation& result = m_edges[edge];
    if (!result.Steps.empty())
        return result;
    const TAbsorptionEdge& record = m_dataSet->AbsorptionEdges[edge];
    result.Steps = ComputeEdgeSteps(*m_dataSet, record);
    result.Terms.resize(m_rowCount);
    for (int i = 0; i < m_rowCount; ++i) {
        const TPrimaryBeamLine& row = m_dataSet->PrimaryBeamLines[i];
        if (const double share = EdgeShareAt(result.Steps, row.Energy); share != 0)
            result.Terms[i] = m_beam[i] * row.tau[record.Atomic] * record.FluorYield * share;
    }
    result.FirstTerm = WeighForIntegral(result.Terms, m_step);
    for (const double term : result.Terms)
        result.Integral += term;
    // Behind a filter the first rows of the beam are too weak to change a sum of doubles, so they are skipped.
    while (result.FirstTerm + 1 < m_rowCount && result.Terms[result.FirstTerm] < 1e-19 * result.Integral)
        ++result.FirstTerm;
    return result;
}

std::span<const double> CExcitation::AttenuationColumn(int32_t absorber) {
    std::vector<double>& column = m_columns[absorber];
    if (column.empty())
        for (int i = 0; i < m_rowCount; ++i)
            column.push_back(m_dataSet->PrimaryBeamLines[i].mu[absorber]);
    return column;
}

void CExcitation::UpdateMatrixAttenuation(std::span<const TElementValue> composition) {
    std::fill(m_matrixAttenuation.begin(), m_matrixAttenuation.end(), 0);
    for (const TElementValue& part : composition) {
        const std::span<const double> column = AttenuationColumn(part.number);
        for (int i = 0; i < m_rowCount; ++i)
            m_matrixAttenuation[i] += part.value * column[i];
    }
}

std::span<const double> CExcitation::DepthResponse(double lineAttenuation) {
    const double outward = GeometryRatio() * lineAttenuation;
    for (int i = 0; i < m_rowCount; ++i) {
        const double sum = m_matrixAttenuation[i] + outward;
        m_response[i] = sum != 0 ? 1 / sum : 0;
    }
    return m_response;
}

double CExcitation::PrimaryExcitation(int32_t edge, double lineAttenuation, std::span<const double> response) {
    const TEdgeExcitation& excitation = Edge(edge);
    if (m_arealDensity == 0)
        return DotProduct(std::span(excitation.Terms).subspan(excitation.FirstTerm),
                          response.subspan(excitation.FirstTerm));
    // A thin sample gives 1 - exp(-(A + a)·depth) of an infinitely thick one.
    const double outward = GeometryRatio() * lineAttenuation;
    double sum = 0;
    for (int i = excitation.FirstTerm; i < m_rowCount; ++i)
        sum -= excitation.Terms[i] * response[i] *
               std::expm1(-(m_matrixAttenuation[i] + outward) / m_sinIncidence * m_arealDensity);
    return sum;
}
