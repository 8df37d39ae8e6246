#include "Samples.h"

#include "quantification/Excitation.h"
#include "quantification/SecondaryFluorescence.h"
#include "refdata/Physics.h"
#include "xraydata/Symbols.h"

#include <gtest/gtest.h>
#include <xraylib/xraylib.h>

#include <cmath>

// Edge numbers in the data set's table.
static int32_t EdgeRow(const TXRayDataSet& dataSet, int32_t element, int32_t edge) {
    for (const TAbsorptionEdge& record : dataSet.GetElementEdges(element))
        if (record.Edge == edge)
            return static_cast<int32_t>(&record - dataSet.AbsorptionEdges.data());
    return -1;
}

static CExcitation ExcitationOf(const TXRayDataSet& dataSet, const TFpaSampleThickness& thickness = {}) {
    static const TFpaPathAbsorber vacuum;
    return CExcitation(dataSet, thickness, CGasPath(vacuum, 0, 0.001));
}

// The library has its own cross-sections for fluorescence: photoabsorption, the share of the subshell with all
// vacancies that move there, yield and rate in one. They rest on its table of jump ratios.
TEST(Excitation, AgreesWithPublishedFluorescenceCrossSections) {
    TXRayDataSet set = UsualData();
    for (TAbsorptionEdge& edge : set.AbsorptionEdges)
        edge.JumpRatio = JumpRatioOf(edge.Atomic, edge.Edge);
    int compared = 0;
    for (int element = 13; element <= 92; ++element) {
        for (const auto& [line, edge, transition] :
             {std::tuple{LINE_KA1, EDGE_K, KL3_LINE}, std::tuple{LINE_LA1, EDGE_L3, L3M5_LINE}}) {
            const TCharacterLine* record = set.FindLine(element, line);
            const int32_t row = EdgeRow(set, element, edge);
            if (!record || row < 0)
                continue;
            const TAbsorptionEdge& data = set.AbsorptionEdges[row];
            const std::vector<TEdgeStep> steps = ComputeEdgeSteps(set, data);
            for (const double energy : {3.0, 8.0, 15.0, 20.0, 35.0, 60.0}) {
                const double expected = CS_FluorLine(element, transition, energy, nullptr);
                if (expected == 0)
                    continue;
                const double found = CS_Photo(element, energy, nullptr) * EdgeShareAt(steps, energy) * data.FluorYield *
                                     record->Probability;
                EXPECT_NEAR(found / expected, 1, 1e-12) << element << " " << line << " " << energy;
                ++compared;
            }
        }
    }
    EXPECT_GT(compared, 400);
}

TEST(Excitation, WeighsFromTheFirstSampleThatCounts) {
    const auto integral = [](std::vector<double> samples, double step) {
        WeighForIntegral(samples, step);
        double sum = 0;
        for (const double sample : samples)
            sum += sample;
        return sum;
    };
    EXPECT_DOUBLE_EQ(integral({1, 1, 1}, 1), 2);
    EXPECT_DOUBLE_EQ(integral({0, 0, 0, 1, 1}, 1), 5.0 / 3);
    EXPECT_DOUBLE_EQ(integral({0, 0, 0, 0, 3}, 1), 1);
    EXPECT_DOUBLE_EQ(integral({0, 1, 8, 27, 64}, 0.5), 32); // x³ from 0 to 4, in half steps
}

// One energy, one element: I·τ·ω·share / (µ(E)/sin in + µ(line)/sin out), on the row's weight of the integral.
TEST(Excitation, OfAPureElementByOneEnergyHasAClosedForm) {
    TXRayDataSet set = MonochromaticData(20);
    set.IncidenceAngle = 60;
    set.TakeoffAngle = 30;
    CExcitation excitation = ExcitationOf(set);
    excitation.UpdateMatrixAttenuation(TComposition{{26, 1}});
    const double line = CS_Total_Kissel(26, set.FindLine(26, LINE_KA1)->Energy, nullptr);
    const int32_t edge = EdgeRow(set, 26, EDGE_K);
    const double found = excitation.PrimaryExcitation(edge, line, excitation.DepthResponse(line));

    const double jump = set.AbsorptionEdges[EdgeRow(set, 26, EDGE_K)].JumpRatio;
    const double absorbed = CS_Photo_Total(26, 20, nullptr) * (jump - 1) / jump * FluorYield(26, K_SHELL, nullptr);
    const double weight = 0.05 / 3; // the first and last row that counts, on a grid of 0.05 keV
    const double ways = CS_Total_Kissel(26, 20, nullptr) + line * std::sin(M_PI / 3) / std::sin(M_PI / 6);
    EXPECT_NEAR(found / (absorbed * weight / ways), 1, 1e-6);

    // A foil gives the share that comes from its depth: the beam crosses it at one angle, the line at the other.
    const TFpaSampleThickness foil{7.87, 5e-4};
    CExcitation thin = ExcitationOf(set, foil);
    thin.UpdateMatrixAttenuation(TComposition{{26, 1}});
    const double perDepth = CS_Total_Kissel(26, 20, nullptr) / std::sin(M_PI / 3) + line / std::sin(M_PI / 6);
    EXPECT_NEAR(thin.PrimaryExcitation(edge, line, thin.DepthResponse(line)) / found,
                1 - std::exp(-perDepth * foil.density * foil.thickness), 1e-6);
}

// Enhanced photons are made where an enhancing one is absorbed: from a layer at distance d comes E1(µd)/2 of them.
// Depths are summed in closed form, distances numerically.
static double EnhancementByDistance(double beam, double enhancing, double enhanced) {
    double sum = 0;
    constexpr int STEPS = 20000;
    const double end = std::sqrt(60 / enhancing);
    for (int i = 0; i < STEPS; ++i) {
        const double root = (i + 0.5) * end / STEPS; // the logarithm at 0 needs smaller steps there
        const double distance = root * root;
        sum += -std::expint(-enhancing * distance) * (std::exp(-beam * distance) + std::exp(-enhanced * distance)) * 2 *
               root * end / STEPS;
    }
    return sum / (beam + enhanced);
}

TEST(Excitation, SecondaryFluorescenceAgreesWithNumericalQuadrature) {
    TXRayDataSet set = MonochromaticData(20);
    set.IncidenceAngle = 60;
    set.TakeoffAngle = 30;
    const TComposition alloy{{26, 0.6}, {28, 0.4}};
    CExcitation excitation = ExcitationOf(set);
    excitation.UpdateMatrixAttenuation(alloy);
    const TCharacterLine& iron = *set.FindLine(26, LINE_KA1);
    const TCharacterLine& nickel = *set.FindLine(28, LINE_KA1);
    const double ironAttenuation = MatrixAttenuationAt(alloy, iron.mu);
    const double nickelAttenuation = MatrixAttenuationAt(alloy, nickel.mu);
    const int32_t ironEdge = EdgeRow(set, 26, EDGE_K);
    const int32_t nickelEdge = EdgeRow(set, 28, EDGE_K);

    const double sineIn = std::sin(M_PI / 3);
    const double sineOut = std::sin(M_PI / 6);
    const double jump = set.AbsorptionEdges[EdgeRow(set, 26, EDGE_K)].JumpRatio;
    const double coupling = 0.5 * 0.4 * nickel.Probability * CS_Total_Kissel(26, nickel.Energy, nullptr) *
                            FluorYield(26, K_SHELL, nullptr) * (jump - 1) / jump;
    const double beam = (0.6 * CS_Total_Kissel(26, 20, nullptr) + 0.4 * CS_Total_Kissel(28, 20, nullptr)) / sineIn;
    const double expected = coupling * excitation.Edge(nickelEdge).Integral / sineIn *
                            EnhancementByDistance(beam, nickelAttenuation, ironAttenuation / sineOut);

    // With one energy in the beam, its mean attenuation is no approximation.
    for (const bool exact : {true, false}) {
        CSecondaryFluorescence fluorescence;
        fluorescence.Prepare(excitation,
                             {{&iron, ironEdge, 0, ironAttenuation, 0.6 * iron.Probability},
                              {&nickel, nickelEdge, 1, nickelAttenuation, 0.4 * nickel.Probability}},
                             2, exact);
        const auto enhancement = [&](int32_t edge, int family, double attenuation) {
            return fluorescence.SecondaryExcitation({edge, family, attenuation, attenuation},
                                                    excitation.DepthResponse(attenuation));
        };
        EXPECT_NEAR(enhancement(ironEdge, 0, ironAttenuation) / expected, 1, 1e-5) << exact;
        EXPECT_EQ(enhancement(nickelEdge, 1, nickelAttenuation), 0) << "iron lines cannot excite nickel";
    }
}
