#include "Steels.h"

#include "support/Elements.h"
#include "support/TestSpectra.h"

#include "options/ProductOptions.h"
#include "periodic/ReferenceEditor.h"
#include "products/Ids.h"
#include "regression/CoefficientFitting.h"
#include "regression/Ids.h"
#include "regression/MethodEditor.h"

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

    const TXrayRecord Line(const char* name) {
        return FindRecord<TXrayRecord>(*session.Database().Get(), "ANumb = 28 AND Line = ?", {name}).value();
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

TEST_F(CalibrationGround, EveryChangeLeavesTheOldResultOrNoCalibration) {
    static constexpr double SAME = 0.3; // per cent; a calibration on lost ground is off by more
    const CProduct first = Get("Product");
    const CProduct second = Get("Other");
    const TContents before = Analyse("Product").value();
    EXPECT_NEAR(before[0], 18.3, 0.3);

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
    const struct {
        const char* name;
        std::function<void()> change;
        bool otherStays = true;
    } ways[] = {
        {"coefficient", correct([](TReference& r) { EXPECT_TRUE(r.SetCoefficients(28, 1.5, 0)); }), false},
        {"line out of use", correct([&](TReference& r) { EXPECT_TRUE(r.SetLineUse(Line("KB1").Xkey, false)); }), false},
        {"line's values", correct([&](TReference& r) {
             EXPECT_TRUE(r.SetLineValues({Line("KA1").Xkey, 7.6f, 0.3}));
         }),
         false},
        {"added line", correct([&](TReference& r) {
             EXPECT_TRUE(r.AddLine("KAx1", {Line("KA1").Xkey, 6.4f, 0.5}));
         }),
         false},
        {"deleted line", correct([&](TReference& r) { EXPECT_TRUE(r.RemoveLine(Line("KB1").Xkey)); }), false},
        {"leading series", correct([](TReference& r) { EXPECT_TRUE(r.SetKlead(42, false)); }), false},
        {"compound", correct([](TReference& r) { EXPECT_TRUE(r.SetCompound(28, "NiO", "Ni1O1")); }), false},
        {"fitted coefficients",
         [this] {
             static constexpr int ROWS[] = {0, 2, 3};
             EXPECT_TRUE(CCoefficientFitting(app, editor.Solver()).FitCoefficients(ROWS, ROWS));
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
    for (const auto& [name, change, otherStays] : ways) {
        SCOPED_TRACE(name);
        session.Database().Close();
        ASSERT_TRUE(ReplaceWholeFile(database, data));
        Get("Product") = first;
        Get("Other") = second;
        ASSERT_TRUE(session.ActivateProduct("Product"));
        editor.OnProductChanged();
        questions.answers = {{IDS_ASK_CHANGE_UNIT, {EAnswer::Yes}},
                             {IDS_ASK_DELETE_SAMPLE, {EAnswer::Yes}},
                             {IDS_ASK_DELETE_ALL_SAMPLES, {EAnswer::Yes}},
                             {IDS_ASK_REPLACE_SAMPLE, {EAnswer::Yes}},
                             {IDS_ASK_DISCARD_CALIBRATIONS, {EAnswer::Ok}}};
        change();
        questions.answers.clear();

        for (const char* product : {"Product", "Other"}) {
            const TContents after = Analyse(product).value_or(before);
            for (size_t i = 0; i < before.size(); i++)
                EXPECT_NEAR(after[i], before[i], SAME) << product << " " << STEEL_ELEMENTS[i];
        }
        EXPECT_EQ(Analyse("Other").has_value(), otherStays);
    }
}
