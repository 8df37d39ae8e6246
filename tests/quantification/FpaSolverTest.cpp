#include "Samples.h"

#include <gtest/gtest.h>

static EFpaError Quantify(const TFpaInput& job, TFpaResults& results, const TFpaSettings& settings = {}) {
    return RunFpa(job, {EFpaRunMode::Concentrations, true}, settings, results);
}

TEST(FpaSolver, GivesAlloysBackFromTheirSpectra) {
    for (const TComposition& alloy : {STEEL, BRASS, GOLD}) {
        TSpectrum spectrum = Measure(alloy);
        for (const EFpaPrecision precision : {EFpaPrecision::Thorough, EFpaPrecision::Fast}) {
            TFpaResults right;
            ASSERT_EQ(Quantify(JobFor(spectrum, ElementsOf(alloy)), right, DefaultFpaSettings(precision)),
                      EFpaError::None);
            TFpaResults all;
            ASSERT_EQ(Quantify(JobFor(spectrum, DEFAULT_ELEMENTS), all, DefaultFpaSettings(precision)),
                      EFpaError::None);
            for (const TElementValue& part : alloy) {
                const double tolerance = part.value > 0.01 ? 0.015 * part.value : 0.001;
                EXPECT_NEAR(ConcentrationOf(right, part.number), part.value, tolerance) << part.number;
            }
            for (const TFpaElementResult& result : all.Elements) {
                const int element = result.Element.AtomicNumber;
                if (std::ranges::find(alloy, element, &TElementValue::number) == alloy.end())
                    EXPECT_LT(result.Concentration, 0.005) << element;
            }
        }
    }
}
