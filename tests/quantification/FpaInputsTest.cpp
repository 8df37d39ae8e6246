#include "Samples.h"

#include "spectrum/SpectrumOperations.h"
#include "spectrum/Statistics.h"

#include <gtest/gtest.h>
#include <xraylib/xraylib.h>

#include <cmath>

// What a job can say besides spectra and elements.

// The instrument itself makes iron lines: `intensity` of them for each µA and second.
TEST(FpaInputs, SpuriousIntensitiesAreTakenOff) {
    const TComposition sample{{26, 0.1}, {28, 0.9}};
    TSpectrum spectrum = EmptySpectrum();
    spectrum = ModelSpectra(JobFor(spectrum, {}), sample, 1e9).FitRecords[0].Fit;
    TFpaInput job = JobFor(spectrum, {26, 28});
    TFpaResults before;
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::NetIntensities}, {}, before), EFpaError::None);

    const double intensity = 0.25 * before.Elements[0].Intensity / (spectrum.current * spectrum.liveTime);
    job.SpuriousIntensities = {{26, intensity, 0.8}};
    TFpaResults after;
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::NetIntensities}, {}, after), EFpaError::None);
    EXPECT_NEAR(after.Elements[0].Intensity / before.Elements[0].Intensity, 0.75 * 0.8, 1e-9);
    EXPECT_NEAR(after.Elements[1].Intensity / before.Elements[1].Intensity, 1, 1e-9);

    job.SpuriousIntensities = {{26, 5 * intensity, 1}};
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::NetIntensities}, {}, after), EFpaError::None);
    EXPECT_EQ(after.Elements[0].Intensity, 0) << "all of it is the instrument's";
}

// Calcium that nobody looks for, in a region whose lines are taken as they are. Its escape peak lies below the region.
TEST(FpaInputs, MeasuredRegionStandsForItself) {
    const TComposition sample{{20, 0.5}, {26, 0.5}};
    TSpectrum spectrum = EmptySpectrum(10);
    TFpaInput job = JobFor(spectrum, {}, LightData());
    spectrum = ModelSpectra(job, sample, 3e9).FitRecords[0].Fit;
    job.Elements = {{26}};
    job.Spectra[0].StripFactor = 0;
    job.Spectra[0].MeasuredRegion = {2.2, 4.25, 0};
    TFpaResults results;
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::NetIntensities, true}, {}, results), EFpaError::None);
    const TFpaFitRecord& record = results.FitRecords[0];
    EXPECT_EQ(SumCountsInEnergyRange(record.Fit, 2.3, 4.2), SumCountsInEnergyRange(spectrum, 2.3, 4.2));
    const auto escaped = static_cast<double>(SumCountsInEnergyRange(spectrum, 1.7, 2.15));
    EXPECT_GT(escaped, 10000);
    EXPECT_NEAR(static_cast<double>(SumCountsInEnergyRange(record.Artefacts, 1.7, 2.15)) / escaped, 1, 0.03);
}

TEST(FpaInputs, BackgroundRegionsHaveTheirOwnStripFactor) {
    TSpectrum spectrum = Measure(STEEL);
    TFpaInput job = JobFor(spectrum, ElementsOf(STEEL));
    job.Spectra[0].BackgroundRegions = {{10, 15, 6}, {16, 17, 2.2}};
    TFpaResults results;
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::NetIntensities, true}, {}, results), EFpaError::None);
    const TChannelRange useful{0, GetUsefulChannelCount(spectrum)};
    const TSpectrum narrow = ComputeBackground(spectrum, useful, 2.2).background;
    const TSpectrum wide = ComputeBackground(spectrum, useful, 6).background;
    const TSpectrum& found = results.FitRecords[0].Background;
    EXPECT_NE(SumCountsInEnergyRange(narrow, 10.1, 14.9), SumCountsInEnergyRange(wide, 10.1, 14.9));
    EXPECT_EQ(SumCountsInEnergyRange(found, 10.1, 14.9), SumCountsInEnergyRange(wide, 10.1, 14.9));
    EXPECT_EQ(SumCountsInEnergyRange(found, 1, 9.9), SumCountsInEnergyRange(narrow, 1, 9.9));
    EXPECT_EQ(SumCountsInEnergyRange(found, 15.1, 39), SumCountsInEnergyRange(narrow, 15.1, 39));
}

// A detector whose peaks have a tail towards lower energies.
TEST(FpaInputs, MeasuredLineShapeReplacesTheGaussian) {
    TSpectrum spectrum = EmptySpectrum();
    TFpaInput job = JobFor(spectrum, {});
    job.LineShape = {-6, 3, 20};
    for (double x = -6; x < 3.01; x += 0.05)
        job.LineShape.values.push_back(0.9 * ExactNormalDensity(x) + (x < 0 ? 0.1 * (x + 6) / 18 : 0));
    spectrum = ModelSpectra(job, STEEL, 1e9).FitRecords[0].Fit;
    job.Spectra[0].StripFactor = 0;
    for (const int element : ElementsOf(STEEL))
        job.Elements.push_back({element});

    TFpaResults results;
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::Concentrations, true}, {}, results), EFpaError::None);
    EXPECT_LT(results.FitRecords[0].Sums.DeficitFraction, 0.001);
    job.LineShape = {};
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::Concentrations, true}, {}, results), EFpaError::None);
    EXPECT_GT(results.FitRecords[0].Sums.DeficitFraction, 0.02);
}

// A foil so thin that nothing is absorbed gives intensities by its mass; a thick one those of a solid sample.
TEST(FpaInputs, ThinSamplesGiveLess) {
    const TXRayDataSet set = MonochromaticData(20);
    TSpectrum spectrum = EmptySpectrum();
    TFpaInput job = JobFor(spectrum, {}, set);
    const double solid = ModelSpectra(job, {{26, 1}}, 1e9).Elements[0].Intensity;
    job.SampleThickness = {7.87, 1e-7};
    const double thin = ModelSpectra(job, {{26, 1}}, 1e9).Elements[0].Intensity;
    const double line = CS_Total_Kissel(26, set.FindLine(26, 11)->Energy, nullptr);
    const double ways = (CS_Total_Kissel(26, 20, nullptr) + line) / std::sin(M_PI / 4);
    EXPECT_NEAR(thin / solid, 1 - std::exp(-ways * 7.87e-7), 1e-9);
    job.SampleThickness = {7.87, 10};
    EXPECT_DOUBLE_EQ((ModelSpectra(job, {{26, 1}}, 1e9).Elements[0].Intensity), solid);
}
