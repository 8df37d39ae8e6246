#include "Installation.h"

// Whether a user can trust a result when the instrument is no longer as it was calibrated. Each sample is analysed with
// scales that have moved up and down; the table that this prints tells how often the result was right, how often the
// program told that it may be wrong, and how often it was wrong without a word.

static constexpr double TOLERANCE = 0.01; // of the sample, for contents and for elements that are not there

struct TDrift {
    const char* name;
    double gain; // in channels at the highest peak
    double zero; // in channels
    // Of the 70 analyses of the alloys in data/README.md.
    int leastRight;
    int mostWrong;
};

static constexpr TDrift DRIFTS[] = {
    {"none", 0, 0, 70, 0},     {"gain 3", 3, 0, 70, 0},  {"gain 5", 5, 0, 69, 0},  {"gain 8", 8, 0, 66, 0},
    {"gain 12", 12, 0, 10, 0}, {"gain 20", 20, 0, 0, 3}, {"zero 3", 0, 3, 70, 0},  {"zero 5", 0, 5, 69, 0},
    {"zero 8", 0, 8, 65, 0},   {"zero 12", 0, 12, 0, 3}, {"zero 20", 0, 20, 0, 3},
};

static TMeasurement Drifted(const TMeasurement& measurement, const TDrift& drift, int direction) {
    TMeasurement drifted = Drifted(measurement, direction * drift.gain);
    for (TSpectrum& spectrum : drifted)
        spectrum.calibration.energy.c0 += direction * drift.zero * spectrum.calibration.energy.c1;
    return drifted;
}

// The contents that are wrong, with their errors in percent of the sample. Empty: the result is right.
static std::string ErrorsOf(const TResultConcentrations& result, const char* composition) {
    std::map<int32_t, double> errors;
    for (const TResultConcentration& row : result.rows)
        errors[row.number] = row.concentration;
    for (const auto& [element, content] : ParseSample(composition))
        errors[element] -= content;
    std::string text;
    for (const auto& [element, error] : errors)
        if (std::abs(error) > TOLERANCE)
            text += SafeFormat(" %s %+.1f", ElementSymbol(element), error * 100);
    return text;
}

static TOutcomes AnalyseAll(const std::vector<TMeasurement>& measurements, const TFamily& family,
                            CInstallation& installation, const TDrift& drift) {
    TOutcomes outcomes;
    for (size_t i = 0; i < measurements.size(); ++i) {
        for (const int direction : {1, -1}) {
            const TExarResult result = installation.Analyse(Drifted(measurements[i], drift, direction));
            const bool isTold = !DoubtText(result.doubts).empty();
            const std::string errors = ErrorsOf(result.concentrations, family.alloys[i].composition);
            ++(isTold ? outcomes.told : errors.empty() ? outcomes.right : outcomes.wrong);
            if (!isTold && !errors.empty())
                std::printf("%s, %s %s:%s\n", family.alloys[i].composition, drift.name, direction > 0 ? "up" : "down",
                            errors.c_str());
        }
    }
    return outcomes;
}

static std::array<TOutcomes, std::size(DRIFTS)> AnalyseAll(std::span<const TFamily> families) {
    std::array<TOutcomes, std::size(DRIFTS)> sums{};
    for (const TFamily& family : families) {
        CInstallation installation(family.product);
        std::vector<TMeasurement> measurements;
        for (const TAlloy& alloy : family.alloys)
            measurements.push_back(installation.Measure(alloy.composition));
        for (size_t i = 0; i < sums.size(); ++i) {
            const TOutcomes outcomes = AnalyseAll(measurements, family, installation, DRIFTS[i]);
            sums[i].right += outcomes.right;
            sums[i].told += outcomes.told;
            sums[i].wrong += outcomes.wrong;
        }
    }
    std::printf("| Drift, channels | Right | Told | Wrong |\n| --- | --- | --- | --- |\n");
    for (size_t i = 0; i < sums.size(); ++i)
        std::printf("| %s | %d | %d | %d |\n", DRIFTS[i].name, sums[i].right, sums[i].told, sums[i].wrong);
    return sums;
}

TEST(DriftedInstrument, GivesRightResultsOrTellsThatTheyMayBeWrong) {
    const auto outcomes = AnalyseAll(FAMILIES);
    for (size_t i = 0; i < outcomes.size(); ++i) {
        EXPECT_GE(outcomes[i].right, DRIFTS[i].leastRight) << DRIFTS[i].name;
        EXPECT_LE(outcomes[i].wrong, DRIFTS[i].mostWrong) << DRIFTS[i].name;
    }
}

// The limits of the adjustment were not chosen by these. Nearly pure light metals are the hardest: their only strong
// line lies where 8 channels are a tenth of its energy.
static const TFamily OTHER_ALLOYS[] = {
    {"other metals",
     "Default",
     {{"", "Fe 63 Cr 25 Ni 7 Mo 4 Mn 1"},
      {"", "Fe 87.5 Cr 12.5"},
      {"", "Fe 64 Ni 36"},
      {"", "Fe 76.7 W 18 Cr 4.2 V 1.1"},
      {"", "Fe 100"},
      {"", "Ni 53 Cr 19 Fe 18.9 Nb 5.1 Mo 3 Ti 1"},
      {"", "Ni 100"},
      {"", "Co 61 Cr 28 W 5 Ni 3 Fe 3"},
      {"", "Cu 90 Zn 10"},
      {"", "Cu 80 Sn 10 Pb 10"},
      {"", "Zn 100"},
      {"", "Pb 96 Sb 4"},
      {"", "Sn 91 Zn 9"},
      {"", "W 90 Ni 7 Fe 3"},
      {"", "Zr 98.5 Sn 1.5"}}},
    {"other precious metals",
     "Precious metals",
     {{"", "Au 58.5 Ag 20 Cu 21.5"},
      {"", "Au 91.7 Cu 8.3"},
      {"", "Pt 95 Cu 5"},
      {"", "Pt 100"},
      {"", "Pd 95 Ru 5"},
      {"", "Ag 80 Cu 20"}}},
    {"other light alloys",
     "Light alloys",
     {{"", "Al 97.9 Mg 1 Si 0.6 Cu 0.3 Cr 0.2"},
      {"", "Al 94.8 Mg 4.5 Mn 0.7"},
      {"", "Al 92.5 Si 7 Mg 0.35 Fe 0.15"},
      {"", "Mg 96 Al 3 Zn 1"}}},
};

TEST(DriftedInstrument, DoesSoWithOtherAlloysToo) {
    const auto outcomes = AnalyseAll(OTHER_ALLOYS);
    EXPECT_EQ(outcomes[0].right, 50);
    for (size_t i = 0; i < outcomes.size(); ++i)
        EXPECT_LE(outcomes[i].wrong, 3) << DRIFTS[i].name;
}

// Articles hold a little more than their hallmark asks for. What the adjustment leaves of a drift goes to the
// neighbours of gold and platinum, and 0.2 % are enough for the next lower one.
TEST(DriftedInstrument, DeclaresTheSameHallmark) {
    static constexpr std::pair<const char*, double> ARTICLES[] = {{"Au 99.99 Ag 0.01", 999},
                                                                  {"Au 95.9 Cu 4.1", 958},
                                                                  {"Au 91.9 Ag 5.3 Cu 2.8", 916},
                                                                  {"Au 75.2 Ag 12.4 Cu 12.4", 750},
                                                                  {"Au 75.2 Pd 16.8 Ag 4 Cu 4", 750},
                                                                  {"Au 75.2 Ni 10 Cu 10.8 Zn 4", 750},
                                                                  {"Au 58.7 Ag 20 Cu 21.3", 585},
                                                                  {"Au 58.7 Pd 15 Ag 20 Cu 6.3", 585},
                                                                  {"Au 37.7 Cu 45 Ag 10 Zn 7.3", 375},
                                                                  {"Pt 100", 999},
                                                                  {"Pt 95.2 Ru 4.8", 950},
                                                                  {"Pt 95.2 Co 4.8", 950},
                                                                  {"Pt 95.2 Pd 4.8", 950},
                                                                  {"Pt 90.2 Ir 9.8", 900},
                                                                  {"Pt 85.2 Pd 10 Cu 4.8", 850},
                                                                  {"Pd 95.2 Ru 4.8", 950},
                                                                  {"Ag 92.7 Cu 7.3", 925},
                                                                  {"Ag 83.2 Cu 16.8", 830}};
    CInstallation installation("Precious metals");
    int count = 0;
    int wrong = 0;
    for (const auto& [sample, hallmark] : ARTICLES) {
        const TMeasurement measurement = installation.Measure(sample);
        for (const TDrift& drift : DRIFTS) {
            if (drift.gain + drift.zero > 8)
                continue;
            for (const int direction : {1, -1}) {
                const TExarResult result = installation.Analyse(Drifted(measurement, drift, direction));
                ++count;
                if (result.fineness.standard == hallmark || !DoubtText(result.doubts).empty())
                    continue;
                ++wrong;
                std::printf("%s, %s %s: %g\n", sample, drift.name, direction > 0 ? "up" : "down",
                            result.fineness.standard);
            }
        }
    }
    std::printf("Another hallmark in %d of %d analyses\n", wrong, count);
    EXPECT_LE(wrong, 3);
}

// The lines of zinc, which link the two spectra of an aluminium alloy, need almost all of the light spectrum's 10 kV.
TEST(DriftedInstrument, LightAlloysStandATubeVoltageThatIsOnePercentOff) {
    CInstallation installation("Light alloys");
    for (const char* alloy : {"Al 89.8 Zn 5.7 Mg 2.5 Cu 1.6 Cr 0.2 Fe 0.2", "Al 93.3 Cu 4.4 Mg 1.5 Mn 0.6 Fe 0.2",
                              "Al 85 Si 8.5 Cu 3.5 Zn 2 Fe 0.8 Mn 0.2"}) {
        for (const double factor : {0.99, 1.01}) {
            const TExarResult result = installation.Analyse(installation.Measure(alloy, factor));
            for (const auto& [element, content] : ParseSample(alloy))
                EXPECT_NEAR(result.concentrations.GetConcentration(element), content, 0.005)
                    << alloy << ", " << ElementSymbol(element) << " at " << factor;
        }
    }
}
