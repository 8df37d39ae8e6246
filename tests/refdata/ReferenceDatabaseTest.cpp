#include "refdata/ReferenceDatabase.h"

#include "SimulatedMeasurement.h"
#include "platform/Files.h"
#include "quantification/Excitation.h"
#include "quantification/FpaSolver.h"
#include "support/Fixture.h"
#include "xraydata/LineLimits.h"
#include "xraydata/Symbols.h"
#include "xraydata/WyvDatabase.h"
#include "xraydata/XRayDatabase.h"

#include <gtest/gtest.h>
#include <xraylib/xraylib.h>

// The data of the default database, as the program gets them from its file.
static const TReferenceData& Data() {
    static const TReferenceData data = [] {
        const CTemporaryFolder folder;
        const TStatus made =
            MakeReferenceDatabase(folder / "a.mdb", *ReadWholeFile(WYV_SOURCE_DIR "/data/elements.csv"));
        EXPECT_TRUE(made) << made.Error().text;
        TResult<CWyvDatabase> database = CWyvDatabase::Open(folder / "a.mdb");
        EXPECT_TRUE(database) << database.Error().text;
        const TLineLimits limits = *FindLineLimits(*database, 4.5);
        EXPECT_EQ(limits.KA1LimitZ, 21);
        EXPECT_EQ(limits.LA1LimitZ, 56);
        EXPECT_EQ(limits.KLBoundaryZ, 55);
        return *LoadXRayDataSets(*database);
    }();
    return data;
}

// The library has its own cross-sections for fluorescence, from the absorption of each subshell. Where the beam
// excites, the data give the same, and lack none of these lines.
TEST(ReferenceDatabase, AgreesWithPublishedFluorescenceCrossSections) {
    const TXRayDataSet& data = Data().Usual;
    const TPrimaryBeamLine& row =
        *std::ranges::find_if(data.PrimaryBeamLines, [](const TPrimaryBeamLine& row) { return row.Energy >= 21; });
    const struct {
        const char* line;
        int transition;
        int32_t firstElement;
        int32_t lastElement;
    } lines[] = {{"KA1", KL3_LINE, 13, 41},  {"KB1", KM3_LINE, 19, 41},  {"LA1", L3M5_LINE, 47, 83},
                 {"LB1", L2M4_LINE, 47, 83}, {"LB3", L1M3_LINE, 47, 83}, {"LB5", L3O45_LINE, 73, 83}};
    for (const auto& [line, transition, firstElement, lastElement] : lines) {
        for (int32_t element = firstElement; element <= lastElement; ++element) {
            const TCharacterLine* record = data.FindLine(element, LineFromName(line));
            ASSERT_TRUE(record) << ElementSymbol(element) << " " << line;
            const TAbsorptionEdge& edge =
                *std::ranges::find(data.GetElementEdges(element), record->Edge, &TAbsorptionEdge::Edge);
            const double found = row.tau[element] * EdgeShareAt(ComputeEdgeSteps(data, edge), row.Energy) *
                                 edge.FluorYield * record->Probability;
            EXPECT_NEAR(found / CS_FluorLine_Kissel_no_Cascade(element, transition, row.Energy, nullptr), 1, 0.002)
                << ElementSymbol(element) << " " << line;
        }
    }
}

// Both spectra of a sample, each element measured where its main line lies, linked by what the database names.
TEST(ReferenceDatabase, GivesTheSamplesOfTheSimulatedInstrumentBack) {
    for (const char* sample : {"steel", "brass", "gold", "Ca 40 Ti 40 Fe 20", "Al 10 Si 20 Ca 10 Fe 40 Ni 20",
                               "Si 30 Ca 40 Fe 2 Al 8 K 20", "Al 90 Cu 5 Si 3 Zn 2", "Al 90 Zn 10"}) {
        TSpectrum usual = SimulateMeasurement(UsualTubeSetting(), sample);
        TSpectrum light = SimulateMeasurement(LightTubeSetting(), sample);
        TFpaInput job;
        job.Spectra.push_back({.Spectrum = &usual, .DataSet = &Data().Usual, .StripFactor = 2.2});
        job.Spectra.push_back({.Spectrum = &light, .DataSet = &Data().Light, .StripFactor = 2.2});
        const TComposition composition = ParseSample(sample);
        for (const auto& [element, share] : composition) {
            const int32_t series = Data().Usual.GetAnalyticalSeries(element);
            const bool isLight = Data().Usual.FindLine(element, MainLineOfSeries(series))->Energy < 4.5;
            job.Elements.push_back({element, isLight});
            if (FindElementEntry(Data().Strangers, element)->ConcCoef != 0)
                job.Spectra[1].LinkElements.push_back(element);
        }
        TFpaSettings settings; // as products have them
        settings.MisfitExcessLimit = settings.MisfitDeficitLimit = 0.75;
        TFpaResults results;
        ASSERT_EQ(RunFpa(job, {EFpaRunMode::Concentrations}, settings, results), EFpaError::None) << sample;
        EXPECT_FALSE(results.SpectrumDropped);
        for (size_t i = 0; i < composition.size(); ++i)
            EXPECT_NEAR(results.Elements[i].Concentration, composition[i].second, 0.015)
                << ElementSymbol(composition[i].first) << " in " << sample;
    }
}

TEST(ReferenceDatabase, KeepsTheOldFileWhenTheTableIsWrong) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(ReplaceWholeFile(folder / "a.mdb", "old"));
    const TStatus made = MakeReferenceDatabase(folder / "a.mdb", "number,symbol\n1,H\n3,Li\n");
    EXPECT_EQ(made.Error().text, "Line 3 is not that of element 2.");
    EXPECT_EQ(*ReadWholeFile(folder / "a.mdb"), "old");
}
