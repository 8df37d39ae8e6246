#include "Samples.h"

#include <gtest/gtest.h>

#include <functional>
#include <limits>

static const TSpectrum& GoodSpectrum() {
    static const TSpectrum spectrum = ModelSampleSpectrum(UsualData(), STEEL, 1e6);
    return spectrum;
}

// A job that runs, for a test to spoil.
struct TSpoiltJob {
    TXRayDataSet data = UsualData();
    TSpectrum spectrum = GoodSpectrum();
    TSpectrum second = spectrum;
    TFpaInput job = JobFor(spectrum, {24, 26, 28}, data);

    void AddSecondSpectrum() {
        job.Spectra.push_back(job.Spectra[0]);
        job.Spectra[1].Spectrum = &second;
    }
};

static void TakeAllElements(TSpoiltJob& spoilt) {
    spoilt.job.Elements.clear();
    for (int element = 1; element <= ELEMENT_COUNT; ++element)
        spoilt.job.Elements.push_back({element});
}

struct TRefusal {
    EFpaError expected;
    const char* what;
    std::function<void(TSpoiltJob&)> spoil;
};

static const TRefusal REFUSALS[] = {
    {EFpaError::None, "nothing wrong", [](TSpoiltJob&) {}},
    {EFpaError::NoElements, "no elements", [](TSpoiltJob& s) { s.job.Elements.clear(); }},
    {EFpaError::NoElements, "only one without data", [](TSpoiltJob& s) { s.job.Elements = {{95}}; }},
    {EFpaError::DuplicateElement, "iron twice", [](TSpoiltJob& s) { s.job.Elements.push_back({26}); }},
    {EFpaError::DuplicateElement, "associated and analysed",
     [](TSpoiltJob& s) {
         s.job.Associations = {{26, 24, 0.5, 0}};
     }},
    {EFpaError::DuplicateElement, "associated twice",
     [](TSpoiltJob& s) {
         s.job.Associations = {{8, 26, 0.1, 0}, {8, 0, 0, 0.1}, {8, 26, 0.2, 0}};
     }},
    {EFpaError::BadLinks, "linked in a circle",
     [](TSpoiltJob& s) {
         s.AddSecondSpectrum();
         s.job.Spectra[0].LinkElements = s.job.Spectra[1].LinkElements = {26};
     }},
    {EFpaError::BadLinks, "three spectra, one linked to itself",
     [](TSpoiltJob& s) {
         s.AddSecondSpectrum();
         s.AddSecondSpectrum();
         s.job.Spectra[0].LinkElements = {26};
     }},
    {EFpaError::None, "linked by an element that is not there",
     [](TSpoiltJob& s) {
         s.AddSecondSpectrum();
         s.job.Spectra[1].LinkElements = {26, 29};
     }},
    {EFpaError::TooManyElements, "K and L lines of all elements",
     [](TSpoiltJob& s) {
         TakeAllElements(s);
         s.data.Voltage = s.spectrum.voltage = 100;
     }},
    {EFpaError::BadFixedConcentration, "more than all is fixed",
     [](TSpoiltJob& s) {
         s.job.Associations = {{6, 0, 0, 0.6}, {8, 0, 0, 0.5}};
     }},
    {EFpaError::None, "all is fixed",
     [](TSpoiltJob& s) {
         s.job.Associations = {{6, 0, 0, 0.5}, {8, 0, 0, 0.5}};
     }},
    {EFpaError::BadEnergyScale, "energies fall", [](TSpoiltJob& s) { s.spectrum.calibration.energy.c1 = -0.01; }},
    {EFpaError::BadEnergyScale, "no spectrum", [](TSpoiltJob& s) { s.job.Spectra[0].Spectrum = nullptr; }},
    {EFpaError::NoDataSet, "no data", [](TSpoiltJob& s) { s.job.Spectra[0].DataSet = nullptr; }},
    {EFpaError::VoltagesDiffer, "2.5 kV apart", [](TSpoiltJob& s) { s.data.Voltage = 42.5; }},
    {EFpaError::None, "2.4 kV apart", [](TSpoiltJob& s) { s.data.Voltage = 42.4; }},
};

TEST(FpaRefusals, EachHasItsCodeAndLeavesTheResults) {
    for (const TRefusal& refusal : REFUSALS) {
        TSpoiltJob spoilt;
        refusal.spoil(spoilt);
        TFpaResults results;
        results.Balance.Intensity = 12345;
        EXPECT_EQ(RunFpa(spoilt.job, {EFpaRunMode::Concentrations}, {}, results), refusal.expected) << refusal.what;
        EXPECT_EQ(results.Balance.Intensity == 12345, refusal.expected != EFpaError::None) << refusal.what;
    }
}

static const std::function<void(TSpoiltJob&)> ABSURDITIES[] = {
    [](TSpoiltJob& s) { s.spectrum.counts.fill(0); },
    [](TSpoiltJob& s) { s.spectrum.counts.fill(0xFFFFFFFF); },
    [](TSpoiltJob& s) { s.spectrum.channelCount = 0; },
    [](TSpoiltJob& s) { s.spectrum.channelCount = 2; },
    [](TSpoiltJob& s) { s.spectrum.channelCount = 0xFFFFFFFF; },
    [](TSpoiltJob& s) { s.spectrum.calibration.energy.c2 = -1e-3; }, // turns back in channel 10
    [](TSpoiltJob& s) { s.spectrum.calibration.energy.c2 = 1e-3; },
    [](TSpoiltJob& s) { s.spectrum.calibration.energy.c0 = 1e9; },
    [](TSpoiltJob& s) { s.spectrum.calibration.width.c0 = 1e9; },
    [](TSpoiltJob& s) {
        s.spectrum.calibration.width = {1e-12, 0, 0};
    },
    [](TSpoiltJob& s) { s.spectrum.voltage = std::numeric_limits<double>::quiet_NaN(); },
    [](TSpoiltJob& s) { s.spectrum.liveTime = std::numeric_limits<double>::quiet_NaN(); },
    [](TSpoiltJob& s) { s.spectrum.liveTime = 1e-300; },
    [](TSpoiltJob& s) {
        s.job.Spectra[0].EscapeSum = {1e300, 1e300, 1e300, -1e300};
    },
    [](TSpoiltJob& s) { s.job.Spectra[0].StripFactor = 1e300; },
    [](TSpoiltJob& s) {
        s.job.Spectra[0].MeasuredRegion = {30, 1, 1};
    },
    [](TSpoiltJob& s) {
        s.job.Spectra[0].MeasuredRegion = {-5, 1e9, 1};
    },
    [](TSpoiltJob& s) {
        s.job.Spectra[0].PathAbsorber = {{{7, 1}}, 1e9, 0, 1, 1};
    },
    [](TSpoiltJob& s) {
        s.job.LineShape = {-3, 3, 0, {1}};
    },
    [](TSpoiltJob& s) {
        s.job.SampleThickness = {1e-300, 1};
    },
    [](TSpoiltJob& s) { s.job.Balance = {.SpectrumIndex = 0, .EffectiveAtomicNumber = 500, .Coefficient = 1}; },
    [](TSpoiltJob& s) { s.job.Balance = {.SpectrumIndex = 9, .Coefficient = 1, .WhenUnlinked = true}; },
    [](TSpoiltJob& s) {
        s.job.Elements = {{26, 7, -1}, {-10, 0, 1}, {0}, {1000}};
    },
    [](TSpoiltJob& s) {
        s.job.Associations = {{-10, 0, 0, 0.5}, {99, 26, 1, 0}, {8, 99, 1, 0}};
    },
    [](TSpoiltJob& s) { TakeAllElements(s); },
    [](TSpoiltJob& s) { s.data.PrimaryBeamLines.clear(); },
    [](TSpoiltJob& s) { s.data.PrimaryBeamLines.resize(2); },
    [](TSpoiltJob& s) {
        s.data.PrimaryBeamSeries = {{200, 1}, {-1, 2}, {26, 7}};
    },
    [](TSpoiltJob& s) { s.data.AbsorptionEdges.clear(); },
    [](TSpoiltJob& s) { s.data.CharacterLines.clear(); },
    [](TSpoiltJob& s) { s.data.DetectorEffects.clear(); },
    [](TSpoiltJob& s) {
        for (TAbsorptionEdge& edge : s.data.AbsorptionEdges)
            edge.JumpRatio = edge.FluorYield = 0;
    },
    [](TSpoiltJob& s) {
        for (TCharacterLine& line : s.data.CharacterLines)
            line.Effect = line.Intensity = 0;
    },
    [](TSpoiltJob& s) { s.data = {}; },
};

TEST(FpaRefusals, AbsurdInputsEndWithACode) {
    for (size_t i = 0; i < std::size(ABSURDITIES); ++i) {
        for (int mode = 1; mode <= 6; ++mode) {
            TSpoiltJob spoilt;
            ABSURDITIES[i](spoilt);
            TFpaResults results;
            TRecalibrationOptions recalibration{.Enabled = true, .Limits = RecalibrationLimitsWithWidths()};
            const EFpaError code = RunFpaWithRecalibration(spoilt.job, {static_cast<EFpaRunMode>(mode), true}, {},
                                                           results, &recalibration);
            EXPECT_TRUE(EFpaError::None <= code && code <= EFpaError::NothingToDivideBy) << i << " " << mode;
            for (const TFpaElementResult& result : results.Elements)
                EXPECT_FALSE(std::isnan(result.Concentration))
                    << i << " " << mode << " " << result.Element.AtomicNumber;
        }
    }
}
