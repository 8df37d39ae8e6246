#include "Samples.h"

#include "quantification/EnergyCalibration.h"
#include "quantification/EscapeSumFit.h"

#include <gtest/gtest.h>

#include <limits>

static TSpectrumCalibration Calibration(TDoubleTriple energy, TDoubleTriple width) {
    return {energy, width};
}

TEST(EnergyCalibration, IsRefusedByTheFirstRuleItBreaks) {
    constexpr double NOT_FINITE = std::numeric_limits<double>::infinity();
    const struct {
        TSpectrumCalibration calibration;
        ECalibrationStatus status;
    } cases[] = {
        {DefaultSpectrumCalibration, ECalibrationStatus::Succeeded},
        {Calibration({NOT_FINITE, 0.02, 0}, {0.1, 0.005, 0}), ECalibrationStatus::EnergyNotFinite},
        {Calibration({0, 0, 0}, {0.1, 0.005, 0}), ECalibrationStatus::GainNotPositive},
        {Calibration({0, 0.02, 0.0021}, {0.1, 0.005, 0}), ECalibrationStatus::EnergyTooBent},
        {Calibration({0, 0.02, 0}, {0.1, NOT_FINITE, 0}), ECalibrationStatus::WidthNotFinite},
        {Calibration({0, 0.02, 0}, {0, 0.005, 0}), ECalibrationStatus::WidthOffsetNotPositive},
        {Calibration({0, 0.02, 0}, {0.1, -0.005, 0}), ECalibrationStatus::WidthSlopeNegative},
        {Calibration({0, 0.02, 0}, {0.1, 0.005, -0.0006}), ECalibrationStatus::WidthTooBent},
        {Calibration({-30, 0.02, 0}, {0.1, 0.005, 0}), ECalibrationStatus::FirstWidthNegative},
    };
    for (const auto& [calibration, status] : cases)
        EXPECT_EQ(CheckCalibration(calibration), status);

    EXPECT_EQ(CheckEnergyOffset(Calibration({0.06, 0.02, 0}, {})), ECalibrationStatus::Succeeded);
    EXPECT_EQ(CheckEnergyOffset(Calibration({-0.0600001, 0.02, 0}, {})), ECalibrationStatus::EnergyOffsetTooHigh);
}

TEST(EnergyCalibration, FindsTheScaleOfASteelSpectrum) {
    const TSpectrumCalibration right{{0.02, 0.0201, 0}, {0.12, 0.0062, 0}};
    TSpectrum spectrum = EmptySpectrum();
    spectrum.calibration = right;
    spectrum = ModelSpectra(JobFor(spectrum, {}), STEEL, 1e8).FitRecords[0].Fit;
    AddBackgroundAndNoise(spectrum, 0.02, 1);
    const TSpectrum measured = spectrum;

    spectrum.calibration = {};
    TCalibrationResult result = CalibrateFromFeMoLines(spectrum, 2.2, UsualData());
    ASSERT_EQ(result.status, ECalibrationStatus::Succeeded);
    for (const double energy : {6.4, 17.4})
        EXPECT_NEAR(CalibChannelFromEnergy(energy, spectrum.calibration.energy),
                    CalibChannelFromEnergy(energy, right.energy), 0.15);
    EXPECT_NEAR(result.resolution, WidthFromEnergy(5.89, right.width), 0.004);
    EXPECT_LT(result.firstPeak, result.secondPeak);

    // Without the second element there is no peak to find, and the default scale stays.
    spectrum = EmptySpectrum();
    spectrum = ModelSpectra(JobFor(spectrum, {}), {{26, 1}}, 1e7).FitRecords[0].Fit;
    result = CalibrateFromFeMoLines(spectrum, 2.2, UsualData());
    EXPECT_NE(result.status, ECalibrationStatus::Succeeded);
    EXPECT_EQ(spectrum.calibration, DefaultSpectrumCalibration);

    // The element of the upper line may come first.
    spectrum = measured;
    const TCalibrationResult reversed =
        CalibrateFromLinePair(spectrum, 2.2, UsualData(), {42, 0.015}, {26, 0.015}, 0.19, 0.25, 5.89);
    ASSERT_EQ(reversed.status, ECalibrationStatus::Succeeded);
    EXPECT_LT(reversed.firstPeak, reversed.secondPeak);

    EXPECT_EQ(CalibrateFromFeMoLines(spectrum, 2.2, {}).status, ECalibrationStatus::ElementsNotFound);
    spectrum.channelCount = 0;
    EXPECT_EQ(CalibrateFromFeMoLines(spectrum, 2.2, UsualData()).status, ECalibrationStatus::PeaksNotLocated);
}

TEST(EnergyCalibration, GainFollowsTheTemperature) {
    TSpectrumCalibration calibration = DefaultSpectrumCalibration;
    ApplyTemperatureCorrection(calibration, 20, 25, 1e-6);
    EXPECT_DOUBLE_EQ(calibration.energy.c1, DefaultSpectrumCalibration.energy.c1 + 5e-6);
    ApplyTemperatureCorrection(calibration, 20, 0, 1e-6);
    EXPECT_DOUBLE_EQ(calibration.energy.c1, DefaultSpectrumCalibration.energy.c1 + 5e-6) << "0 is no temperature";
}

// A line that the old scale has at channel c is now measured at c + a + b·c, and must keep its energy and get its
// width.
TEST(Recalibration, KeepsEnergiesAtTheirNewChannels) {
    TSpectrumCalibration calibration{{0.01, 0.02, 1e-7}, {0.1, 0.005, 0}};
    const TSpectrumCalibration before = calibration;
    const TRecalibrationCorrection correction{.shiftOffset = 0.7, .shiftSlope = 0.003, .widthScale = 1.05};
    ApplyCalibrationCorrection(calibration, correction);
    for (const double channel : {0.0, 300.0, 1800.0})
        EXPECT_NEAR(EnergyFromChannel(channel + 0.7 + 0.003 * channel, calibration.energy),
                    EnergyFromChannel(channel, before.energy), 1e-12);
    EXPECT_DOUBLE_EQ(WidthFromEnergy(6, calibration.width), 1.05 * WidthFromEnergy(6, before.width));
}

TEST(Recalibration, KeepsTheWorstClass) {
    using enum ERecalibrationClass;
    const ERecalibrationClass cases[][3] = {
        {Normal, Large, Large},          {Large, Normal, Large},      {Insignificant, Normal, Normal},
        {Normal, Insignificant, Normal}, {Large, NoFit, NoFit},       {NoFit, Large, NoFit},
        {Unknown, NoPeaks, NoPeaks},     {NoPeaks, Unknown, NoPeaks}, {Normal, NoPeaks, Normal},
        {NoPeaks, Normal, Normal},
    };
    for (const auto& [current, next, worst] : cases)
        EXPECT_EQ(CombineRecalibrationClass(current, next), worst);
}

// A measurement with known artefacts; the fit starts from the built-in parameters.
TEST(EscapeSumFit, FindsTheParametersOfTheDetector) {
    const TEscapeSumParams real{1.6, 0.012, 1.1e-6, -0.015};
    TSpectrum spectrum = EmptySpectrum();
    TFpaInput job = JobFor(spectrum, {});
    job.Spectra[0].EscapeSum = real;
    spectrum = ModelSpectra(job, STEEL, 3e8).FitRecords[0].Fit;
    AddBackgroundAndNoise(spectrum, 0.01, 1);
    const TEscapeSumFit fit = FitEscapeAndSumForIron(spectrum, 2.2, UsualData());
    ASSERT_EQ(fit.status, ECalibrationStatus::Succeeded);
    EXPECT_NEAR(fit.params.escapeFactor, real.escapeFactor, 0.1);
    EXPECT_NEAR(fit.params.escapeOffset, real.escapeOffset, 0.003);
    EXPECT_NEAR(fit.params.sumTime, real.sumTime, 0.1e-6);
    EXPECT_NEAR(fit.params.sumOffset, real.sumOffset, 0.003);

    EXPECT_EQ(FitEscapeAndSumForIron(spectrum, 2.2, {}).status, ECalibrationStatus::ElementsNotFound);
    spectrum.voltage = 10;
    EXPECT_EQ(FitEscapeAndSumForIron(spectrum, 2.2, UsualData()).status, ECalibrationStatus::QuantificationFailed);
}

TEST(EscapeSumFit, RefusesParametersThatNoDetectorHas) {
    const struct {
        TEscapeSumParams params;
        ECalibrationStatus status;
    } cases[] = {
        {{10, 0.1, 0.001, -0.1}, ECalibrationStatus::Succeeded},
        {{10.0001, 0, 0, 0}, ECalibrationStatus::EscapeFactorOutOfRange},
        {{1, 0.1001, 0, 0}, ECalibrationStatus::EscapeOffsetTooHigh},
        {{1, 0, -1e-9, 0}, ECalibrationStatus::SumTimeOutOfRange},
        {{1, 0, 0, std::numeric_limits<double>::quiet_NaN()}, ECalibrationStatus::SumOffsetTooHigh},
    };
    for (const auto& [params, status] : cases)
        EXPECT_EQ(CheckEscapeSumParams(params), status);
}
