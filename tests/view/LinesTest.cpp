#include "view/Identification.h"
#include "view/LineMarkers.h"

#include "platform/Text.h"
#include "xraydata/XRayDatabase.h"

#include <gtest/gtest.h>

namespace {

// A few lines, on a scale of 10 eV for each channel with peaks 0.2 keV wide.
class Lines : public testing::Test {
  protected:
    Lines() {
        EXPECT_TRUE(CreateXRayTables(m_database, {{.AtNumb = 26, .Symbol = "Fe", .Name = "Iron", .AtWt = 55.85F}}));
        Add(26, "KA1", 6.404, 0.6);
        Add(26, "KB1", 7.058, 0.1);
    }

    void Add(int number, const char* line, double energy, double probability, bool used = true) {
        EXPECT_TRUE(m_database.Execute(
            SafeFormat("INSERT INTO XRays (ANumb, Line, Edge, Energy, Intensity, NewProbability, NewIntensityUsual, "
                       "NewIntensityLight, Use, Effect) VALUES (%d, '%s', 'K', %f, 0.0, %f, 0.0, 0.0, %d, 1.0)",
                       number, line, energy, probability, used)));
    }

    std::vector<std::string> Markers(const std::vector<TResultElementMarker>& elements) {
        std::vector<std::string> markers;
        for (const TLineMarker& marker : BuildLineMarkers(m_database, elements, m_counts))
            markers.push_back(
                SafeFormat("%s%s %.2f %.0f", marker.labelHead, marker.labelTail, marker.energy, marker.height));
        return markers;
    }

    std::optional<TIdentifiedElement> Identify(int channel, ESeries series = SERIES_K,
                                               EElementRepresentation representation = EElementRepresentation::Symbol) {
        return IdentifyElementAtCursor(m_database, channel, m_counts.calibration, series, representation);
    }

    CDatabase m_database = *CDatabase::OpenInMemory();
    TResultCounts m_counts{
        {{0, 0.01, 0}, {0.2, 0, 0}}, std::vector<uint32_t>(2048, 110), std::vector<uint32_t>(2048, 10)};
};

using TTexts = std::vector<std::string>;

} // namespace

TEST_F(Lines, EachFamilyIsMarkedAtItsFirstLineInUse) {
    m_counts.fit[640] = 5010;
    Add(19, "KA1", 3.314, 0.6, false);
    Add(19, "KA2", 3.304, 0.3);
    Add(19, "KB1", 3.59, 0.1, false);
    Add(19, "LA1", 0.26, 0.5); // too light for L lines
    Add(82, "KA1", 74.97, 0.5);
    Add(82, "LG1", 14.764, 0.1);
    EXPECT_EQ(Markers({{26, 9000, SERIES_K}, {19, 50, SERIES_K}, {82, 70, SERIES_L}, {30, 10, SERIES_K}}),
              (TTexts{"Fe Kα 6.40 5000", "Fe Kβ 7.06 100", "K Kα 3.30 100", "Pb Kα 74.97 0", "Pb Lγ 14.76 100"}));

    m_counts.calibration.energy = {0, 0.01, -1e-5}; // turns back at 2.5 keV
    EXPECT_EQ(Markers({{26, 9000, SERIES_K}}), (TTexts{"Fe Kα 6.40 0", "Fe Kβ 7.06 0"}));
}

TEST_F(Lines, OfTwoElementsInOnePeakTheWeakOneIsSuppressed) {
    Add(33, "KA1", 10.544, 0.6);
    Add(82, "LA1", 10.552, 0.6);
    m_counts.fit[1054] = m_counts.fit[1055] = 1010;
    EXPECT_EQ(Markers({{33, 100, SERIES_K}, {82, 900, SERIES_L}}), (TTexts{"As Kα 10.54 0", "Pb Lα 10.55 1000"}));
    EXPECT_EQ(Markers({{33, 900, SERIES_K}, {82, 100, SERIES_L}}), (TTexts{"As Kα 10.54 1000", "Pb Lα 10.55 0"}));
    EXPECT_EQ(Markers({{33, 600, SERIES_K}, {82, 900, SERIES_L}}), (TTexts{"As Kα 10.54 1000", "Pb Lα 10.55 1000"}));
    // The intensity of lead's K lines says nothing about its L lines.
    EXPECT_EQ(Markers({{33, 900, SERIES_K}, {82, 100, SERIES_K}}), (TTexts{"As Kα 10.54 1000", "Pb Lα 10.55 1000"}));
}

TEST_F(Lines, AnAlphaLineUnderABetaLineGetsItsElementsShare) {
    Add(27, "KA1", 7.004, 0.6);
    m_counts.fit[640] = 6010;
    m_counts.fit[700] = 910;
    m_counts.fit[705] = 1010;
    EXPECT_EQ(Markers({{26, 9000, SERIES_K}, {27, 90, SERIES_K}}).back(), "Co Kα 7.00 0");
    EXPECT_EQ(Markers({{26, 9000, SERIES_K}, {27, 6000, SERIES_K}}).back(), "Co Kα 7.00 900");
}

TEST_F(Lines, TheCursorNamesTheElementWithinHalfAPeakWidth) {
    Add(26, "KA2", 6.391, 0.3, false);
    Add(26, "KB2", 7.1, 12); // no line is so strong
    Add(66, "LA1", 6.495, 0.6);
    EXPECT_FALSE(Identify(630));
    EXPECT_FALSE(Identify(651));
    const std::optional<TIdentifiedElement> iron = Identify(631);
    ASSERT_TRUE(iron);
    EXPECT_EQ(iron->text, "Fe");
    ASSERT_EQ(iron->lines.size(), 2);
    EXPECT_NEAR(iron->lines[0].channel, 640.4, 1e-3);
    EXPECT_EQ(iron->lines[0].relIntensity, 1);
    EXPECT_EQ(iron->lines[1].name, "KB1");
    EXPECT_DOUBLE_EQ(iron->lines[1].relIntensity, 0.1);

    EXPECT_EQ(Identify(645, SERIES_K, EElementRepresentation::SymbolAndMass)->text, "Fe-56");
    EXPECT_EQ(Identify(645, SERIES_K, static_cast<EElementRepresentation>(7))->text, "Iron");
    EXPECT_EQ(Identify(645, SERIES_L)->text, "Dy");
}
