#pragma once

#include "quantification/Excitation.h"

#include <cstdint>
#include <span>
#include <vector>

// The lines of a sample excite each other. For a line i and an enhancing line j:
//
//   S(i,j) = ½ · C(j) · w(j) · µ(i, E(j)) · ω(i) · share(i, E(j)) · T(i,j)
//   T(i,j) = ∫ B(j) · (c(i,j) + C(j)) / (a(i) + A) dE
//
// with B the beam's effect on j's edge, A and a(i) the attenuation of the beam and of line i by depth. For the layers
// that j crosses, c(i,j) = ln(b/µ(j) + 1) / b with b = µ(i) / sin takeoff, and C(j) = ln(x/µ(j) + 1) / x with
// x = A / sin incidence.

// An enhancing line at the present composition.
struct TEnhancer {
    const TCharacterLine* Record = nullptr;
    int32_t Edge = 0;
    int32_t Family = 0; // a number shared by the lines of one element, series and family, counted from 0
    double Attenuation = 0;
    double Strength = 0; // concentration · weight
};

struct TEnhancedLine {
    int32_t Edge = 0;
    ptrdiff_t Family = 0; // in a count of their own
    double Attenuation = 0;
    double FamilyAttenuation = 0; // of the first line of its family, which stands for all
};

class CSecondaryFluorescence {
  public:
    // For a new composition, which the excitation knows. Exact: every pair of lines is integrated. Otherwise one pair
    // of lines for each pair of families, which gives the mean attenuation of the beam between them.
    void Prepare(CExcitation& excitation, std::vector<TEnhancer> enhancers, size_t enhancedFamilies, bool exact);

    // `response` is the depth response to the line.
    double SecondaryExcitation(const TEnhancedLine& line, std::span<const double> response);

  private:
    // One enhancer's own part of T: B·C by row of the beam, and its sum.
    struct TSelfPart {
        bool isKnown = false;
        double integral = 0;
    };

    void UpdateCouplings(int32_t edge);
    void UpdateSelfPart(size_t enhancer);
    std::span<double> SelfTerms(size_t enhancer);
    double ExactSum(const TEnhancedLine& line, std::span<const double> response);
    double FamilySum(const TEnhancedLine& line);
    double MeanAttenuation(const TEnhancedLine& line, size_t enhancer);
    size_t Representative(size_t enhancer, double leastEnergy) const;

    CExcitation* m_excitation = nullptr;
    std::vector<TEnhancer> m_enhancers;
    bool m_exact = true;
    std::vector<double> m_depth; // x, by row
    std::vector<double> m_inverseDepth;
    std::vector<double> m_selfTerms;
    std::vector<TSelfPart> m_selfParts;

    // Of the edge that was enhanced last: S for each T, by enhancer, and with that the sum of their own parts by row.
    int32_t m_edge = -1;
    std::vector<double> m_couplings;
    std::vector<double> m_pooledTerms;

    std::vector<size_t> m_representatives;  // by family of enhancers
    std::vector<double> m_meanAttenuations; // by families of both lines; not a number: unknown
    ptrdiff_t m_familyWithResponse = -1;
    std::vector<double> m_familyResponse; // the depth response to the line that stands for it
};
