#include "spectrum/SpectrumOperations.h"
#include "spectrum/PeakFit.h"
#include "spectrum/Statistics.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

static constexpr TSpectrumCalibration CALIBRATION{{-0.02, 0.04, 1e-7}, {0.12, 0.006, 0}};

static TSpectrum MakeSpectrum(std::initializer_list<uint32_t> counts, TDoubleTriple scale = {0, 1, 0}) {
    TSpectrum spectrum;
    spectrum.calibration = {scale, {0.12, 0, 0}};
    spectrum.channelCount = static_cast<uint32_t>(counts.size());
    std::ranges::copy(counts, spectrum.counts.begin());
    return spectrum;
}

// Three peaks, two of them close together, on a noisy slope; whole numbers only.
static TSpectrum MakePeaks() {
    TSpectrum spectrum;
    spectrum.calibration = CALIBRATION;
    spectrum.voltage = 45;
    spectrum.channelCount = 1024;
    uint32_t random = 12345;
    for (int64_t channel = 0; channel < 1024; ++channel) {
        random = (random * 1103515245u + 12345u) & 0x7FFFFFFF;
        int64_t counts = 400 + (1024 - channel) / 4 + (random >> 16) % 41;
        for (const auto& [centre, height, width] :
             {std::array<int64_t, 3>{200, 9000, 256}, {215, 3000, 300}, {600, 20000, 1800}}) {
            const int64_t distance = (channel - centre) * (channel - centre);
            counts += height * width / (width + distance * distance);
        }
        spectrum.counts[channel] = static_cast<uint32_t>(counts);
    }
    return spectrum;
}

TEST(SpectrumOperations, InterpolatesWithinTheSpectrum) {
    const TSpectrum spectrum = MakeSpectrum({10, 20, 4, 100});
    struct TCase {
        double channel;
        double counts;
    };
    for (const auto& [channel, counts] : {TCase{0, 10}, {1.25, 16}, {2.5, 52}, {3, 100}, {-0.5, 0}, {3.5, 0}, {NAN, 0}})
        EXPECT_EQ(InterpolateCounts(spectrum, channel), counts) << channel;
    EXPECT_EQ(InterpolateCounts(TSpectrum(), -1), 0);
}

TEST(SpectrumOperations, SumsCounts) {
    const TSpectrum spectrum = MakeSpectrum({1, 2, 4, 4'000'000'000, 4'000'000'000});
    EXPECT_EQ(GetTotalCounts(spectrum), 8'000'000'007u);
    EXPECT_EQ(SumCountsInEnergyRange(spectrum, 0.5, 3.4), 6u); // halves go up, the last channel stays out
    EXPECT_EQ(SumCountsInEnergyRange(spectrum, -9, 99), 8'000'000'007u);
    EXPECT_EQ(SumCountsInEnergyRange(spectrum, 3, 1), 0u);
    EXPECT_EQ(SumCountsInEnergyRange(spectrum, 1, INFINITY), 0u);

    TSpectrum timed = MakeSpectrum({30, 30});
    timed.liveTime = 20;
    EXPECT_EQ(GetCountRates(timed).perLiveTime, 3);
    EXPECT_EQ(GetCountRates(timed).perRealTime, 0);
    timed.realTime = -1; // not known, in documents from old files
    EXPECT_EQ(GetCountRates(timed).perRealTime, 0);
}

TEST(SpectrumOperations, TurnsEnergiesIntoChannels) {
    TSpectrum spectrum = MakeSpectrum({}, {0, 0.01, 0});
    spectrum.channelCount = 4096;
    spectrum.voltage = 50;
    EXPECT_EQ(GetUsefulChannelCount(spectrum), 4096);
    spectrum.voltage = 10;
    EXPECT_EQ(GetUsefulChannelCount(spectrum), 1001);

    const auto indexOf = [](TDoubleTriple scale, double energy) {
        return ChannelIndexOfEnergy(MakeSpectrum({0, 0, 0, 0}, scale), energy);
    };
    EXPECT_EQ(indexOf({0, 1, 0}, 2.9), 2);
    EXPECT_EQ(indexOf({0, 1, 0}, -2), 0);
    EXPECT_EQ(indexOf({0, 1, 0}, 70), 4);
    EXPECT_EQ(indexOf({0, 1, -0.1}, 70), 4); // beyond the turning point
    EXPECT_EQ(indexOf({0, 1, 0.1}, -70), 0);

    struct TCase {
        double from;
        double to;
        TChannelRange range;
    };
    for (const auto& [from, to, range] :
         {TCase{1.5, 2.2, {1, 4}}, {-7, 99, {0, 10}}, {10, 12, {0, 0}}, {-9, -3, {0, 0}}, {NAN, 3, {0, 0}}}) {
        const TChannelRange found = EnergyRangeToChannels(from, to, {0, 1, 0}, 10);
        EXPECT_EQ(found.from, range.from) << from;
        EXPECT_EQ(found.to, range.to) << from;
    }
}

TEST(SpectrumOperations, SubtractsAScaledReference) {
    TSpectrum spectrum = MakeSpectrum({10, 20, 30, 40});
    spectrum.liveTime = 30;
    spectrum.current = 2;
    TSpectrum reference = MakeSpectrum({4, 50, 5, 8});
    reference.liveTime = 20;
    reference.current = 1;
    struct TCase {
        TCustomBgNorm norm;
        std::array<uint32_t, 4> background;
        std::array<uint32_t, 4> net;
    };
    using enum ESpectrumNormalization;
    for (const auto& [norm, background, net] :
         {TCase{{NoReference}, {0, 0, 0, 0}, {10, 20, 30, 40}}, TCase{{Unscaled}, {4, 50, 5, 8}, {6, 0, 25, 32}},
          TCase{{LiveTimeCurrent}, {12, 150, 15, 24}, {0, 0, 15, 16}},
          TCase{{Window, 2, 3}, {24, 300, 30, 48}, {0, 0, 0, 0}}}) {
        const TBackgroundAndNet parts = SubtractScaledSpectrum(spectrum, &reference, norm);
        EXPECT_TRUE(std::ranges::equal(parts.background.Counts(), background)) << SpectrumNormalizationName(norm.kind);
        EXPECT_TRUE(std::ranges::equal(parts.net.Counts(), net)) << SpectrumNormalizationName(norm.kind);
        EXPECT_EQ(parts.background.liveTime, 30);
    }
    reference.liveTime = 0;
    EXPECT_EQ(SubtractScaledSpectrum(spectrum, &reference, {LiveTimeCurrent}).net.counts, spectrum.counts);

    // On channels twice as wide, a channel's energy lies between two of the reference.
    reference = MakeSpectrum({0, 10, 40}, {0, 2, 0});
    EXPECT_TRUE(std::ranges::equal(SubtractScaledSpectrum(spectrum, &reference, {Unscaled}).background.Counts(),
                                   std::array{0, 5, 10, 25}));

    EXPECT_EQ(SpectrumNormalizationFromText("window"), Window);
    EXPECT_EQ(SpectrumNormalizationFromText("2"), NotSet);
    EXPECT_STREQ(SpectrumNormalizationName(NotSet), "?");
}

// The numbers are those of an independent calculation.
TEST(SpectrumOperations, FindsTheBackgroundUnderPeaks) {
    const TSpectrum spectrum = MakePeaks();
    const auto [background, net] = ComputeBackground(spectrum, {10, 1000}, 1.5);
    struct TCase {
        int channel;
        uint32_t counts;
    };
    for (const auto& [channel, counts] :
         {TCase{9, 0}, {10, 673}, {11, 660}, {100, 646}, {200, 1074}, {215, 1069}, {600, 845}, {999, 443}, {1000, 0}})
        EXPECT_EQ(background.counts[channel], counts) << channel;
    EXPECT_EQ(GetTotalCounts(background), 572822u);
    EXPECT_EQ(net.counts[600], spectrum.counts[600] - 845);
    EXPECT_EQ(net.counts[100], 0u);
    EXPECT_EQ(net.counts[9], 0u);
    EXPECT_EQ(net.voltage, 45);

    const TBackgroundAndNet unstripped = ComputeBackground(spectrum, {10, 1000}, 0);
    EXPECT_EQ(GetTotalCounts(unstripped.background), 0u);
    EXPECT_EQ(unstripped.net.counts, spectrum.counts);
}

// In a short measurement no channel of it stands out alone.
TEST(SpectrumOperations, TakesNoPeakOfAFewCountsForBackground) {
    TSpectrum spectrum;
    spectrum.calibration = CALIBRATION;
    spectrum.channelCount = 1024;
    std::ranges::copy(std::array{1, 1, 2, 3, 4, 4, 4, 3, 2, 1, 1}, spectrum.counts.begin() + 500);
    EXPECT_LE(std::ranges::max(ComputeBackground(spectrum, {0, 1024}, 1.5).background.counts), 1u);
}

// Widths that change fast, and counts whose products pass 32 and 64 bits.
TEST(SpectrumOperations, StripsUnderAnyCalibration) {
    TSpectrum spectrum = MakePeaks();
    std::mt19937 random(7);
    const auto anyOf = [&](double size) { return (static_cast<double>(random()) / 2e9 - 1) * size; };
    for (int round = 0; round < 300; ++round) {
        spectrum.calibration = {{anyOf(1), std::abs(anyOf(0.1)), anyOf(1e-4)}, {anyOf(1), anyOf(0.1), anyOf(0.01)}};
        spectrum.counts[500] = random();
        ComputeBackground(spectrum, {0, 1024}, 1 + anyOf(1));
    }
    spectrum.calibration = CALIBRATION;
    spectrum.counts.fill(0xFFFFFFFF);
    spectrum.counts[300] = 0;
    const TBackgroundAndNet parts = ComputeBackground(spectrum, {0, 1024}, 1.5);
    EXPECT_EQ(parts.background.counts[800], 0xFFFFFFFF);
}

TEST(SpectrumOperations, FitsAPeak) {
    TSpectrum spectrum = MakeSpectrum({}, {0, 0.02, 0});
    spectrum.channelCount = 1024;
    const double sigma = 5.5;
    for (int channel = 0; channel < 1024; ++channel)
        spectrum.counts[channel] = RoundCount(50000 * std::exp(-std::pow((channel - 321.4) / sigma, 2) / 2));
    const std::optional<TGaussianPeak> peak = FitGaussianPeak(spectrum, 319);
    ASSERT_TRUE(peak);
    EXPECT_NEAR(peak->centre, 321.4, 0.01);
    EXPECT_NEAR(peak->width, sigma / 0.42466, 0.02);
    EXPECT_NEAR(peak->amplitude, 50000, 50);

    // An independent calculation gives these for a peak that is no normal distribution.
    const std::optional<TGaussianPeak> other = FitGaussianPeak(MakePeaks(), 197);
    ASSERT_TRUE(other);
    EXPECT_NEAR(other->centre, 199.9921875, 1e-9);
    EXPECT_NEAR(other->width, 9.182064278, 1e-8);
    EXPECT_NEAR(other->amplitude, 9066.503101, 1e-5);

    spectrum.counts.fill(100);
    EXPECT_FALSE(FitGaussianPeak(spectrum, 300));
    EXPECT_FALSE(FitGaussianPeak(spectrum, -1));
    EXPECT_FALSE(FitGaussianPeak(spectrum, 1024));
}

TEST(NormalDensity, ComesFromATable) {
    EXPECT_EQ(NormalDensity(0), 0.39894228);
    EXPECT_EQ(NormalDensity(-1), NormalDensity(1));
    EXPECT_NEAR(NormalDensity(1.2345), ExactNormalDensity(1.2345), 5e-5);
    EXPECT_NEAR(NormalDensity(std::nextafter(4.3, 0)), 0.00003854, 1e-9);
    EXPECT_EQ(NormalDensity(4.3), 0);
    EXPECT_EQ(NormalDensity(NAN), 0);
}
