#include "analysis/StandardIntensities.h"
#include "products/TestWorkplace.h"
#include "support/Elements.h"

#include <gtest/gtest.h>

// The product determines chromium and iron; nickel takes part in a term, copper in none.
static CProduct MakeProduct(const CWorkplace& workplace) {
    CProduct product("Steel", workplace);
    product.ChangeElements({CR, FE, NI, CU});
    CStandardSample sample("standard");
    sample.Certified[CR] = 18;
    sample.Certified[FE] = 70;
    product.AddSample(sample);
    product.AddMethod(product.MakeMethod(DEFAULT_METHOD));

    CProductMethod& method = *product.CurrentMethod();
    method.SetFit({{CR, {{24, 0, 2}, {24, 28, 0.5}}}, {FE, {{26, 0, 3}}}});
    method.Inputs[FE] = EEceIntensityKind::NetWindow;
    method.IntensityWindowMin[FE] = 6.2;
    method.IntensityWindowMax[FE] = 6.6;
    for (const auto& [element, norm] : {std::pair(CR, NORM_BACKGROUND), {FE, NORM_GROSS}, {NI, NORM_NET}}) {
        method.Norm[element] = norm;
        method.NormWindowMin[element] = 15;
        method.NormWindowMax[element] = 20;
    }
    method.NormalizeToTotal = true;
    return product;
}

TEST(MethodRegression, AnalytesKindsAndTermsComeFromTheMethod) {
    using TFrom = EEceIntensityKind;
    using TBy = EEceNormalization;
    const CTestWorkplace workplace;
    CProduct product = MakeProduct(workplace);
    const TEceAnalyte chromium{24, TFrom::Model, 0, 0, TBy::BgWindow, 15, 20, {{24, 0, 2}, {24, 28, 0.5}}};
    const TEceAnalyte iron{26, TFrom::NetWindow, 6.2, 6.6, TBy::Window, 15, 20, {{26, 0, 3}}};
    const TEceAnalyte nickel{28, TFrom::Model, 0, 0, TBy::NetWindow, 15, 20};
    const TEceAnalyte copper{29, TFrom::Model, 0, 0, TBy::LiveTime};
    EXPECT_EQ(BuildEceRegressionFromMethod(product, EEcePurpose::Processing),
              (TEceRegression{EEceInput::Intensities, 100, "%", {chromium, iron, nickel}}));
    EXPECT_EQ(BuildEceRegressionFromMethod(product, EEcePurpose::StandardIntensities),
              (TEceRegression{EEceInput::Intensities, 100, "%", {chromium, iron, nickel, copper}}));

    // A model that was given holds as it is.
    const TEceRegression given{EEceInput::FpaOutput, 0, "ppm", {{.AtomicNumber = 79, .Cells = {{79, 0, 1}}}}};
    product.CurrentMethod()->SetEceRegression(given);
    EXPECT_EQ(BuildEceRegressionFromMethod(product, EEcePurpose::Processing), given);
}
