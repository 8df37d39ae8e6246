#include "analysis/AnalysisJob.h"
#include "products/TestWorkplace.h"
#include "xraydata/Symbols.h"

#include <gtest/gtest.h>

// A task with small data sets: iron's main line lies above the separation energy, that of titanium just at it.
struct TSmallTask {
    CTestWorkplace workplace;
    TProcessingSettings settings;
    TAnalysisTask task;

    TSmallTask() {
        workplace.profile.tasks[0]->atmo = "air";
        workplace.profile.geo = {.t2s = 4, .s2d = 2};
        settings.separationEnergy = 4.5;
        TXRayDataSet dataSet;
        for (const auto& [element, energy] : {std::pair(1, 0.0), {14, 1.74}, {22, 4.5}, {26, 6.4}, {82, 10.55}}) {
            const bool isK = element < 56;
            dataSet.Elements.push_back({element, isK ? SERIES_K : SERIES_L, 1});
            dataSet.CharacterLines.push_back({.Atomic = element, .Line = isK ? LINE_KA1 : LINE_LA1, .Energy = energy});
        }
        dataSet.SortTables();
        task.profile = &workplace.profile;
        for (TAnalysisConditionTask& block : task.conditions)
            block.dataSet = std::make_shared<const TXRayDataSet>(dataSet);
    }

    TAnalysisJob Build(std::initializer_list<std::pair<TSpectrum, ECondition>> spectra, const TElementList& elements) {
        TAnalysisJob job;
        for (const auto& [spectrum, condition] : spectra)
            EXPECT_TRUE(AddAnalysisSpectrum(job, spectrum, condition, settings, task));
        AddAnalysisElements(job, elements, settings, task);
        return job;
    }
};

TEST(AnalysisJob, PairMeasuresEachElementWhereItShowsAndLinksWhatShowsInBoth) {
    TSmallTask small;
    small.task.strangers = {{26, SERIES_K, 0.5}, {14, SERIES_K, 2}, {22, SERIES_K, 0}, {1, SERIES_K, 13}};
    const TAnalysisJob job =
        small.Build({{{.voltage = 40}, ECondition::Main}, {{.voltage = 10}, ECondition::Light}}, {14, 22, 26, 82, 47});
    std::vector<int32_t> places;
    for (const TFpaElement& element : job.input.Elements)
        places.push_back(element.SpectrumIndex);
    EXPECT_EQ(places, (std::vector<int32_t>{1, 0, 0, 0, 0}));
    EXPECT_EQ(job.input.Spectra[1].LinkElements, (std::vector<int32_t>{26, 14}));
    // The other spectrum of each link element has the coefficient for it.
    EXPECT_EQ(job.spectra[1]->dataSet.FindElement(26)->ConcCoef, 0.5);
    EXPECT_EQ(job.spectra[0]->dataSet.FindElement(14)->ConcCoef, 2);
    EXPECT_EQ(job.spectra[0]->dataSet.FindElement(26)->ConcCoef, 1);
    EXPECT_EQ(job.spectra[1]->dataSet.Voltage, 10);
}

TEST(AnalysisJob, BalanceNeedsItsNumberAndItsElement) {
    TSmallTask small;
    EXPECT_EQ(small.Build({{{}, ECondition::Main}}, {1, 26}).input.Balance.SpectrumIndex, -1);

    small.task.strangers = {{1, SERIES_K, 13}};
    small.settings.leMinFraction = 0;
    const TAnalysisJob job = small.Build({{{}, ECondition::Main}}, {1, 26});
    EXPECT_EQ(job.input.Balance.SpectrumIndex, 0);
    EXPECT_EQ(job.input.Balance.EffectiveAtomicNumber, 13);
    EXPECT_EQ(job.input.Balance.Threshold, 0);
    EXPECT_EQ(job.input.Elements, (std::vector<TFpaElement>{{26}}));
    small.settings.leMinFraction = -1;
    EXPECT_GT(small.Build({{{}, ECondition::Main}}, {1, 26}).input.Balance.Threshold, 0);

    TXRayDataSet withoutHydrogen = *small.task.conditions[0].dataSet;
    withoutHydrogen.Elements.erase(withoutHydrogen.Elements.begin());
    small.task.conditions[0].dataSet = std::make_shared<const TXRayDataSet>(withoutHydrogen);
    EXPECT_EQ(small.Build({{{}, ECondition::Main}}, {1, 26}).input.Balance.SpectrumIndex, -1);
}

TEST(AnalysisJob, EscapeZoneWithoutFilter) {
    // The default instrument has a filter in the first position, none in the second, and no others.
    const struct {
        uint8_t filter;
        double voltage;
        bool hasZone;
    } cases[] = {{1, 10, false}, {2, 40, true}, {3, 25, false}, {3, 15, true}, {0, 15, true}};
    TSmallTask small;
    for (const auto& [filter, voltage, hasZone] : cases) {
        const TAnalysisJob job = small.Build({{{.filter = filter, .voltage = voltage}, ECondition::Main}}, {26});
        EXPECT_EQ(job.input.Spectra[0].MeasuredRegion.High, hasZone ? 4.25 : 0) << int(filter) << " " << voltage;
    }
}

TEST(AnalysisJob, GasPathOnlyForAnotherAtmosphere) {
    const struct {
        TAtmosphere recorded;
        std::optional<double> pressure;
        bool corrected;
    } cases[] = {
        {{}, std::nullopt, false},
        {{}, 101325, false},
        {{}, 90000, true},
        {{ATMOSPHERE_PRESSURE, 90000}, std::nullopt, true},
        {{ATMOSPHERE_PRESSURE, 90000}, 101325, false},
        {{0, 90000}, std::nullopt, false}, // not recorded
        {{ATMOSPHERE_TEMPERATURE, 0, 0, 35}, 101325, true},
    };
    TSmallTask small;
    for (const bool apply : {true, false}) {
        for (const auto& [recorded, pressure, corrected] : cases) {
            small.settings.baroCorrection = {apply, pressure};
            const TAnalysisJob job = small.Build({{{.task = 1, .atmosphere = recorded}, ECondition::Main}}, {26});
            const TFpaPathAbsorber& gas = job.input.Spectra[0].PathAbsorber;
            EXPECT_EQ(!gas.Composition.empty(), apply && corrected) << recorded.pressure << " " << pressure.value_or(0);
            if (apply && corrected) {
                EXPECT_LT(gas.Density, gas.ReferenceDensity);
                EXPECT_GT(gas.PrimaryPath, 0);
            }
        }
    }
}
