#include "Steels.h"

#include "support/Elements.h"
#include "support/TestSpectra.h"

#include "analysis/StandardIntensities.h"
#include "evaluation/DocumentAdjustment.h"
#include "evaluation/EscapeAndSum.h"
#include "evaluation/Ids.h"
#include "options/ProductOptions.h"
#include "periodic/ReferenceEditor.h"
#include "products/Ids.h"
#include "products/SampleQueries.h"
#include "regression/CoefficientFitting.h"
#include "regression/Ids.h"
#include "regression/MethodEditor.h"

#include <random>

// What a calibration was made from, changed in every way that there is while two products share a reference database.
class CalibrationGround : public testing::Test {
  protected:
    using TContents = std::vector<double>;

    CalibrationGround() {
        CProduct& product = MakeSteelProduct(editor, app.Folder().Path(), std::size(STEELS));
        product.CurrentMethod()->BaseModelOnFpaResults = true;
        product.RenameCurrentMethod("Method_1"); // "Default" cannot be edited
        product.InvalidateAllIntensities();
        editor.SetReferenceSample(app.Folder() / "Steel 3.wyv");
        editor.Solve();
        CProduct other = product;
        other.SetName("Other");
        session.Registry().Add(std::move(other));
        database = session.Database().GetPath();
        data = *ReadWholeFile(database);
    }

    CProduct& Get(const char* name) { return *session.Registry().FindProduct(name); }

    // Of a stored spectrum, by the product's calibration; none when the product says that it has none.
    std::optional<TContents> Analyse(const char* name) {
        EXPECT_TRUE(session.ActivateProduct(name));
        if (!steel.ShownResult().CanShowResult(EResultKind::Calibration))
            return std::nullopt;
        steel.ShownResult().Hide();
        EXPECT_TRUE(steel.ShownResult().ToggleResult(EResultKind::Calibration, false));
        const TResultConcentrations& found = steel.GetResult()->concentrations;
        const double toPercent = GetUnitTable().GetConversionFactorOrOne(found.unit, "%");
        TContents contents;
        for (const int32_t element : STEEL_ELEMENTS)
            contents.push_back(found.GetConcentration(element) * toPercent);
        return contents;
    }

    struct TWay {
        const char* name;
        std::function<void()> change;
        bool otherStays = true;
    };
    std::vector<TWay> Ways();

    // By a user who agrees to everything.
    void Change(const std::function<void()>& change) {
        questions.answers = {{IDS_ASK_CHANGE_UNIT, {EAnswer::Yes}},
                             {IDS_ASK_DELETE_SAMPLE, {EAnswer::Yes}},
                             {IDS_ASK_DELETE_ALL_SAMPLES, {EAnswer::Yes}},
                             {IDS_ASK_REPLACE_SAMPLE, {EAnswer::Yes}},
                             {IDS_SOLVE_TOTAL_TOO_LARGE, std::deque(9, EAnswer::Yes)},
                             {IDS_ASK_STORE_ESCAPE_AND_SUM, {EAnswer::Ok}},
                             {IDS_ASK_DISCARD_FITS, {EAnswer::Ok}},
                             {IDS_ASK_CHANGE_UNDER_IMPORT, {EAnswer::Ok}},
                             {IDS_ASK_DISCARD_CALIBRATIONS, {EAnswer::Ok}},
                             {IDS_ASK_ADJUST_BY_OTHER_SAMPLE, {EAnswer::Yes}}};
        change();
        questions.answers.clear();
    }

    void Solve() {
        if (editor.Abilities().solve)
            Change([this] { editor.Solve(); });
    }

    // As it is after the next start.
    CProduct Restarted(const CProduct& product) {
        const TProductPaths& paths = session.Folder().Paths();
        CProduct read(product.GetName(), app.Services().workplace);
        EXPECT_EQ(ReadProduct(read, *WriteProduct(product, paths.folder), paths), EProductRead::Read);
        return read;
    }
    // With nothing that was computed: what the user has chosen, measured and certified.
    CProduct Contents(const CProduct& product) {
        CProduct contents(product.GetName(), app.Services().workplace);
        contents.CopySettingsFrom(product);
        contents.ChangeElements(product.GetElements());
        for (const CStandardSample& sample : product.Samples())
            contents.AddSample(sample);
        if (product.GetACReferenceSample())
            contents.SetACReferenceSample(*product.GetACReferenceSample());
        for (CProductMethod method : product.Methods()) {
            method.Fit.reset();
            contents.AddMethod(std::move(method));
        }
        contents.SelectMethod(product.GetCurrentMethodName());
        contents.SelectedSample = product.Samples().front().Name;
        return contents;
    }

    // Whether another product in its place, solved anew or as it is, gives the same.
    void ExpectSame(const char* name, const CProduct& other, bool solves) {
        // A part of the content. These standard samples do not know their filter and take that of the product, which
        // matters little for steel.
        static constexpr double SAME = 1e-3;
        CProduct& product = Get(name);
        const std::optional<TContents> contents = Analyse(name);
        const CProduct present = std::exchange(product, other);
        if (solves)
            Solve();
        const std::optional<TContents> others = Analyse(name);
        product = present;
        ASSERT_EQ(others.has_value(), contents.has_value());
        for (size_t i = 0; contents && i < contents->size(); i++)
            EXPECT_NEAR((*others)[i], (*contents)[i], SAME * (*contents)[i] + 1e-9) << STEEL_ELEMENTS[i];
    }
    // A restart shows what a product has only in its memory, and a product that is made anew from the same contents
    // shows what this one has kept from before an edit.
    void ExpectNothingFromBefore() {
        for (const char* name : {"Product", "Other"}) {
            SCOPED_TRACE(name);
            ExpectSame(name, Restarted(Get(name)), false);
            if (Get(name).CurrentMethod()->Fit)
                ExpectSame(name, Contents(Get(name)), true);
        }
    }

    TXrayRecord Line(const char* name) {
        return FindRecord<TXrayRecord>(*session.Database().Get(), "ANumb = 28 AND Line = ?", {name})
            .value_or(TXrayRecord());
    }

    CTestServices app;
    CScriptedQuestions& questions = app.Questions();
    CProductSession& session = app.Services().products;
    CProductEditor editor{app, [](const std::string&) { return false; }};
    CTestSpectra spectra{app};
    CWyvDoc& steel = spectra.Add(TSteel{18.3, 10, 2.5}.Measure());
    std::filesystem::path database;
    std::string data;
};

std::vector<CalibrationGround::TWay> CalibrationGround::Ways() {
    // What is not there to be corrected stays, and costs no calibration.
    const auto correct = [this](auto change) {
        return [this, change] {
            CReferenceEditor reference(session.Database());
            change(reference);
            EXPECT_TRUE(reference.RecomputeIntensities());
            session.OpenXrayDatabase(true);
        };
    };
    const auto edit = [this](auto change) {
        return [this, change] {
            Get("Product").CurrentMethod()->ACCoeffs.fill(0.8);
            CMethodEditor method(app, editor.Solver(), false);
            change(method);
            method.Accept();
        };
    };
    const auto choose = [this](const TElementList& elements) {
        return [this, elements] {
            editor.ChooseElements([&](auto&) { return TElementSelection{"", elements, true}; });
        };
    };
    using TReference = CReferenceEditor;
    return {
        {"coefficient", correct([](TReference& r) { (void)r.SetCoefficients(28, 1.5, 0); }), false},
        {"line out of use", correct([&](TReference& r) { (void)r.SetLineUse(Line("KB1").Xkey, false); }), false},
        {"line's values", correct([&](TReference& r) {
             (void)r.SetLineValues({Line("KA1").Xkey, 7.6f, 0.3});
         }),
         false},
        {"added line", correct([&](TReference& r) {
             (void)r.AddLine("KAx1", {Line("KA1").Xkey, 6.4f, 0.5});
         }),
         false},
        {"deleted line", correct([&](TReference& r) { (void)r.RemoveLine(Line("KB1").Xkey); }), false},
        {"leading series", correct([](TReference& r) { (void)r.SetKlead(42, false); }), false},
        {"compound", correct([](TReference& r) { (void)r.SetCompound(28, "NiO", "Ni1O1"); }), false},
        {"fitted coefficients",
         [this] {
             static constexpr int ROWS[] = {0, 2, 3};
             (void)CCoefficientFitting(app, editor.Solver()).FitCoefficients(ROWS, ROWS);
         },
         false},
        {"more elements", choose({24, 26, 28, 29, 42})},
        {"unit", [this] { editor.SetUnit("ppm"); }},
        {"certified value", [this] { editor.EditCertifiedValue(0, ECertified::Concentration, "3"); }},
        {"certificate", [this] { editor.Paste("Ni\t50\nCr\t1"); }},
        {"deleted sample", [this] { editor.DeleteSample(); }},
        {"no samples", [this] { editor.DeleteAllSamples(); }},
        {"added sample", [this] { editor.AddSamples({{app.Folder() / "Steel 1.wyv"}}); }},
        {"voltage",
         [this] {
             CProductOptions options(Get("Product"));
             options.xray.tube[ECondition::Main].voltage = 30;
             options.Apply(app);
         }},
        {"background",
         [this] {
             CProductOptions options(Get("Product"));
             options.processing.corrections[ECondition::Main].method = EBgSubtract::None;
             options.Apply(app);
         }},
        {"escape and sum peaks",
         [this] {
             CProductOptions options(Get("Product"));
             options.processing.corrections.main.escapeSum = {5, 0, 3, 0}; // far from those of the steel
             options.Apply(app);
             editor.Solve();
             AdjustEscapeAndSumCoefficients(app, steel);
         }},
        {"elements of an imported calibration",
         [this] {
             CProduct& product = Get("Product");
             product.CurrentMethod()->SetEceRegression(BuildEceRegressionFromMethod(product, EEcePurpose::Processing));
             product = Restarted(product); // imported coefficients have few digits
             product.ChangeElements({CR, FE, NI});
             EXPECT_TRUE(product.CurrentMethod()->IsCalibrated());
         }},
        {"no reference sample",
         [this] {
             Get("Product").CurrentMethod()->ACCoeffs.fill(0.8);
             editor.RemoveReferenceSample();
         }},
        {"another reference sample",
         [this] {
             Get("Product").CurrentMethod()->ACCoeffs.fill(0.8);
             editor.SetReferenceSample(app.Folder() / "Steel 5.wyv");
         }},
        {"basis", edit([](CMethodEditor& m) { m.SetBasedOnFpa(false); })},
        {"normalisation", edit([](CMethodEditor& m) {
             m.SetBasedOnFpa(false);
             m.SetNormKind(NORM_GROSS);
         })},
    };
}

TEST_F(CalibrationGround, EveryChangeLeavesTheOldResultOrNoCalibration) {
    static constexpr double SAME = 0.3; // per cent; a calibration on lost ground is off by more
    const CProduct first = Get("Product");
    const CProduct second = Get("Other");
    const TContents before = Analyse("Product").value();
    EXPECT_NEAR(before[0], 18.3, 0.3);

    for (const auto& [name, change, otherStays] : Ways()) {
        SCOPED_TRACE(name);
        session.Database().Close();
        ASSERT_TRUE(ReplaceWholeFile(database, data));
        Get("Product") = first;
        Get("Other") = second;
        ASSERT_TRUE(session.ActivateProduct("Product"));
        editor.OnProductChanged();
        Change(change);

        for (const char* product : {"Product", "Other"}) {
            const TContents after = Analyse(product).value_or(before);
            for (size_t i = 0; i < before.size(); i++)
                EXPECT_NEAR(after[i], before[i], SAME) << product << " " << STEEL_ELEMENTS[i];
        }
        EXPECT_EQ(Analyse("Other").has_value(), otherStays);
        ExpectNothingFromBefore();
    }
}

static int FromEnvironment(const char* variable, int otherwise) {
    bool isSet = false;
    const int value = qEnvironmentVariableIntValue(variable, &isSet);
    return isSet ? value : otherwise;
}

// WYV_RANDOM_SEED and WYV_RANDOM_STEPS give other and longer runs.
TEST_F(CalibrationGround, AfterAnyEditsAProductEqualsOneThatIsMadeAnew) {
    std::mt19937 random(FromEnvironment("WYV_RANDOM_SEED", 1));
    const auto below = [&](size_t count) { return static_cast<int>(random() % count); };
    const auto options = [this](auto change) {
        return [this, change] {
            CProductOptions edited(Get("Product"));
            change(edited);
            edited.Apply(app);
        };
    };
    const auto method = [this](auto change) {
        return [this, change] {
            CMethodEditor edited(app, editor.Solver(), false);
            change(edited);
            edited.Accept();
        };
    };
    std::vector<TWay> ways = Ways();
    const TWay others[] = {
        {"accuracy control", [this] { (void)AdjustACCoefficients(steel); }},
        {"detection", options([&](auto& o) { o.processing.corrections.main.detection = 1 + below(3); })},
        {"separation energy", options([&](auto& o) { o.processing.separationEnergy = 3 + below(4); })},
        {"filter", options([&](auto& o) { o.xray.tube.main.filter = below(2); })},
        {"current", options([&](auto& o) { o.xray.tube.main.current = 10 + below(9); })},
        {"terms", method([&](auto& m) { m.StepMaxTerms(below(3) - 1); })},
        {"regression type", method([](auto& m) { m.SetRegressionType(ERegressionType::OwnTermFirst); })},
        {"allowed term", method([&](auto& m) {
             m.SetAutoTerms(false);
             m.ToggleTerm(below(4), below(4));
         })},
        {"total", method([&](auto& m) { m.SetNormalizeToTotal(below(2)); })},
        {"left-out sample", method([&](auto& m) { m.ToggleSample(m.Product().Samples()[below(5)].Name); })},
        {"all samples", method([](auto& m) { m.UseAllSamples(); })},
        {"window", method([](auto& m) { m.SetIntensityKind(EEceIntensityKind::Window); })},
        {"other element", method([&](auto& m) { m.SelectElement(m.Analytes()[below(m.Analytes().size())]); })},
        {"new method", [&] { editor.NewMethod([&] { return below(2) == 0; }); }},
        {"other method", [this] { editor.SelectMethod(Get("Product").Methods()[0].Name); }},
    };
    ways.insert(ways.end(), std::begin(others), std::end(others));

    const CProduct first = Get("Product");
    std::string steps;
    for (int step = FromEnvironment("WYV_RANDOM_STEPS", 30); step > 0 && !HasFailure(); step--) {
        CProduct& product = Get("Product");
        if (product.Samples().size() < 5)
            product = Contents(first);
        if (!product.FindSample(product.SelectedSample))
            product.SelectedSample = product.Samples().front().Name;
        ASSERT_TRUE(session.ActivateProduct("Product"));
        editor.OnProductChanged();
        const TWay& way = ways[below(ways.size())];
        steps += std::string("\n") + way.name;
        SCOPED_TRACE(steps);
        if (below(4) > 0)
            Solve();
        Change(way.change);
        if (below(2) == 0)
            Solve();
        ExpectNothingFromBefore();
    }
}
