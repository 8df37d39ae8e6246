#include "Installation.h"

#include "support/TestServices.h"

#include "regression/ProductEditor.h"
#include "spectrum/SpectrumFile.h"

// Whether a user can trust a product that is calibrated to standard samples: on its own kind of sample when the
// instrument has drifted, and on samples of another kind. The tables that this prints are those of data/README.md.

static constexpr double TOLERANCE = 0.02; // of the sample

namespace {

struct TFamilyOfStandards {
    const char* name;
    TElementList elements; // in ascending order
    std::vector<const char*> standards;
    std::vector<const char*> samples;
    std::vector<const char*> foreign;
};

// A product that is calibrated to the standards of a family, as its user makes it. Their scales may be so many channels
// off, in turn up and down.
class CCalibratedProduct {
  public:
    CCalibratedProduct(const TFamilyOfStandards& family, bool onFpaResults, double drift = 0) {
        m_editor.NewProduct();
        m_editor.ChooseElements([&](const TElementList&) { return TElementSelection{"", family.elements, true}; });
        m_editor.Product()->CurrentMethod()->BaseModelOnFpaResults = onFpaResults;
        for (const char* standard : family.standards) {
            const std::filesystem::path file = m_app.Folder() / SafeFormat("%s.wyv", standard);
            const TMeasurement measured = Drifted({SimulateMinute(UsualTubeSetting(), standard)}, drift);
            drift = -drift;
            EXPECT_TRUE(SaveSpectrumFile(file, measured.front()));
            m_editor.AddSamples({{file}});
            m_editor.SelectSample(standard);
            m_editor.Paste(Certificate(standard, family.elements));
        }
        m_editor.Solve();
        EXPECT_TRUE(m_editor.Method()->IsCalibrated()) << family.name;
    }

    TExarResult Analyse(const TMeasurement& measurement) {
        CTestDocument document(measurement.front());
        CProductSession& session = m_app.Services().products;
        const TStatus processed = ProcessDocuments(document, EResultKind::Calibration,
                                                   {session.Registry(), session.Database(), m_app.Questions()});
        EXPECT_TRUE(processed) << processed.Error().text;
        return document.result.value_or(TExarResult());
    }

  private:
    static std::string Certificate(const char* sample, const TElementList& elements) {
        std::string text;
        for (const int32_t element : elements) {
            double content = 0;
            for (const auto& [number, fraction] : ParseSample(sample))
                content += number == element ? fraction * 100 : 0;
            text += SafeFormat("%g\t0.02\r\n", content);
        }
        return text;
    }

    CTestServices m_app;
    CProductEditor m_editor{m_app, [](const std::string&) { return false; }};
};

} // namespace

static const TFamilyOfStandards FAMILIES_OF_STANDARDS[] = {
    {"stainless steel",
     {24, 26, 28, 42},
     {"Cr 12 Fe 83.5 Ni 4 Mo 0.5", "Cr 13 Fe 69 Ni 15 Mo 3", "Cr 14 Fe 76.5 Ni 8 Mo 1.5", "Cr 15 Fe 64.2 Ni 20 Mo 0.8",
      "Cr 16 Fe 75 Ni 5 Mo 4", "Cr 17 Fe 68.5 Ni 12 Mo 2.5", "Cr 18 Fe 72.7 Ni 9 Mo 0.3", "Cr 19 Fe 62 Ni 17 Mo 2",
      "Cr 21 Fe 69.5 Ni 6 Mo 3.5", "Cr 22 Fe 64 Ni 13 Mo 1", "Cr 24 Fe 52.5 Ni 19 Mo 4.5", "Cr 25 Fe 66.2 Ni 7 Mo 1.8"},
     {"Cr 18.3 Fe 69.2 Ni 10 Mo 2.5", "Cr 17 Fe 70.6 Ni 11 Mo 1.4", "Cr 22.5 Fe 68.5 Ni 5.8 Mo 3.2"},
     {"Au 75 Ag 12.5 Cu 12.5", "Cu 58 Zn 39 Pb 3", "Ag 92.5 Cu 7.5", "Ti 90 Al 6 V 4", "Fe 82.3 W 6.5 Mo 5 Cr 4.2 V 2",
      "Co 61 Cr 28 W 5 Ni 3 Fe 3", "Sn 63 Pb 37"}},
    {"brass",
     {29, 30, 82},
     {"Cu 55 Zn 44 Pb 1", "Cu 57 Zn 40 Pb 3", "Cu 58 Zn 41.8 Pb 0.2", "Cu 60 Zn 36 Pb 4", "Cu 62 Zn 37.5 Pb 0.5",
      "Cu 64 Zn 34 Pb 2", "Cu 66 Zn 31 Pb 3", "Cu 70 Zn 29.8 Pb 0.2", "Cu 75 Zn 23.5 Pb 1.5", "Cu 80 Zn 17.5 Pb 2.5"},
     {"Cu 61.5 Zn 36 Pb 2.5", "Cu 58 Zn 39 Pb 3", "Cu 70 Zn 30"},
     {"Au 75 Ag 12.5 Cu 12.5", "Cr 18.3 Fe 69.2 Ni 10 Mo 2.5", "Cu 92 Sn 8", "Ag 92.5 Cu 7.5", "Cu 65 Ni 18 Zn 17",
      "Sn 63 Pb 37", "Cu 80 Al 10 Fe 5 Ni 5"}},
    {"yellow gold",
     {29, 47, 79},
     {"Au 33.3 Ag 20 Cu 46.7", "Au 37.5 Ag 10 Cu 52.5", "Au 50 Ag 30 Cu 20", "Au 58.5 Ag 10 Cu 31.5",
      "Au 58.5 Ag 30 Cu 11.5", "Au 70 Ag 10 Cu 20", "Au 75 Ag 5 Cu 20", "Au 75 Ag 18 Cu 7", "Au 80 Ag 15 Cu 5",
      "Au 91.6 Ag 6.4 Cu 2", "Au 96 Ag 1 Cu 3"},
     {"Au 75.2 Ag 12.4 Cu 12.4", "Au 58.7 Ag 20 Cu 21.3", "Au 91.9 Ag 5.3 Cu 2.8"},
     {"Au 75.2 Pd 16.8 Ag 4 Cu 4", "Au 75.2 Ni 10 Cu 10.8 Zn 4", "Cu 58 Zn 39 Pb 3", "Cr 18.3 Fe 69.2 Ni 10 Mo 2.5",
      "Pt 95 Ru 5", "Au 92 W 8", "Sn 63 Pb 37"}},
};

// The product has only elements of the family.
static bool IsRight(const TExarResult& result, const char* sample) {
    std::map<int32_t, double> errors;
    const double toFraction = GetUnitTable().GetConversionFactorOrOne(result.concentrations.unit, "1");
    for (const TResultConcentration& row : result.concentrations.rows)
        errors[row.number] = row.concentration * toFraction;
    for (const auto& [element, content] : ParseSample(sample))
        errors[element] -= content;
    return std::ranges::all_of(errors, [](const auto& error) { return std::abs(error.second) <= TOLERANCE; });
}

static void Count(const TExarResult& result, const char* sample, const std::string& how, TOutcomes& outcomes) {
    const bool isTold = !DoubtText(result.doubts).empty();
    const bool isRight = IsRight(result, sample);
    ++(isTold ? outcomes.told : isRight ? outcomes.right : outcomes.wrong);
    if (!isTold && !isRight)
        std::printf("%s, %s\n", sample, how.c_str());
}

TEST(CalibratedProduct, GivesRightResultsOrTellsThatTheyMayBeWrong) {
    TOutcomes own;
    TOutcomes foreign;
    for (const TFamilyOfStandards& family : FAMILIES_OF_STANDARDS) {
        for (const bool onFpaResults : {true, false}) {
            CCalibratedProduct product(family, onFpaResults);
            const std::string name = SafeFormat("%s on %s", family.name, onFpaResults ? "FPA" : "lines");
            for (const char* sample : family.samples) {
                const TMeasurement measurement = SimulateRuns(UsualTubeSetting(), sample, SECONDS, 1);
                for (const double channels : {0, 3, -3, 5, -5, 8, -8})
                    Count(product.Analyse(Drifted(measurement, channels)), sample, SafeFormat("%s %g", name, channels),
                          own);
            }
            for (const char* sample : family.foreign)
                Count(product.Analyse(SimulateRuns(UsualTubeSetting(), sample, SECONDS, 1)), sample, name, foreign);
        }
    }
    std::printf("| Samples | Right | Told | Wrong |\n| --- | --- | --- | --- |\n");
    std::printf("| of the same kind, drifted | %d | %d | %d |\n", own.right, own.told, own.wrong);
    std::printf("| of another kind | %d | %d | %d |\n", foreign.right, foreign.told, foreign.wrong);
    EXPECT_GE(own.right, 124);
    EXPECT_EQ(own.wrong, 0);
    EXPECT_LE(foreign.wrong, 2); // tin in copper, whose lines are weak
}

// Standards are measured over months, and each like a sample.
TEST(CalibratedProduct, StandsADriftBetweenItsStandards) {
    TOutcomes outcomes;
    for (const TFamilyOfStandards& family : FAMILIES_OF_STANDARDS) {
        CCalibratedProduct product(family, false, 5);
        for (const char* sample : family.samples)
            Count(product.Analyse({SimulateMinute(UsualTubeSetting(), sample)}), sample, family.name, outcomes);
    }
    EXPECT_EQ(outcomes.right, 9);
}

// The rest of its own samples may be anything, but none consists of elements without a line.
TEST(CalibratedProduct, DoubtsContentsWithoutALineAlsoWhenItKnowsOnlyAPart) {
    TFamilyOfStandards steel = FAMILIES_OF_STANDARDS[0];
    steel.elements = {24, 26};
    CCalibratedProduct product(steel, true);
    const auto doubtsOf = [&](const char* sample) {
        return DoubtText(product.Analyse({SimulateMinute(UsualTubeSetting(), sample)}).doubts);
    };
    for (const char* sample : steel.samples)
        EXPECT_EQ(doubtsOf(sample), "");
    for (const char* sample : {"Au 75 Ag 12.5 Cu 12.5", "Ag 92.5 Cu 7.5", "Sn 63 Pb 37"})
        EXPECT_NE(doubtsOf(sample), "");
}
