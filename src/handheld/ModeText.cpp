#include "handheld/ModeText.h"

#include "common/ExponentText.h"
#include "common/Numbers.h"
#include "common/TextSearch.h"
#include "handheld/ModeList.h"
#include "platform/Text.h"
#include "profile/ProfileAccess.h"
#include "spectrum/SpectrumOperations.h"
#include "xraydata/Symbols.h"

namespace {

// Lines "name=value" in sections "[path]".
class CSettingsText {
  public:
    void Section(const std::string& path) {
        Line("");
        Line("[" + path + "]");
    }
    void Text(const std::string& name, std::string_view text) { Line(name + "=" + std::string(text)); }
    void Value(const std::string& name, bool flag) { Text(name, BoolToText(flag)); }
    void Value(const std::string& name, int number) { Text(name, std::to_string(number)); }
    void Value(const std::string& name, double number) { Text(name, FormatDoubleTrimmed(number)); }

    template<class TKeys, class TRecord>
    void Values(const TKeys& keys, const TRecord& record) {
        for (const auto& key : keys)
            Value(key.name, record.*key.member);
    }

    // Without a file the value is empty.
    void File(const std::string& name, const std::string& file, bool exists = true) {
        Text(name, exists ? ".\\" + file : "");
    }

    void ElementsIfAny(const std::string& name, const TElementList& elements) {
        if (!elements.empty())
            Text(name, FormatElementList(elements));
    }

    void Cell(int32_t inputA, int32_t inputB, double value) {
        constexpr int DECIMALS = 4;
        Text(FormatEceCellName(inputA, inputB), FormatWithLongExponent(value, DECIMALS));
    }

    std::string Whole() const { return ReplaceAllNoCase(m_text, "|", "¶"); }

  private:
    // A line end within a name or value would begin another one.
    void Line(std::string line) {
        std::ranges::replace_if(
            line, [](char byte) { return byte == '\r' || byte == '\n'; }, ' ');
        m_text += line + "\r\n";
    }

    std::string m_text;
};

} // namespace

static void WriteCorrections(CSettingsText& text, const TModeSettings& mode) {
    const TBaroCorrection& baro = mode.processing.baroCorrection;
    if (baro.Apply)
        text.Value("BaroCorr.Apply", true);
    if (baro.Pressure && !(baro.DontUploadPressure && IsBarometerPresent(mode.profile)))
        text.Value("BaroCorr.Pressure", *baro.Pressure);

    for (const TAcidEtchMetal& metal : mode.processing.acidEtch) {
        if (metal.Element == 0)
            break;
        const std::string prefix = SafeFormat("Special.%sEtchCorrection.", ElementSymbol(metal.Element));
        text.Value(prefix + "Use", metal.Use);
        for (const TAcidEtchRange& range : metal.Ranges) {
            if (range.Name.empty())
                break;
            const std::string name = prefix + ReplaceAllNoCase(range.Name, "=", "");
            text.Value(name + ".From.Min", range.From.Min);
            text.Value(name + ".From.Max", range.From.Max);
            text.Value(name + ".To.Min", range.To.Min);
            text.Value(name + ".To.Max", range.To.Max);
        }
    }
}

static void WriteOutput(CSettingsText& text, const TReportOutputSettings& output) {
    text.Text("Print.Unit", output.settingsUnit);
    text.Value("Print.Decimals", output.reportPrecision);
    text.Values(PRECISION_KEYS, output);
    text.Value("Print.HideBelow", output.hideBelow);
    text.Value("Print.ScaleOtherAfterHide", output.scaleOthersAfterHide);
    text.ElementsIfAny("Print.FixedElements", output.fixedElements);
    if (!output.fixedElements.empty())
        text.Values(FIXED_ELEMENT_KEYS, output);
    text.Value("Print.ShowNotFound", output.printDetectionLimits);
    text.ElementsIfAny("Print.HideElements", output.hiddenElements);
    text.Value("Print.HideBadFit", true);
}

static void WriteUserFields(CSettingsText& text, const std::vector<TUserField>& fields) {
    std::string section;
    for (const TStoredUserFieldValue& value : StoredUserFields({.fields = fields})) {
        if (value.section != section)
            text.Section(section = value.section);
        text.Text(value.key, value.value);
    }
}

static void WriteProcessing(CSettingsText& text, const TModeSettings& mode, ECondition condition) {
    const TProcessingSettings& processing = mode.processing;
    const TPeakSearchParams& search = processing.peakSearch;
    const TProcessingConditionSettings& own = processing.For(condition);
    text.Value("FPA.IntermCalAdj", processing.adjustCalibration);
    text.Value("FPA.FinalCalAdj", processing.adjustCalibration);
    text.Values(PEAK_SEARCH_KEYS, search);
    if (search.minPeakIntensity == 0 && search.peakVsBackground == 0)
        text.Value("FPA.HighSensitivity", true);
    text.Value("FPA.FullArtefacts", search.fullArtefacts);
    text.Value("BgDetectionParam", own.backgroundDetection);
    if (own.altBackground.Use) {
        text.Value("FPA.AltBg.Use", true);
        text.Values(ALT_BACKGROUND_KEYS, own.altBackground);
    }
    if (mode.lightBalanceAtomic)
        text.Value("LE.MinFraction", processing.leMinFraction);
    if (processing.goldPlating.detect) {
        text.Value("AuPlating.Detection", true);
        text.Values(PLATING_KEYS, processing.goldPlating);
    }
}

static void WriteBranch(CSettingsText& text, const TModeSettings& mode, const TModePass& pass, int number) {
    text.File("DBAdjustment", SafeFormat(MODE_ADJUSTMENT_FILE, number));
    text.File("IntensityDeduction", MODE_DEDUCTION_FILE, !mode.processing.spuriousIntensities.empty());
    text.Text("Elements", FormatElementList(pass.elements));
    text.ElementsIfAny("LinkElements", pass.linkElements);
    text.ElementsIfAny("CalAdjElements", mode.processing.For(pass.condition).calibrationElements);
    if (mode.lightBalanceAtomic) {
        text.Value("LE.Pass", 1);
        text.Value("LE.Atomic", *mode.lightBalanceAtomic);
    }
    if (const TCustomBgNorm& norm = pass.backgroundNorm; norm.kind != ESpectrumNormalization::NotSet) {
        text.File("CustomBg.Spectrum", SafeFormat(MODE_BACKGROUND_FILE, number), pass.background != nullptr);
        text.Text("CustomBg.Norm.By", SpectrumNormalizationName(norm.kind));
        if (norm.kind == ESpectrumNormalization::Window) {
            text.Value("CustomBg.Norm.MinEnergy", norm.minEnergy);
            text.Value("CustomBg.Norm.MaxEnergy", norm.maxEnergy);
        }
    }
    if (!mode.workStd.sampleName.empty())
        text.Text("Work.Std.SampleName", mode.workStd.sampleName);
}

static void WriteRegime(CSettingsText& text, const TModePassRegime& regime, int number) {
    text.Text("XRayRegime", "Custom");
    text.Value("DppSlot", regime.slot);
    text.Value("Task", regime.task);
    text.Value("Filter", regime.filter);
    text.Value("Voltage", regime.voltage);
    text.File("DB", SafeFormat(MODE_DATA_FILE, number));
    const TLowCountRates& rates = regime.lowCountRates;
    text.Value("Work.LowCR.CollimatorSpecific", rates.collimatorSpecific);
    for (int index = 0; rates.collimatorSpecific && index < PROFILE_SLOTS; index++)
        if (rates.byCollimator[index] > 0)
            text.Value(SafeFormat("Work.LowCR.C%d", index + 1), rates.byCollimator[index]);
    text.Value("Work.LowCR", rates.rate);
    text.Text("CalibrRegime", regime.calibrRegime);
    text.Value("Current", regime.current);
    text.Text("Stab.Do", regime.stabilisation.on ? "InCountRate" : "No");
    if (regime.stabilisation.on) {
        text.Value("Stab.Min", regime.stabilisation.minimum);
        text.Value("Stab.Max", regime.stabilisation.maximum);
        text.Value("Stab.MaxDuration", regime.stabilisation.maxDuration);
    }
    text.Value("Duration", regime.duration);
}

static void WriteAnalyteInput(CSettingsText& text, const TEceAnalyte& analyte) {
    text.Text("Intensity.From", EceIntensityKindText(analyte.IntensityFrom));
    if (IntensityKindUsesWindow(analyte.IntensityFrom)) {
        text.Value("Intensity.MinEnergy", analyte.IntensityMinEnergy);
        text.Value("Intensity.MaxEnergy", analyte.IntensityMaxEnergy);
    }
    text.Text("Normalize.By", EceNormalizationText(analyte.NormalizeBy));
    if (EceNormUsesEnergyWindow(analyte.NormalizeBy)) {
        text.Value("Normalize.MinEnergy", analyte.NormalizeMinEnergy);
        text.Value("Normalize.MaxEnergy", analyte.NormalizeMaxEnergy);
    }
}

static void WriteModeRegressionSection(CSettingsText& text, const TEceRegression& regression, const std::string& path) {
    text.Section(path);
    text.Text("Input", EceInputText(regression.Input));
    if (regression.NormalizeTo > 0)
        text.Value("Normalize.To", regression.NormalizeTo);
    else
        text.Text("Normalize.To", "");
    text.Text("Unit", regression.Unit);
    for (const TEceAnalyte& analyte : regression.Analytes) {
        const std::string analytePath = path + "\\" + ElementSymbol(analyte.AtomicNumber);
        text.Section(analytePath);
        if (!regression.UsesFpaOutput())
            WriteAnalyteInput(text, analyte);
        if (!analyte.Cells.empty())
            text.Section(analytePath + "\\Coeffs");
        for (const TEceCell& cell : analyte.Cells)
            text.Cell(cell.InputA, cell.InputB, cell.Coeff);
    }
}

static void WritePass(CSettingsText& text, const TModeSettings& mode, const TModePass& pass, int number) {
    const std::string branch = SafeFormat("Pass%d\\%s", number, DEFAULT_BRANCH);
    text.Section(SafeFormat("Pass%d", number));
    WriteProcessing(text, mode, pass.condition);
    text.Section(branch);
    WriteBranch(text, mode, pass, number);
    text.Section(branch + "\\Regime");
    WriteRegime(text, pass.regime, number);

    if (mode.processing.associations.Involve)
        text.Section(branch + "\\ExtraElements");
    for (const TElementAssociation& extra : pass.extraElements)
        text.Text(SafeFormat("(%s,%s)", ElementSymbol(extra.AtomicNumber), ElementSymbol(extra.Master)),
                  SafeFormat("%.6f", extra.Factor));

    if (!mode.workStd.elements.empty()) {
        text.Section(branch + "\\Work.Std.Intensities");
        for (const TElementValuePair& element : mode.workStd.elements)
            text.Cell(element.number, 0, element.value);
        text.Section(branch + "\\Work.Std.Multipliers");
        for (const TElementValuePair& element : mode.workStd.elements)
            text.Cell(element.number, 0, element.secondValue);
    }
    if (mode.regression)
        WriteModeRegressionSection(text, *mode.regression, branch + "\\Regression");
}

std::string FormatModeSettings(const TModeSettings& mode, std::string_view language, bool withSampleFiles) {
    CSettingsText text;
    if (!EqualNoCase(language, "EN"))
        text.Text("EN.Title", mode.title);
    text.Text(std::string(language) + ".Title", mode.title);
    text.Value("NumberOfPasses", static_cast<int>(mode.passes.size()));
    if (GetProfileCollimator(mode.profile, mode.collimator))
        text.Value("Collimator", mode.collimator);
    WriteCorrections(text, mode);
    if (const TAssocSettings& associations = mode.processing.associations; associations.Involve)
        text.Value("IncludeAssociatedToMaster", associations.AddToMaster);
    WriteOutput(text, mode.output);
    if (withSampleFiles) {
        text.File("RegreCurveRecalcAlloys", MODE_ALLOYS_FILE);
        text.File("RegreCurveRecalcSamples", MODE_SAMPLES_FILE);
        text.Value("RegreCurveRecalcDuration", 0);
    }
    WriteUserFields(text, mode.userFields.fields);
    for (int number = 0; const TModePass& pass : mode.passes)
        WritePass(text, mode, pass, ++number);

    if (!mode.output.hideElementsBelow.empty())
        text.Section("Print.HideElementsBelow");
    for (const auto& [element, limit] : mode.output.hideElementsBelow)
        text.Value(ElementSymbol(element), limit);
    if (!mode.substitutes.empty())
        text.Section("Print.Substitute");
    for (const auto& [element, substitute] : mode.substitutes)
        text.Text(ElementSymbol(element), substitute);
    return text.Whole();
}
