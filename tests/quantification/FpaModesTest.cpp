#include "Samples.h"

#include "spectrum/SpectrumOperations.h"
#include "xraydata/Symbols.h"

#include <gtest/gtest.h>
#include <xraylib/xraylib.h>

#include <map>

// The run modes besides Concentrations and ModelSpectra.

constexpr double BEAM_ENERGY = 20;

// The peak areas of pure iron's K lines against that of KA1, by a beam of one energy at 45 degrees: rate by the
// attenuation of both ways, and what the detector puts into the peak.
static std::map<int, double> IronLineRatios() {
    std::map<int, double> areas;
    for (const TCharacterLine& line : UsualData().GetElementLines(26)) {
        if (line.Edge == EDGE_K)
            areas[line.Line] = line.Probability * line.Effect / (1 + line.EscapeIntensity) /
                               (CS_Total_Kissel(26, BEAM_ENERGY, nullptr) + CS_Total_Kissel(26, line.Energy, nullptr));
    }
    const double main = areas[LINE_KA1];
    for (auto& [line, area] : areas)
        area /= main;
    return areas;
}

TEST(FpaModes, TheoreticalLinesNeedNoSpectrum) {
    const TXRayDataSet set = MonochromaticData(BEAM_ENERGY);
    TFpaInput job;
    job.Spectra.push_back({.DataSet = &set});
    job.Elements.push_back({26, 0, 1});
    TFpaResults results;
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::TheoreticalLines}, {}, results), EFpaError::None);
    const std::map<int, double> expected = IronLineRatios();
    ASSERT_EQ(results.Lines.size(), expected.size());
    for (const TFpaLineResult& line : results.Lines)
        EXPECT_NEAR(line.Ratio, expected.at(line.Line->Line), 1e-6) << line.Line->Line;
}

TEST(FpaModes, NetIntensityIsTheAreaOfTheMainLine) {
    const TXRayDataSet set = MonochromaticData(BEAM_ENERGY);
    TSpectrum spectrum = EmptySpectrum();
    TFpaInput job = JobFor(spectrum, {26}, set);
    job.Spectra[0].EscapeSum = {0, 0, 0, 0};
    spectrum = ModelSpectra(job, {{26, 1}}, 1e9).FitRecords[0].Fit;
    double areas = 0;
    for (const auto& [line, ratio] : IronLineRatios())
        areas += ratio;

    TFpaResults results;
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::NetIntensities, true}, {}, results), EFpaError::None);
    const auto counts = static_cast<double>(GetTotalCounts(spectrum));
    EXPECT_NEAR(results.Elements[0].Intensity * areas / counts, 1, 0.005);
    EXPECT_EQ(results.Elements[0].Concentration, 0);
}

// The sample was measured by an instrument that sees nickel 1.3 times weaker than the data say.
TEST(FpaModes, SensitivitiesComeFromAKnownSample) {
    TXRayDataSet real = UsualData();
    real.FindElement(28)->ConcCoef = 1.3;
    const TComposition sample{{13, 0.2}, {24, 0.2}, {26, 0.4}, {28, 0.2}};
    TSpectrum spectrum = EmptySpectrum();
    spectrum = ModelSpectra(JobFor(spectrum, {}, real), sample, 1e9).FitRecords[0].Fit;

    TFpaInput job = JobFor(spectrum, {});
    job.Elements = {{24, 0, 0.2}, {26, 0, 0.4}, {28, 0, 0.2}};
    job.Associations = {{13, 0, 0, 0.2}};
    for (const int reference : {24, 0, 79}) {
        TFpaResults results;
        ASSERT_EQ(RunFpa(job, {EFpaRunMode::Sensitivities, true, reference}, {}, results), EFpaError::None);
        EXPECT_NEAR(results.Elements[0].Sensitivity, 1, 0.005) << reference;
        EXPECT_NEAR(results.Elements[1].Sensitivity, 1, 0.005) << reference;
        EXPECT_NEAR(results.Elements[2].Sensitivity, 1.3, 0.005) << reference;
    }
}

// Gold, whose L lines come from three edges: each line's share is the rate that the data have, against all its edge's
// lines.
TEST(FpaModes, LineWeightsAreMeasuredLineByLine) {
    TSpectrum spectrum = EmptySpectrum();
    spectrum.calibration.width = {0.02, 0.0005, 0}; // sharp enough to tell all lines apart
    spectrum.calibration.energy.c1 = 0.01;
    TFpaInput job = JobFor(spectrum, {});
    job.Elements.push_back({79, 0, 1});
    spectrum = ModelSpectra(job, {{79, 1}}, 1e9).FitRecords[0].Fit;
    TFpaResults results;
    ASSERT_EQ(RunFpa(job, {EFpaRunMode::LineWeights, true}, {}, results), EFpaError::None);

    std::map<int, double> edgeSums;
    for (const TFpaLineResult& line : results.Lines)
        edgeSums[line.Line->Edge] += line.Line->Probability;
    EXPECT_EQ(edgeSums.size(), 3u);
    for (const TFpaLineResult& line : results.Lines) {
        const double expected = line.Line->Probability / edgeSums[line.Line->Edge];
        EXPECT_NEAR(line.Weight, expected, 0.001) << line.Line->Line;
    }
}
