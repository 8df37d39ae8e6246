#pragma once

#include "common/Elements.h"
#include "quantification/FpaJob.h"
#include "quantification/GasPath.h"
#include "xraydata/XRayDataSet.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// How strongly the tube's spectrum excites the lines of a sample. Integrals run over the rows of the primary beam with
// Simpson's rule; attenuation is in cm²/g.

// Mass fractions of absorbing elements, 1 to 92.
double MatrixAttenuationAt(std::span<const TElementValue> composition, const TAbsorberCoefficients& attenuation);

// Simpson's rule for equal steps, from the first sample that is not 0, or the one before it if its place is odd: turns
// samples into terms whose sum is the integral. Their number must be odd; gives the place of the first term.
int WeighForIntegral(std::span<double> samples, double step);

// From an energy on, the share of an element's photoabsorption that leaves its vacancy in one subshell.
struct TEdgeStep {
    double Energy;
    double Share;
};
std::vector<TEdgeStep> ComputeEdgeSteps(const TXRayDataSet& dataSet, const TAbsorptionEdge& edge);
double EdgeShareAt(std::span<const TEdgeStep> steps, double energy);

// How strongly the beam excites one absorption edge, before any absorption in the sample.
struct TEdgeExcitation {
    std::vector<TEdgeStep> Steps; // empty: not computed
    std::vector<double> Terms;    // of the integral, one for each row of the beam
    int FirstTerm = 0;
    double Integral = 0;
};

// One line in the present composition.
struct TLineExcitation {
    double Attenuation = 0;
    double Primary = 0;   // by the beam
    double Secondary = 0; // by other lines of the sample
    double Total() const { return Primary + Secondary; }
    // The factor that takes the secondary part off an intensity.
    double PrimaryShare() const { return Primary != 0 ? 1 / (Secondary / Primary + 1) : 1; }
};

class CExcitation {
  public:
    CExcitation(const TXRayDataSet& dataSet, const TFpaSampleThickness& thickness, CGasPath primaryPath);

    double SinIncidence() const { return m_sinIncidence; }
    double SinTakeoff() const { return m_sinTakeoff; }
    double GeometryRatio() const { return m_sinIncidence / m_sinTakeoff; }

    // Edges by the number of their row in the data set's table.
    const TAbsorptionEdge& EdgeRecord(int32_t edge) const { return m_dataSet->AbsorptionEdges[edge]; }
    const TEdgeExcitation& Edge(int32_t edge);

    void UpdateMatrixAttenuation(std::span<const TElementValue> composition);
    std::span<const double> MatrixAttenuation() const { return m_matrixAttenuation; }

    // For each row of the beam, what it gives to a line of this attenuation, by depth: 1 / (a + A), with a and A for
    // the way out and the way in. It holds until the next call.
    std::span<const double> DepthResponse(double lineAttenuation);
    // The excitation of a line by the beam. `edge` is the line's edge and `response` its DepthResponse.
    double PrimaryExcitation(int32_t edge, double lineAttenuation, std::span<const double> response);

  private:
    std::span<const double> AttenuationColumn(int32_t absorber);

    const TXRayDataSet* m_dataSet;
    double m_arealDensity; // of the sample, g/cm²; 0: infinitely thick
    double m_sinIncidence;
    double m_sinTakeoff;
    int m_rowCount; // an odd number
    double m_step;
    std::vector<double> m_beam;              // behind the gas
    std::vector<double> m_matrixAttenuation; // by row
    std::vector<double> m_response;
    std::vector<TEdgeExcitation> m_edges;
    std::array<std::vector<double>, LAST_ABSORBER + 1> m_columns; // the beam's attenuation by absorber
};
