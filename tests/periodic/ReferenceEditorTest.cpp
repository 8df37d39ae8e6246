#include "support/TestSpectra.h"

#include "common/FindBy.h"
#include "periodic/LineFields.h"
#include "periodic/ReferenceEditor.h"
#include "xraydata/Symbols.h"

static constexpr int32_t IRON = 26;

class ReferenceEditor : public testing::Test {
  protected:
    TXrayRecord Line(const char* name, int32_t number = IRON) {
        return FindRecord<TXrayRecord>(*database.Get(), "ANumb = ? AND Line = ?", {number, name}).value();
    }
    std::string Bytes() const { return *ReadWholeFile(database.GetPath()); }

    CTestServices services;
    CReferenceDatabase& database = services.Services().products.Database();
    const std::filesystem::path originals = LineOriginalsPath(database.GetPath());
    CReferenceEditor editor{database};
};

TEST_F(ReferenceEditor, TheFirstValuesAreStoredWithTheFirstChangeAndGoWithTheWayBack) {
    const TLineValues first = ValuesOfLine(Line("KA1"));
    for (const float energy : {6.5f, 6.6f}) {
        ASSERT_TRUE(editor.SetLineValues({first.Xkey, energy, 0.5}));
        EXPECT_EQ(LoadLineOriginals(originals), TLineOriginals{first});
        EXPECT_EQ(Line("KA1").Energy, energy);
        EXPECT_EQ(Line("KA1").Intensity, 50);
    }
    ASSERT_TRUE(editor.RecomputeIntensities());
    const double raised = Line("KB1").NewIntensityUsual;

    CReferenceEditor later(database);
    const CLineFields fields(ValuesOfLine(Line("KA1")), *later.FindLineOriginal(first.Xkey));
    const CLineFields asFirstShown(first, first);
    ASSERT_TRUE(later.SetLineValues(*fields.Read(asFirstShown.EnergyText(), asFirstShown.PercentText())));
    EXPECT_EQ(ValuesOfLine(Line("KA1")), first);
    EXPECT_FALSE(std::filesystem::exists(originals));
    ASSERT_TRUE(later.RecomputeIntensities());
    EXPECT_LT(Line("KB1").NewIntensityUsual, raised * 0.9);
}

TEST_F(ReferenceEditor, ALineStaysAsItIsWhenItsOriginalCannotBeKept) {
    ASSERT_TRUE(ReplaceWholeFile(originals.parent_path(), "a file in the place of the folder"));
    const TLineValues first = ValuesOfLine(Line("KA1"));
    const TStatus status = editor.SetLineValues({first.Xkey, 6.5f, 0.5});
    ASSERT_FALSE(status);
    EXPECT_NE(status.Error().text.find(originals.string()), std::string::npos);
    EXPECT_EQ(ValuesOfLine(Line("KA1")), first);
    EXPECT_FALSE(editor.AreLinesEdited() || editor.FindLineOriginal(first.Xkey));
}

TEST_F(ReferenceEditor, ADatabaseThatRefusesIsReportedAndLeavesNoOriginal) {
    ASSERT_TRUE(database.GetToChange()->Execute("PRAGMA query_only = ON"));
    EXPECT_FALSE(editor.SetLineValues({Line("KA1").Xkey, 6.5f, 0.5}));
    EXPECT_FALSE(editor.SetKlead(IRON, false));
    EXPECT_FALSE(std::filesystem::exists(originals) || editor.AreLinesEdited() || editor.IsChemistryEdited());

    ASSERT_TRUE(database.GetToChange()->Execute("PRAGMA query_only = OFF; DROP TABLE XRays"));
    EXPECT_FALSE(editor.ReadElement(IRON));
}

TEST_F(ReferenceEditor, FieldsThatAreLeftAloneChangeNoByte) {
    const std::string before = Bytes();
    for (int32_t number = 1; number <= ELEMENT_COUNT; ++number) {
        const auto [element, lines] = *editor.ReadElement(number);
        for (const TXrayRecord& line : lines) {
            const CLineFields fields(ValuesOfLine(line), ValuesOfLine(line));
            ASSERT_TRUE(editor.SetLineValues(*fields.Read(fields.EnergyText(), fields.PercentText())));
            ASSERT_TRUE(editor.SetLineUse(line.Xkey, line.Use));
        }
        ASSERT_TRUE(editor.SetCoefficients(number, element->ConcentrationCoeff, element->Stranger));
        ASSERT_TRUE(editor.SetCompound(number, element->AssocPrint, element->AssocGrossFormula));
        ASSERT_TRUE(editor.SetKlead(number, element->Klead));
    }
    ASSERT_TRUE(editor.RecomputeIntensities());
    EXPECT_FALSE(editor.AreLinesEdited() || editor.IsChemistryEdited());
    EXPECT_TRUE(Bytes() == before);
}

TEST_F(ReferenceEditor, ACopyInheritsFromItsLineAndTakesItsOriginalWithItWhenDeleted) {
    const TXrayRecord source = Line("KB1");
    const TResult<int32_t> key = editor.AddLine("KBx1", {source.Xkey, 7.2f, 0.01});
    ASSERT_TRUE(key);
    EXPECT_EQ(ValuesOfLine(Line("KBx1")), (TLineValues{*key, 7.2f, 0.01}));
    EXPECT_EQ(Line("KBx1").Edge, "K");
    EXPECT_EQ(ValuesOfLine(Line("KB1")), ValuesOfLine(source));
    EXPECT_FALSE(std::filesystem::exists(originals));

    ASSERT_TRUE(editor.SetLineValues({*key, 7.3f, 0.01}));
    ASSERT_TRUE(editor.RemoveLine(*key));
    EXPECT_FALSE(FindBy(editor.ReadElement(IRON)->lines, &TXrayRecord::Xkey, *key));
    EXPECT_FALSE(std::filesystem::exists(originals));
}

TEST_F(ReferenceEditor, AFormulaMustSuitItsElement) {
    for (const char* formula : {"", " ", "Al2O3", "FeO", "Fe1Pu1", "Fe0", "Xy1"})
        EXPECT_FALSE(editor.SetCompound(IRON, "rust", formula)) << formula;
    EXPECT_FALSE(editor.IsChemistryEdited());
    ASSERT_TRUE(editor.SetCompound(IRON, "rust", "Fe2O3"));
    const auto data = database.GetXrayData();
    ASSERT_TRUE(data);
    EXPECT_NEAR(FindBy((*data)->Associations, &TElementAssociation::Master, IRON)->Factor, 0.43, 0.005);
}

TEST_F(ReferenceEditor, SamplesAreStillAnalysedWithUnusualFormulas) {
    CProductSession& products = services.Services().products;
    products.Registry().ActiveProduct()->Settings().SetFlag(ESetting::AssocInvolve, true);
    CTestSpectra spectra(services);
    CShownResult& result = spectra.Measure("Fe 70 Ni 30").ShownResult();
    const struct {
        const char* what;
        int32_t number;
        const char* formula;
    } cases[] = {{"oxygen twice", IRON, "Fe1O1O1H1"},
                 {"its own element twice", IRON, "Fe1O1Fe2O3"},
                 {"iron in the compound of an element that is not analysed", 74, "Fe1W1O4"}};
    for (const auto& [what, number, formula] : cases) {
        ASSERT_TRUE(editor.SetCompound(number, "mineral", formula)) << what;
        ASSERT_TRUE(products.OpenXrayDatabase(true)) << what;
        result.Hide();
        EXPECT_TRUE(result.ToggleResult(EResultKind::MarkedElements, false)) << what;
    }
}

// An analysis may well fail with such data, but it returns, and the periodic table can undo the slip.
TEST_F(ReferenceEditor, NoNumberThatTheFieldsTakeKeepsTheDataFromLoading) {
    CTestSpectra spectra(services);
    CWyvDoc& document = spectra.Measure("Fe 70 Ni 30");
    const TLineValues first = ValuesOfLine(Line("KA1"));
    const CLineFields fields(first, first);
    const auto expectUsable = [&](const std::string& what) {
        (void)editor.RecomputeIntensities();
        ASSERT_TRUE(database.GetXrayData() && editor.ReadElement(IRON)) << what;
        document.ShownResult().Hide();
        document.ShownResult().ToggleResult(EResultKind::MarkedElements, false);
    };
    for (const int32_t way : {I_FROM_P_MAIN_LINE, I_FROM_P_MODEL}) {
        ASSERT_TRUE(database.GetToChange()->Execute(
            SafeFormat("UPDATE [Chemical Properties] SET I_from_P = '%s' WHERE AtNumb = 26", IFromPName(way))));
        for (const std::string text : {"0", "1e-307", "1e-30", "3e38"})
            for (const auto& values :
                 {fields.Read(text, fields.PercentText()), fields.Read(fields.EnergyText(), text)}) {
                ASSERT_TRUE(values && editor.SetLineValues(*values)) << text;
                expectUsable(text);
            }
    }
    ASSERT_TRUE(editor.SetLineValues(first));
    for (const double value : {0.0, 1e-300, 1e308})
        for (const int32_t number : {LIGHT_BALANCE, IRON}) {
            ASSERT_TRUE(editor.SetCoefficients(number, value, value));
            document.MarkElements({LIGHT_BALANCE, IRON, 28});
            expectUsable(SafeFormat("%g", value));
        }
}

TEST(LineFields, TakeOnlyWhatTheDatabaseCanHold) {
    const TLineValues stored{10, 6.40391f, 0.58123456};
    CLineFields fields(stored, {10, 6.30001f, 0.50000012});
    for (const char* text : {"", "abc", "-1", "1e39", "inf", "nan", "6,4"})
        EXPECT_FALSE(fields.ReadEnergy(text) || fields.ReadProbability(text)) << text;
    EXPECT_EQ(fields.Read(" 2 ", "58.1235"), (TLineValues{10, 2, stored.NewProbability}));
    EXPECT_EQ(fields.Read("6.4039", "25"), (TLineValues{10, stored.Energy, 0.25}));
    EXPECT_FALSE(fields.ShowsOriginal("6.3", "50.001"));
    EXPECT_TRUE(fields.ShowsOriginal("6.30002", "50"));

    fields.Restore();
    EXPECT_EQ(fields.Read(fields.EnergyText(), fields.PercentText()), (TLineValues{10, 6.30001f, 0.50000012}));
}

TEST(LineNames, CopiesAreNumberedBehindAnX) {
    const std::vector<TXrayRecord> lines{{.Line = "KA1"}, {.Line = "kaX1"}, {.Line = "KAx3"}};
    for (const auto& [name, copy] : {std::pair("KA1", "KAx2"), {"KAx3", "KAx2"}, {"LB10", "LBx1"}, {"LL", "LLx1"}})
        EXPECT_EQ(NewLineName(name, lines), copy);
}
