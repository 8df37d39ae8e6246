#include "analysis/AnalysisTask.h"
#include "products/TestWorkplace.h"
#include "resources/WyvRes.h"
#include "support/Fixture.h"
#include "xraydata/Symbols.h"
#include "xraydata/XRayDataFile.h"

#include <gtest/gtest.h>

#include <functional>

TEST(ProcessingSettings, ProductKeepsThemAll) {
    const CTestWorkplace workplace;
    CProductSettings product(workplace);
    EXPECT_EQ(ReadProcessingSettings(product), TProcessingSettings());

    const TProcessingSettings changed{
        .adjustCalibration = true,
        .separationEnergy = 5.5,
        .peakSearch = {30, 2, 0.5, 0.002, 0.004, false, false},
        .directEscapeZone = {false, 2.5, 4},
        .associations = {true, true, {26}},
        .leMinFraction = 0.05,
        .goldPlating = {false, 30000, 0.2, 0.07, 0.02, 0.09},
        .automaticElements = {26, 29},
        .spuriousIntensities = {{74, 1.5}},
        .baroCorrection = {true, 90000, true},
        .acidEtch = {{79, true, {{"low", {0.1, 0.2}, {0.3, 0.4}}}}},
        .conditions = {{{.escapeSum = {2, 0.01, 1e-6, 0.02},
                         .backgroundDetection = 3,
                         .altBackground = {true, 1, 2, 4},
                         .calibrationElements = {26}},
                        {.escapeSum = {3, 0.02, 2e-6, 0.03},
                         .backgroundDetection = 4,
                         .altBackground = {true, 2, 3, 5},
                         .calibrationElements = {14}}}},
    };
    WriteProcessingSettings(product, changed);
    EXPECT_EQ(ReadProcessingSettings(product), changed);
}

TEST(AnalysisTask, SaysWhatCannotBeLoaded) {
    SetCurrentResources(WyvRes());
    const CTemporaryFolder folder;
    const std::filesystem::path data = folder / "set.db";
    const std::filesystem::path parameters = folder / "elements.txt";
    ASSERT_TRUE(WriteXRayDataFile(data, {}));
    ASSERT_TRUE(WriteElementParameters({{26, SERIES_K, 1}, {200, SERIES_K, 1}}, parameters)); // "?" is no element
    const CTestWorkplace workplace;
    CReferenceDatabase database;

    const struct {
        std::function<void(TProcessingSettings&, CProductSettings&)> change;
        const char* error; // a part of it; null: loaded
    } cases[] = {
        {[](auto&, auto&) {}, nullptr},
        {[](auto& settings, auto&) { settings.conditions[1].xrayDataSource.clear(); }, nullptr},
        {[](auto& settings, auto&) { settings.conditions[1].xrayDataSource = ACTIVE_DATABASE; }, "X-ray data of"},
        {[&](auto& settings, auto&) { settings.conditions[0].xrayDataSource = folder / "none"; },
         "/none\" could not be read"},
        {[&](auto& settings, auto&) { settings.conditions[0].elementParametersFile = folder / "none"; },
         "/none\" could not be opened"},
        {[&](auto& settings, auto&) { settings.conditions[0].elementParametersFile = parameters; },
         "not valid in line 2"},
        {[](auto&, auto& product) { product.SetEnum(ESetting::BgSubtract, EBgSubtract::Stored); },
         nullptr}, // none is stored: no background
        {[](auto&, auto& product) {
             product.SetEnum(ESetting::BgSubtract, EBgSubtract::Stored);
             product.SetBinary(ESetting::CustomBgSpectrum, "no spectrum");
         },
         "background spectrum"},
    };
    for (const auto& [change, error] : cases) {
        TProcessingSettings settings;
        for (TProcessingConditionSettings& block : settings.conditions)
            block.xrayDataSource = data;
        CProductSettings product(workplace);
        change(settings, product);
        const TResult<TAnalysisTask> task = BuildAnalysisTask(settings, product, database);
        const std::string found = task ? "" : task.Error().text;
        EXPECT_EQ(task.IsOk(), error == nullptr) << found;
        EXPECT_NE(found.find(error ? error : ""), std::string::npos) << found;
    }
}
