#include "refdata/TubeSpectrum.h"

#include "xraydata/Symbols.h"

#include <gtest/gtest.h>

// The quantification integrates over the rows with weights of 4/3 and 2/3 in turn: every line must lie on rows of both
// kinds with the same area.
TEST(TubeSpectrum, SharesAnodeLinesBetweenOddAndEvenRows) {
    std::vector<double> energies;
    for (int i = 0; i <= 300; ++i)
        energies.push_back(7 + i * 0.05);
    for (const int anode : {74, 42, 45}) {
        TInstrument instrument;
        instrument.anode = anode;
        const std::vector<double> rows = TubeSpectrum(instrument, {40, {}}, energies);
        double odd = 0;
        double even = -(rows.front() + rows.back()) / 2;
        for (size_t i = 0; i < rows.size(); ++i)
            (i % 2 == 1 ? odd : even) += rows[i];
        EXPECT_NEAR(odd / even, 1, 1e-3) << anode;
    }
}

// Those of tungsten have 8 to 11 keV, and its K lines need 70 kV.
TEST(TubeSpectrum, SamplesScatterOnlyTheAnodeLinesThatPassTheFilter) {
    EXPECT_EQ(ScatteredAnodeSeries({}, {40, {}}), std::vector<int32_t>{SERIES_L});
    EXPECT_EQ(ScatteredAnodeSeries({}, {40, {{13, 100}}}), std::vector<int32_t>{SERIES_L});
    EXPECT_EQ(ScatteredAnodeSeries({}, UsualTubeSetting()), std::vector<int32_t>());
    EXPECT_EQ(ScatteredAnodeSeries({}, LightTubeSetting()), std::vector<int32_t>());
}
