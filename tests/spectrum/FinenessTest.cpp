#include "spectrum/Fineness.h"

#include <gtest/gtest.h>

TEST(Fineness, CountsAFractionJustBelowAWholeCarat) {
    struct TCase {
        double fraction;
        int digits;
        double carats;
    };
    for (const auto& [fraction, digits, carats] : {TCase{0.41665, 0, 10},
                                                   {0.41656, 0, 10},
                                                   {0.4165, 1, 9.9},
                                                   {0.75, 1, 18},
                                                   {0.9996, 0, 24},
                                                   {0.9990, 1, 23.9},
                                                   {0.91666, 1, 22},
                                                   {0.9165, 1, 21.9},
                                                   {0.125, 1, 3},
                                                   {0, 1, 0}})
        EXPECT_EQ(CaratsFromFraction(fraction, 4, digits), carats) << fraction;
    EXPECT_EQ(MillesimalFromFraction(0.9584, 4, 0), 958);
    EXPECT_EQ(MillesimalFromFraction(0.9999, 3, 0), 1000);
}

TEST(Fineness, FindsTheStandardThatIsMet) {
    const std::array<double, 5> standards = {999, 958, 916, 750, 585};
    EXPECT_EQ(FirstStandardNotAbove(standards, 920), 916);
    EXPECT_EQ(FirstStandardNotAbove(standards, 916), 916);
    EXPECT_EQ(FirstStandardNotAbove(standards, 500), 0);
}

// Flat spectra on which the model has `alpha` and `beta` counts where 100 are measured, at the two lines of a metal.
static TPlatingResult TestPlating(int32_t element, double concentration, double intensity, uint32_t alpha,
                                  uint32_t beta) {
    TSpectrum net;
    net.calibration = {{0, 0.01, 0}, {0.15, 0, 0}};
    net.channelCount = 2048;
    net.counts.fill(110);
    TSpectrum artefacts = net;
    artefacts.counts.fill(10);
    TSpectrum lines = net;
    std::fill(lines.counts.begin(), lines.counts.begin() + 1040, alpha);
    std::fill(lines.counts.begin() + 1040, lines.counts.end(), beta);
    return PlatingTest(element, concentration, intensity, net, artefacts, lines, TGoldPlatingSettings());
}

TEST(Fineness, TestsForAPlatedSurface) {
    struct TCase {
        int32_t element;
        double concentration;
        double intensity;
        uint32_t alpha;
        uint32_t beta;
        double estimate;
        EPlating verdict;
    };
    using enum EPlating;
    for (const auto& [element, concentration, intensity, alpha, beta, estimate, verdict] :
         {TCase{47, 0.5, 1e6, 125, 80, -1, NotTested},
          {79, 0.05, 1e6, 125, 80, -1, Possible},
          {79, 0.08, 0, 100, 100, -1, Possible},
          {79, 0.01, 1e6, 100, 100, 0, Unlikely},
          {79, 0.5, 24999, 125, 80, -1, NotTested},
          {79, 0.5, 25000, 125, 80, 0.2 + 0.2, VeryPossible},
          {79, 0.5, 25000, 80, 125, 0.2 + 0.2, VeryPossible},
          {78, 0.5, 1e6, 100, 92, 0.08, Possible},
          {78, 0.5, 1e6, 125, 125, 0, Unlikely}}) {
        const TPlatingResult result = TestPlating(element, concentration, intensity, alpha, beta);
        EXPECT_NEAR(result.estimate, estimate, 1e-12) << element << " " << concentration << " " << beta;
        EXPECT_EQ(result.verdict, verdict) << element << " " << concentration << " " << beta;
    }
}
