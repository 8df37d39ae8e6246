#include "platform/Resources.h"
#include "products/ProductRegistry.h"
#include "products/RegressionData.h"
#include "products/TestWorkplace.h"
#include "resources/WyvRes.h"
#include "spectrum/SpectrumFile.h"
#include "support/Elements.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

// Copper and zinc in two standard samples; iron is determined but not certified. One calibrated method.
class ProductTest : public testing::Test {
  protected:
    ProductTest() {
        SetCurrentResources(WyvRes());
        product.ChangeElements({CU, FE, ZN});
        AddSample("Brass 1", {{CU, 60}, {ZN, 39}});
        AddSample("Brass 2", {{CU, 70}, {ZN, 29}});
        product.AddMethod(product.MakeMethod("Method_1"));
        Calibrate();
    }

    void AddSample(const std::string& name, const std::vector<std::pair<TElementIndex, double>>& certified) {
        CStandardSample sample(name);
        for (const auto& [element, content] : certified) {
            sample.Certified[element] = content;
            sample.CertifiedErrors[element] = content / 100;
        }
        product.AddSample(std::move(sample));
        product.SetIntensities(name, "Method_1", {});
    }
    void Calibrate() {
        Method().SetFit({{CU, {{0, CU.AtomicNumber(), 1}}, 0.1}, {ZN, {{0, ZN.AtomicNumber(), 1}}, 0.1}});
    }
    CProductMethod& Method() { return *product.CurrentMethod(); }

    // The elements that have terms, as files and regressions find them.
    std::vector<TElementIndex> Analytes() {
        std::vector<TElementIndex> analytes;
        for (const auto& [element, matrix] : Method().TermMatrices)
            analytes.push_back(element);
        return analytes;
    }

    CTestWorkplace workplace;
    CProduct product{"Brass", workplace};
};

TEST_F(ProductTest, CertifiedElementsAreTheAnalytesOfEveryMethod) {
    using TAnalytes = std::vector<TElementIndex>;
    const struct {
        const char* change;
        std::function<void()> make;
        TAnalytes analytes;
        bool keepsFit;
    } steps[] = {
        {"another certified value", [&] { product.SetSampleConcentration("Brass 1", CU, 61); }, {CU, ZN}, true},
        {"one of two values taken away", [&] { product.SetSampleConcentration("Brass 1", ZN, -1); }, {CU, ZN}, true},
        {"the last value taken away", [&] { product.SetSampleConcentration("Brass 2", ZN, -1); }, {CU}, false},
        {"a first value of 0", [&] { product.SetSampleConcentration("Brass 2", FE, 0); }, {FE, CU}, false},
        {"a sample with a new element",
         [&] {
             AddSample("Bronze", {{ZN, 1}});
         },
         {FE, CU, ZN},
         false},
        {"that sample removed", [&] { product.RemoveSample("Bronze"); }, {FE, CU}, false},
        {"an element removed",
         [&] {
             product.ChangeElements({CU, ZN});
         },
         {CU},
         false},
        {"elements in another order",
         [&] {
             product.ChangeElements({ZN, CU});
         },
         {CU},
         true},
        {"a certified element added",
         [&] {
             product.ChangeElements({CU, ZN, FE});
         },
         {FE, CU},
         false},
    };
    for (const auto& step : steps) {
        Calibrate();
        step.make();
        EXPECT_EQ(Analytes(), step.analytes) << step.change;
        EXPECT_EQ(Method().IsCalibrated(), step.keepsFit) << step.change;
    }
}

TEST_F(ProductTest, TermsFollowTheElements) {
    // Squares and products of three inputs, the inputs themselves and the constant.
    EXPECT_EQ(Method().TermMatrices[CU].Count(), 10);
    Method().AutoTerms[CU] = false;
    product.ChangeElements({CU, ZN, CR});
    EXPECT_EQ(Method().TermMatrices[CU].Count(), 6); // chosen by hand: iron is gone, chromium not added
    EXPECT_FALSE(Method().TermMatrices[CU].Allows(FE.AtomicNumber(), CU.AtomicNumber()));
    EXPECT_TRUE(Method().TermMatrices[ZN].Allows(CR.AtomicNumber(), CU.AtomicNumber()));
    EXPECT_EQ(Method().TermMatrices[ZN].Count(), 10);
}

TEST_F(ProductTest, ARemovedSampleLeavesNothingBehind) {
    Method().AddExclusion(CU, "Brass 1");
    product.SelectedSample = "Brass 1";
    product.RemoveSample("Brass 1");
    EXPECT_FALSE(product.FindSample("Brass 1"));
    EXPECT_FALSE(product.FindIntensities("Brass 1", "Method_1"));
    EXPECT_TRUE(product.FindIntensities("Brass 2", "Method_1"));
    EXPECT_FALSE(Method().IsExcluded(CU, "Brass 1"));
    EXPECT_EQ(product.SelectedSample, "");
    EXPECT_FALSE(Method().IsCalibrated());
}

TEST_F(ProductTest, MethodsAreKnownByName) {
    product.AddMethod(product.MakeMethod("Method_10"));
    product.AddMethod(product.MakeMethod("Method_2"));
    EXPECT_EQ(product.GetHighestMethodNumber(), 10);
    EXPECT_FALSE(product.IsMethodNameTaken("Method_2"));
    EXPECT_TRUE(product.IsMethodNameTaken("Method_1"));

    ASSERT_TRUE(product.SelectMethod("Method_1"));
    product.RenameCurrentMethod("Method_7");
    EXPECT_TRUE(product.FindIntensities("Brass 1", "Method_7"));
    product.SortMethods();
    EXPECT_EQ(product.Methods().front().Name, "Method_2");
    EXPECT_EQ(product.GetCurrentMethodName(), "Method_7");

    product.RemoveMethod("Method_2");
    EXPECT_FALSE(product.CurrentMethod());
    EXPECT_FALSE(product.SelectMethod("method_7"));
}

TEST_F(ProductTest, AnotherUnitConvertsTheTotalsOnly) {
    product.SetMeasurementUnit("ppm");
    EXPECT_EQ(Method().NormalizeTotal, 1e6);
    EXPECT_EQ(product.FindSample("Brass 1")->Certified[CU], 60);
    EXPECT_EQ(product.MakeMethod("New").NormalizeTotal, 1e6);
    product.SetMeasurementUnit("µm"); // no part of a whole
    EXPECT_EQ(Method().NormalizeTotal, 100);
    product.SetMeasurementUnit("1");
    EXPECT_EQ(Method().NormalizeTotal, 1);
}

TEST_F(ProductTest, RegressionDataAreChecked) {
    const auto check = [&](bool checkSums = true) { return CheckRegressionData(product, checkSums).result; };
    EXPECT_EQ(check(), ERegressionData::Ready);

    product.SetSampleCertifiedError("Brass 2", ZN, -1);
    Method().UseWeightRegression.fill(true);
    const TRegressionCheck missing = CheckRegressionData(product, true);
    EXPECT_EQ(missing.result, ERegressionData::ErrorsMissing);
    TElementFlags zinc;
    zinc[ZN] = true;
    EXPECT_EQ(missing.certifiedWithoutErrors, zinc);
    EXPECT_EQ(Method().UseWeightRegression, TElementFlags());

    product.SetSampleConcentration("Brass 1", CU, 75);
    EXPECT_EQ(CheckRegressionData(product, true).sample, "Brass 1");
    EXPECT_EQ(check(false), ERegressionData::ErrorsMissing);
    product.InvalidateMethodIntensities("Method_1");
    EXPECT_EQ(check(), ERegressionData::NoIntensities);
    product.RemoveAllSamples(true);
    EXPECT_EQ(check(), ERegressionData::NoSamples);
    product.SelectMethod("");
    EXPECT_EQ(check(), ERegressionData::NoMethod);
}

TEST_F(ProductTest, CertifiedContentsMayExceedTheWholeByTheirErrors) {
    const struct {
        double copper, zinc, copperError, zincError;
        bool fits;
    } cases[] = {{60, 40.5, -1, -1, true},    {60, 41.5, -1, -1, false}, {60, 40.4, 0.3, 0.4, true},
                 {60, 40.6, 0.3, 0.4, false}, {60, 40.6, 0.3, -1, true}, {60, 41.5, 0.3, -1, false}};
    for (const auto& c : cases) {
        CStandardSample sample;
        sample.Certified[CU] = c.copper;
        sample.Certified[ZN] = c.zinc;
        sample.CertifiedErrors[CU] = c.copperError;
        sample.CertifiedErrors[ZN] = c.zincError;
        EXPECT_EQ(sample.CheckConcentrationSum(std::vector{CU, ZN}, 100), c.fits) << c.zinc << " " << c.zincError;
    }
}

TEST_F(ProductTest, SamplesMayShareAVoltage) {
    const auto add = [&](const char* name, double voltage) {
        CStandardSample sample(name);
        sample.Main = std::make_shared<const CSampleSpectrum>(TSampleSpectrum{.spectrum = {.voltage = voltage}});
        product.AddSample(sample);
    };
    EXPECT_EQ(GetCommonVoltage(product, ECondition::Main), std::nullopt); // nothing was measured
    add("unknown", -1);
    EXPECT_EQ(GetCommonVoltage(product, ECondition::Main), std::nullopt);
    add("a", 35);
    add("b", 35.0000005);
    EXPECT_EQ(GetCommonVoltage(product, ECondition::Main), 35);
    EXPECT_FALSE(CheckSampleVoltages(product, ECondition::Main)); // the product measures at 40 kV
    product.Settings().SetReal(ESetting::Voltage, 35);
    EXPECT_TRUE(CheckSampleVoltages(product, ECondition::Main));
    add("c", 40);
    EXPECT_EQ(GetCommonVoltage(product, ECondition::Main), std::nullopt);
    EXPECT_TRUE(CheckSampleVoltages(product, ECondition::Light));
}

TEST_F(ProductTest, MoreSamplesAllowMoreTerms) {
    product.ChangeElements({CU, ZN});
    const std::pair<int, int> cases[] = {{0, 0}, {1, 1}, {2, 1}, {4, 2}, {6, 2}, {12, 4}};
    for (const auto& [samples, terms] : cases)
        EXPECT_EQ(DefaultMaxTermCount(product, samples), terms) << samples;
    Method().MaxTerms[CU] = 2;
    Method().MaxTerms[ZN] = 3;
    SetDefaultTermCounts(product, false);
    EXPECT_EQ(Method().MaxTerms[CU], 2);
    EXPECT_EQ(Method().MaxTerms[ZN], 1);
}

TEST_F(ProductTest, TheControlSampleIsComputedWithTheStandardsAndNoneOfThem) {
    CStandardSample control("Control");
    control.Certified[CR] = 1;
    product.SetACReferenceSample(control);
    product.BeginACReferenceUse();
    ASSERT_TRUE(product.FindSample(AC_REFERENCE_NAME));
    product.EndACReferenceUse();
    EXPECT_EQ(product.Samples().size(), 2u);
    EXPECT_TRUE(Method().IsCalibrated());

    // Without it the factors of all methods mean nothing.
    product.AddMethod(product.MakeMethod("Method_2"));
    for (CProductMethod& method : product.Methods())
        method.ACCoeffs.fill(2);
    product.ClearACReference();
    for (const CProductMethod& method : product.Methods())
        EXPECT_EQ(method.ACCoeffs[CU], 1) << method.Name;
}

TEST(NewProduct, MeasuresAsItsInstrumentSuggests) {
    static constexpr std::tuple<const char*, const char*, const char*> stored[] = {
        {"X-ray Control", "Voltage", "40"},
        {"X-ray Control", "LightVoltage", "10"},
        {"X-ray Control", "LightCurrent", "25"},
        {"X-ray Control", "LightMaxCountRate", "15950"},
        {"Spectrum Acquisition", "Timer1", "140"},
        {"Spectrum Acquisition", "Version", "4.0"},
        {"Spectrum Processing", "Peak vs Background", "3"},
        {"Alloy Recognition", "Algorithm", "1"},
    };
    const CTestWorkplace workplace;
    const CProduct product("Brass", workplace);
    const CProduct defaultProduct("DEFAULT", workplace);
    for (const auto& [section, key, text] : stored) {
        EXPECT_EQ(product.Settings().Store().GetString(section, key), text) << key;
        EXPECT_FALSE(defaultProduct.Settings().Store().HasValue(section, key)) << key;
    }
    EXPECT_EQ(defaultProduct.Settings().Store().GetInt("Created", "VerMajor", 0), 4);
}

TEST(StandardSample, TakesTheSpectraOfBothConditions) {
    const CTemporaryFolder folder;
    TSpectrum spectrum;
    spectrum.channelCount = 512;
    spectrum.filter = 2;
    for (const double voltage : {40.0, 10.0}) {
        spectrum.voltage = voltage;
        ASSERT_TRUE(SaveSpectrumFile(folder / (voltage == 40 ? "Fe 12.a.WYV" : "Fe 12.a.wyl"), spectrum));
    }
    const std::optional<std::filesystem::path> twin = FindTwinSpectrumFile(folder / "Fe 12.a.WYV");
    ASSERT_EQ(twin, folder / "Fe 12.a.wyl");
    EXPECT_EQ(FindTwinSpectrumFile(*twin), folder / "Fe 12.a.WYV");
    EXPECT_EQ(FindTwinSpectrumFile(folder / "Cu.wyv"), std::nullopt);

    CStandardSample sample;
    ASSERT_TRUE(sample.LoadSpectrum(folder / "Fe 12.a.WYV"));
    ASSERT_TRUE(sample.LoadSpectrum(*twin));
    EXPECT_FALSE(sample.LoadSpectrum(folder / "Cu.wyv"));
    EXPECT_EQ(sample.Name, "Fe 12.a");
    EXPECT_EQ(sample.Main->Voltage(), 40);
    EXPECT_EQ(sample.Main->Read()->fileName, "Fe 12.a.WYV");
    EXPECT_EQ(sample.Light->Voltage(), 10);

    std::filesystem::copy_file(*twin, folder / "黄铜 12.wyl");
    ASSERT_TRUE(sample.LoadSpectrum(folder / "黄铜 12.wyl"));
    EXPECT_EQ(sample.Name, "黄铜 12");
}

TEST(ProductRegistry, KnowsProductsByNameAndOneIsActive) {
    CTestWorkplace workplace;
    CProductRegistry registry(workplace);
    EXPECT_EQ(registry.ActiveSettings().GetReal(ESetting::Voltage), 40);
    for (const char* name : {"Alloy 10", "Default", "Alloy", "Alloy 2"})
        registry.Add(CProduct(name, workplace));
    registry.SortProducts();
    std::vector<std::string> names;
    for (const CProduct& product : registry.Products())
        names.push_back(product.GetName());
    EXPECT_EQ(names, (std::vector<std::string>{"Alloy", "Alloy 2", "Alloy 10", "Default"}));

    EXPECT_FALSE(registry.FindProduct("default"));
    ASSERT_TRUE(registry.SelectProduct("Alloy 2"));
    EXPECT_TRUE(registry.ActiveProduct()->SaveAtExit);
    EXPECT_FALSE(registry.IsNameUsedByOtherProduct("ALLOY 2")); // the active one may be renamed so
    EXPECT_TRUE(registry.IsNameUsedByOtherProduct("default"));  // would be taken for the default product's file
    registry.Remove(*registry.ActiveProduct());
    EXPECT_TRUE(registry.IsDefaultProductActive());
    EXPECT_FALSE(registry.SelectProduct("Alloy 2"));
    EXPECT_FALSE(registry.ActiveProduct());
}
