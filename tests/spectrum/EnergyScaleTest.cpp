#include "spectrum/EnergyScale.h"
#include "spectrum/Statistics.h"

#include <gtest/gtest.h>

TEST(EnergyScale, TurnsChannelsIntoEnergiesAndBack) {
    const TSpectrumCalibration& usual = DefaultSpectrumCalibration;
    EXPECT_NEAR(EnergyFromChannel(1024, usual.energy), 19.634, 5e-4);
    EXPECT_NEAR(WidthFromEnergy(5.9, usual.width), 0.168, 5e-4);
    EXPECT_EQ(ChannelFromEnergy(7, {1, 0.5, 0}), 12);
    EXPECT_EQ(ChannelFromEnergy(7, {1, 0, 0}), 0);
    for (const double bend : {1e-6, -1e-6}) {
        const TDoubleTriple scale{-0.01, 0.02, bend};
        EXPECT_NEAR(CalibChannelFromEnergy(EnergyFromChannel(777, scale), scale), 777, 1e-8);
    }
    EXPECT_TRUE(std::isnan(ChannelFromEnergy(70, {0, 1, -0.1})));
}

// A very slight bend counts for what is shown, not for processing.
TEST(EnergyScale, HasTwoThresholds) {
    const TDoubleTriple scale{0, 0.01, 5e-10};
    EXPECT_EQ(CalibChannelFromEnergy(40, scale), 4000);
    EXPECT_NEAR(ChannelFromEnergy(40, scale), 3999.2, 0.001);
    const TSpectrumCalibration calibration{scale, {0.2, 0, 0}};
    EXPECT_NEAR(CalibPeakWidthInChannels(40, calibration), 20, 1e-9);
    EXPECT_LT(PeakWidthInChannels(40, calibration), 19.995);
}

TEST(EnergyScale, KnowsThePeakWidthAtAChannel) {
    EXPECT_NEAR(PeakWidthAtChannel(100, {{0, 0.01, 1e-5}, {0.1, 0.02, 0}}), (0.1 + 0.02 * 1.1) / 0.012, 1e-12);
    EXPECT_EQ(PeakWidthAtChannel(5, {{0, 1, -0.1}, {0.1, 0, 0}}), 1e9);
    EXPECT_EQ(PeakWidthAtChannel(5, {{0, 1, -0.1}, {0, 0, 0}}), -1e9);
}

TEST(Statistics, DoNotDivideByNothing) {
    EXPECT_EQ(SafeDivide(3, 0), 0);
    EXPECT_EQ(IntensityUncertainty(-1, 2, 7), 7);
    EXPECT_EQ(IntensityUncertainty(4, 2, 3), 5);
    EXPECT_EQ(BackgroundUncertainty(0, 2), 0);
    EXPECT_EQ(BackgroundUncertainty(8, 2), 8);
    EXPECT_EQ(RoundCount(-0.2), 0u);
    EXPECT_EQ(RoundCount(2.5), 3u);
    EXPECT_EQ(RoundCount(2147483648.0), 1073741824u);
    EXPECT_EQ(RoundCount(NAN), 0u);
}
