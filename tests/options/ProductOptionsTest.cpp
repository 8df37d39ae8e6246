#include "support/TestCalibratedProduct.h"
#include "support/TestServices.h"

#include "options/Ids.h"
#include "options/ProductOptions.h"
#include "products/Ids.h"
#include "spectrum/SpectrumFile.h"

static constexpr ECondition MAIN = ECondition::Main;
static constexpr ECondition LIGHT = ECondition::Light;

using TEdit = std::function<void(CProductOptions&)>;

class ProductOptionsTest : public testing::Test {
  protected:
    // A copy of the calibrated product after this edit.
    CProduct Stored(const TEdit& edit) const {
        CProduct copy = product;
        CProductOptions options(copy);
        edit(options);
        options.Store();
        return copy;
    }

    void GiveBackground(ECondition condition, double voltage) {
        const TSpectrum spectrum = SpectrumAtVoltage(voltage);
        WriteCustomBgSpectrum(product.Settings(), condition, &spectrum, "Blank");
        product.Settings().SetEnum(ESetting::BgSubtract, EBgSubtract::Stored, condition);
    }

    CTestServices app{ELaunchMode::Home};
    CProduct& product = AddCalibratedProduct(app);
};

static TEdit Row(int id, const char* text) {
    return [=](CProductOptions& options) { EXPECT_TRUE(FindPropertyItem(options.advanced, id)->value.Parse(text)); };
}

TEST_F(ProductOptionsTest, OnlyWhatChangesIntensitiesDiscardsTheCalibration) {
    const struct {
        const char* what;
        TEdit edit;
        bool discards;
    } cases[] = {
        {"process after", [](auto& o) { o.processing.processAfterAcquisition = true; }, false},
        {"detection + 4e-7", [](auto& o) { o.processing.corrections.main.detection += 4e-7; }, false},
        {"an offset below the stored digits", [](auto& o) { o.processing.corrections.main.escapeSum.sumOffset = 1e-4; },
         false},
        {"current", [](auto& o) { o.xray.tube.main.current = 20; }, false},
        {"time", [](auto& o) { o.acquisition.liveTime = 5; }, false},
        {"recognition", [](auto& o) { o.alloys.enabled = false; }, false},
        {"no background removed", [](auto& o) { o.ClearCustomBackground(MAIN); }, false},
        {"the same number anew", Row(IDS_ROW_MAX_PEAK_UNFIT, "75.0"), false},
        {"automatic anew", Row(IDS_ROW_LE_MIN_FRACTION, "aUTO"), false},
        {"detection + 2e-6", [](auto& o) { o.processing.corrections.main.detection += 2e-6; }, true},
        {"light method", [](auto& o) { o.processing.corrections.light.method = EBgSubtract::None; }, true},
        {"scaling", [](auto& o) { o.processing.corrections.main.norm.kind = ESpectrumNormalization::Window; }, true},
        {"special range", [](auto& o) { o.processing.corrections.main.alternative.End = 3; }, true},
        {"sum time", [](auto& o) { o.processing.corrections.light.escapeSum.sumTime += 2e-6; }, true},
        {"separation", [](auto& o) { o.processing.separationEnergy = 5; }, true},
        {"adjustment", [](auto& o) { o.SetAdjustCalibration(true); }, true},
        {"profile", [](auto& o) { o.SetProfile(nullptr); }, true},
        {"a row", Row(IDS_ROW_PLATING_DETECT, "no"), true},
    };
    for (const auto& [what, edit, discards] : cases) {
        const CProduct stored = Stored(edit);
        EXPECT_EQ(stored.CurrentMethod()->Fit.has_value(), !discards) << what;
        EXPECT_EQ(stored.FindIntensities("Standard 1", DEFAULT_METHOD) != nullptr, !discards) << what;
        EXPECT_EQ(stored.Samples().size(), 3u) << what;

        CProductOptions options(product);
        edit(options);
        CScriptedQuestions questions;
        if (discards)
            questions.answers = {{IDS_ASK_DISCARD_FITS, {EAnswer::Cancel}}};
        EXPECT_EQ(options.ConfirmLossOfFits(questions), !discards) << what;
        EXPECT_EQ(questions.asked.size(), discards ? 1u : 0u) << what;
    }
}

TEST_F(ProductOptionsTest, RowsAreStoredUnderTheirKeys) {
    const struct {
        int row;
        const char* typed;
        const char* section;
        const char* key;
        const char* stored;
    } cases[] = {
        {IDS_ROW_MAX_PEAK_UNFIT, "80", "Spectrum Processing", "Maximal Peak Unfit", "0.8"},
        {IDS_ROW_PEAK_BETA_REMOVE, "0.2", "Spectrum Processing", "Peak Beta Remove", "0.002"},
        {IDS_ROW_MIN_LINK_INTENSITY, "1", "Spectrum Processing", "Min Link Intensity", "0.01"},
        {IDS_ROW_LE_MIN_FRACTION, "12.5", "Spectrum Processing", "LE.MinFraction", "0.125"},
        {IDS_ROW_BARO_PRESSURE, "99000", "Spectrum Processing", "BaroCorr.Pressure", "99000"},
        {IDS_ROW_BARO_UPLOAD, "No", "Spectrum Processing", "BaroCorr.DontUploadPressure", "1"},
        {IDS_ROW_PLATING_POSSIBLE, "0.07", "GoldPlating", "Possible", "0.07"},
    };
    for (const auto& [row, typed, section, key, stored] : cases)
        EXPECT_EQ(Stored(Row(row, typed)).Settings().Store().GetString(section, key), stored) << key;
}

TEST_F(ProductOptionsTest, CountRatesAreShownAsATargetAndStoredAsAWindow) {
    EXPECT_EQ(GetCountRateTarget({true, 9000, 11000}), (TCountRateTarget{10000, 10}));
    EXPECT_EQ(GetCountRateTarget({true, 9333, 10777}), (TCountRateTarget{10050, 7}));
    EXPECT_EQ(GetCountRateTarget({true, 0, 0}), (TCountRateTarget{0, 10}));
    for (const auto& [tolerance, lowest, highest] :
         {std::tuple(5.0, 9500, 10500), {13, 8700, 11300}, {34, 6600, 13400}}) {
        const CProduct stored = Stored([&](auto& options) { options.xray.tube.light.target = {10000, tolerance}; });
        EXPECT_EQ(ReadSettings<TStabilisation>(stored.Settings(), LIGHT), (TStabilisation{false, lowest, highest}));
    }
}

TEST_F(ProductOptionsTest, AsksBeforeItRemovesWhatOtherConditionsMakeUseless) {
    GiveBackground(LIGHT, 10);
    const struct {
        const char* what;
        TEdit edit;
        int question;
        bool keepsSamples;
        bool keepsBackground;
    } cases[] = {
        {"task", [](auto& o) { o.SetTaskType(TASK_BOTH); }, IDS_ASK_REMOVE_FOR_TASK, false, true},
        {"voltage", [](auto& o) { o.xray.tube.main.voltage = 39; }, IDS_ASK_REMOVE_FOR_VOLTAGE, false, true},
        {"light voltage", [](auto& o) { o.xray.tube.light.voltage = 12; }, IDS_ASK_REMOVE_FOR_VOLTAGE, true, false},
        {"less than is stored", [](auto& o) { o.xray.tube.main.voltage = 40.001; }, 0, true, true},
    };
    for (const auto& [what, edit, question, keepsSamples, keepsBackground] : cases) {
        SCOPED_TRACE(what);
        CScriptedQuestions questions;
        questions.answers = {{question, {EAnswer::Cancel}}};
        const CProduct stored = Stored([&](CProductOptions& options) {
            edit(options);
            EXPECT_EQ(options.ConfirmRemovals(questions), question == 0);
        });
        EXPECT_EQ(questions.asked.empty() ? 0 : questions.asked[0].text, question);
        EXPECT_EQ(!stored.Samples().empty(), keepsSamples);
        EXPECT_EQ(stored.GetACReferenceSample().has_value(), keepsSamples);
        EXPECT_EQ(ReadCustomBgSpectrum(stored.Settings(), LIGHT) != nullptr, keepsBackground);
        EXPECT_EQ(stored.Settings().GetEnum<EBgSubtract>(ESetting::BgSubtract, LIGHT),
                  keepsBackground ? EBgSubtract::Stored : EBgSubtract::Detected);
    }
}

TEST_F(ProductOptionsTest, AReferenceSampleOfAnotherVoltageGoesAlone) {
    CStandardSample reference("Reference");
    reference.Main = std::make_shared<CSampleSpectrum>(TSampleSpectrum{"", "", SpectrumAtVoltage(35)});
    product.SetACReferenceSample(reference);
    const CProduct stored = Stored([](auto&) {});
    EXPECT_FALSE(stored.GetACReferenceSample());
    EXPECT_TRUE(HasFitAndIntensities(stored));
}

TEST_F(ProductOptionsTest, ABackgroundThatIsAboutToGoCountsAsMissing) {
    GiveBackground(MAIN, 40);
    product.Settings().SetEnum(ESetting::BgSubtract, EBgSubtract::Stored, LIGHT); // without a spectrum, but not in use
    CProductOptions options(product);
    EXPECT_EQ(options.FindMissingBackground(), std::nullopt);
    EXPECT_TRUE(HasFitAndIntensities(Stored([](auto&) {})));
    options.xray.tube.main.voltage = 45;
    EXPECT_EQ(options.FindMissingBackground(), MAIN);
    options.SetTaskType(TASK_LIGHT);
    EXPECT_EQ(options.FindMissingBackground(), LIGHT);
}

TEST(XRayOptions, AProfileReplacesWhatItDoesNotOffer) {
    const CTestApplication app(WyvRes());
    const CPlainWorkplace workplace;
    THardwareProfile profile = MakeBuiltInDefaultProfile();
    TXRayOptions options = ReadXRayOptions(CProductSettings(workplace));
    EXPECT_EQ(CorrectForProfile(options, profile), std::nullopt);

    options.tube.main.voltage = 50;
    options.tube.light.filter = 5;
    profile.fltChoose = false;
    EXPECT_EQ(CorrectForProfile(options, profile), EXRayValue::LightFilter);
    EXPECT_EQ(options.tube.main.voltage, 40);
    EXPECT_EQ(options.tube.light.filter, 1);
    EXPECT_EQ(GetFilterChoices(profile, LIGHT), (std::vector<TKeyedText>{{1, "2: 2"}}));

    profile.fltChoose = true;
    profile.clmSys = COLLIMATOR_FILTERING_CHANGER;
    profile.collimators[7].reset();
    options.tube.main.filter = 3;
    EXPECT_EQ(CorrectForProfile(options, profile), std::nullopt);
    EXPECT_EQ(options.tube.main.filter, 3);
    EXPECT_EQ(options.tube.main.collimator, 3);
}
