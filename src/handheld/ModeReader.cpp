#include "handheld/ModeReader.h"

#include "analysis/AnalysisTask.h"
#include "analysis/Ids.h"
#include "common/FindBy.h"
#include "common/Ids.h"
#include "common/Numbers.h"
#include "common/Paths.h"
#include "common/TextSearch.h"
#include "handheld/CommandSet.h"
#include "handheld/Ids.h"
#include "handheld/ModeValues.h"
#include "platform/Resources.h"
#include "profile/ProfileAccess.h"
#include "spectrum/SpectrumFile.h"
#include "spectrum/SpectrumOperations.h"
#include "xraydata/Symbols.h"

#include <set>

namespace fs = std::filesystem;

static constexpr int MOST_PASSES = 2;
static constexpr int MOST_USER_FIELDS = 10;
static constexpr int BRANCH_LEVELS = 3; // down to "Regression\\Fe\\Coeffs"
static constexpr size_t LONGEST_UNIT = 31;
static constexpr size_t LONGEST_RANGE_NAME = 11;
static constexpr size_t LONGEST_SUBSTITUTE = 127;

// Corrections that only the handheld makes: the value that switches one on, and its note.
using TOwnCorrection = std::pair<const char*, const char*>;

static constexpr TOwnCorrection REMOVALS[] = {
    {"Special.RemovePtFromAu", "\n* Auto-removing Pt from Au"},
    {"Special.RemoveWFromAu", "\n* Auto-removing W from Au"},
    {"Special.RemoveAuFromPt", "\n* Auto-removing Au from Pt"},
    {"Special.RemoveCoFromFe", "\n* Auto-removing Co from Fe"},
    {"Special.RemoveSiFromW", "\n* Auto-removing Si from W"},
};

// What the desktop has once for both passes.
static constexpr std::pair<bool (*)(const TProcessingSettings&, const TProcessingSettings&), const char*>
    COMMON_SETTINGS[] = {
        {[](const auto& a, const auto& b) { return a.adjustCalibration == b.adjustCalibration; },
         "\n* Calibration adjustment in only one of the passes"},
        {[](const auto& a, const auto& b) { return a.peakSearch == b.peakSearch; },
         "\n* Different peak settings in the first pass"},
        {[](const auto& a, const auto& b) { return a.leMinFraction == b.leMinFraction; },
         "\n* A different limit for the light elements in the first pass"},
        {[](const auto& a, const auto& b) { return a.goldPlating == b.goldPlating; },
         "\n* Different settings for gold plating in the first pass"},
};

static constexpr TOwnCorrection STEEL_CORRECTIONS[] = {
    {"Special.SteelLowMn.MaxConc", "\n* Special low Mn regression for steels"},
    {"Special.SteelLowNi.MaxConc", "\n* Special low Ni processing for steels"},
};

namespace {

class CModeReader {
  public:
    CModeReader(const CHandheldConnection& handheld, const THandheldDataSet& dataSet,
                const TModeImportSelection& selection)
        : m_handheld(handheld), m_selection(selection), m_values(handheld.Device(), dataSet) {}

    TResult<THandheldModeImport> Read();

  private:
    std::string PassItem(size_t pass) const { return JoinDevicePath(m_key.item, SafeFormat("Pass%d", pass + 1)); }
    std::optional<THandheldKey> OptionalKey(const char* name, int levels = 0);

    std::vector<THandheldKey> ReadBranches();
    void ReadCollimator();
    void ReadBaroCorrection();
    void ReadAcidEtch();
    void ReadOutput();
    void ReadUserFields();
    void ReadPass(size_t index, const THandheldKey& branch);
    void ReadLayeredValues(const THandheldKey& branch, const THandheldKey& pass, TProcessingConditionSettings& own);
    void ReadBackground(const THandheldKey& branch, TModePass& pass);
    void ReadDeductions(const THandheldKey& branch);
    void ReadWorkStd(const THandheldKey& branch);
    void ReadSubstitutes();
    void LoadDataSets();
    std::string CollectNotes() const;

    const CHandheldConnection& m_handheld;
    const TModeImportSelection& m_selection;
    CModeValues m_values;
    THandheldKey m_key; // of the mode, without those below it
    TModeSettings m_mode;
    TProcessingSettings m_firstPass; // what ReadLayeredValues has found for it
};

} // namespace

std::optional<THandheldKey> CModeReader::OptionalKey(const char* name, int levels) {
    return m_values.OptionalKey(JoinDevicePath(m_key.item, name), levels);
}

// One for each pass that the mode runs.
std::vector<THandheldKey> CModeReader::ReadBranches() {
    const int32_t count = m_key.Integer("NumberOfPasses").value_or(0);
    m_values.Require(count > 0, m_key, "NumberOfPasses");
    std::vector<THandheldKey> branches;
    for (int pass = 0; pass < std::min(count, MOST_PASSES); pass++) {
        branches.push_back(
            m_values.Key(JoinDevicePath(PassItem(pass), m_selection.SelectionBranch(pass)), BRANCH_LEVELS));
        if (branches.back().Flag("StopHere"))
            return branches;
    }
    if (count > MOST_PASSES)
        m_values.Fail(MakeError(IDS_MODE_HAS_TOO_MANY_PASSES));
    return branches;
}

void CModeReader::ReadCollimator() {
    static constexpr std::pair<const char*, EPickCollimator> PICKS[] = {{"", EPickCollimator::First},
                                                                        {"0", EPickCollimator::First},
                                                                        {"min", EPickCollimator::SmallestHole},
                                                                        {"max", EPickCollimator::LargestHole}};
    for (const auto& [text, pick] : PICKS)
        if (EqualNoCase(m_key.Text("Collimator"), text)) {
            m_mode.collimator = PickProfileCollimator(m_mode.profile, pick);
            return;
        }
    m_mode.collimator = m_key.Integer("Collimator").value_or(0);
    m_values.Require(GetProfileCollimator(m_mode.profile, m_mode.collimator), m_key, "Collimator");
}

// A handheld with a barometer measures the pressure itself. The desktop takes today's, and never sends it back.
void CModeReader::ReadBaroCorrection() {
    TBaroCorrection& baro = m_mode.processing.baroCorrection;
    baro = {m_key.Flag("BaroCorr.Apply"), m_key.Number("BaroCorr.Pressure")};
    if (m_values.Status() && baro.Apply && !baro.Pressure && IsBarometerPresent(m_mode.profile)) {
        baro.Pressure = m_values.Take(ReadHandheldPressure(m_handheld));
        baro.DontUploadPressure = true;
    }
}

// The metal and the range of a name like "Special.AuEtchCorrection.585.From.Min".
static std::optional<std::pair<int32_t, std::string>> ParseEtchRangeName(std::string_view name) {
    static constexpr std::string_view START = "Special.", MIDDLE = "EtchCorrection.", END = ".From.Min";
    const size_t middle = FindNoCase(name, MIDDLE, START.size());
    if (FindNoCase(name, START) != 0 || middle == std::string::npos)
        return std::nullopt;
    const size_t range = middle + MIDDLE.size();
    const size_t end = FindNoCase(name, END, range);
    const int32_t metal = ElementFromSymbol(name.substr(START.size(), middle - START.size()));
    if (end == std::string::npos || metal <= 0)
        return std::nullopt;
    return std::pair(metal, std::string(name.substr(range, end - range)));
}

void CModeReader::ReadAcidEtch() {
    std::set<std::pair<int32_t, std::string>> ranges;
    for (const THandheldKey::TValue& value : m_key.values)
        if (const auto range = ParseEtchRangeName(value.name))
            ranges.insert(*range);

    TAcidEtchCorrections& metals = m_mode.processing.acidEtch;
    for (const auto& [metal, range] : ranges) {
        const std::string prefix = SafeFormat("Special.%sEtchCorrection.", ElementSymbol(metal));
        if (metals.empty() || metals.back().Element != metal)
            metals.push_back({metal, m_key.Flag(prefix + "Use")});
        const auto limits = [&, name = prefix + range](const char* side) {
            return TAcidEtchRange::TLimits{m_key.Number(name + side + ".Min").value_or(0),
                                           m_key.Number(name + side + ".Max").value_or(0)};
        };
        metals.back().Ranges.push_back({CutText(range, LONGEST_RANGE_NAME), limits(".From"), limits(".To")});
        if (metals.size() > ACID_ETCH_METALS)
            return m_values.Fail(
                {ERROR_OWN_TEXT,
                 "EtchCorrection: " + SafeFormat(LoadText(IDS_MODE_HAS_TOO_MANY_METALS), ACID_ETCH_METALS)});
        if (metals.back().Ranges.size() > ACID_ETCH_RANGES)
            return m_values.Fail(
                {ERROR_OWN_TEXT, SafeFormat("%sEtchCorrection: %s", ElementSymbol(metal),
                                            SafeFormat(LoadText(IDS_MODE_HAS_TOO_MANY_RANGES), ACID_ETCH_RANGES))});
    }
}

void CModeReader::ReadOutput() {
    TReportOutputSettings& output = m_mode.output;
    const std::string unit = CutText(m_key.Text("Print.Unit"), LONGEST_UNIT);
    output.settingsUnit = unit.empty() ? "%" : unit;
    output.reportPrecision = m_key.Integer("Print.Decimals").value_or(3);
    for (const auto& key : PRECISION_KEYS)
        output.*key.member = m_key.Flag(key.name, key.otherwise);
    for (const auto& key : FIXED_ELEMENT_KEYS)
        output.*key.member = m_key.Flag(key.name, key.otherwise);
    output.hideBelow = m_key.Number("Print.HideBelow").value_or(0);
    output.scaleOthersAfterHide = m_key.Flag("Print.ScaleOtherAfterHide");
    output.printDetectionLimits = m_key.Flag("Print.ShowNotFound");
    output.fixedElements = ParseElementList(m_key.Text("Print.FixedElements")).value_or(TElementList());
    output.hiddenElements = ParseElementList(m_key.Text("Print.HideElements")).value_or(TElementList());

    const THandheldKey limits = OptionalKey("Print.HideElementsBelow").value_or(THandheldKey());
    for (const THandheldKey::TValue& value : limits.values) {
        const int32_t element = m_values.Element(limits, value.name);
        if (const double limit = m_values.Number(limits, value.name); limit > 0)
            output.hideElementsBelow[element] = limit;
    }
}

void CModeReader::ReadUserFields() {
    const THandheldKey fields = OptionalKey("UserFields", 1).value_or(THandheldKey());
    for (int number = 1; number <= std::min(fields.Integer("NumberOfFields").value_or(0), MOST_USER_FIELDS); number++) {
        const THandheldKey key = m_values.SubKey(fields, SafeFormat("Field%d", number));
        m_values.Require(!key.Text("Name").empty(), key, "Name");
        m_values.Require(key.Text("Type").empty() || ParseUserFieldType(key.Text("Type")), key, "Type");
        m_mode.userFields.fields.push_back(ReadUserField([&](const char* name) { return key.Text(name); }));
    }
}

// The branch has the last word on these values, then the pass. The desktop has most of them once: the last pass's.
void CModeReader::ReadLayeredValues(const THandheldKey& branch, const THandheldKey& pass,
                                    TProcessingConditionSettings& own) {
    const auto layer = [&](const char* name) -> const THandheldKey& { return branch.FindText(name) ? branch : pass; };
    const auto flag = [&](const char* name, bool otherwise = false) { return layer(name).Flag(name, otherwise); };
    const auto number = [&](const char* name, double otherwise) {
        return layer(name).FindText(name) ? m_values.Number(layer(name), name) : otherwise;
    };
    const auto numbers = [&](const auto& keys, auto& record) {
        for (const auto& key : keys)
            record.*key.member = number(key.name, key.otherwise);
    };

    TProcessingSettings& processing = m_mode.processing;
    processing.adjustCalibration = flag("FPA.IntermCalAdj", true) || flag("FPA.FinalCalAdj", true);
    numbers(PEAK_SEARCH_KEYS, processing.peakSearch);
    if (flag("FPA.HighSensitivity"))
        processing.peakSearch.peakVsBackground = processing.peakSearch.minPeakIntensity = 0;
    processing.peakSearch.fullArtefacts = flag("FPA.FullArtefacts");
    own.backgroundDetection = number("BgDetectionParam", 3);
    own.altBackground.Use = flag("FPA.AltBg.Use");
    numbers(ALT_BACKGROUND_KEYS, own.altBackground);
    processing.leMinFraction = number("LE.MinFraction", -1);
    processing.goldPlating = {.detect = flag("AuPlating.Detection")};
    if (processing.goldPlating.detect)
        numbers(PLATING_KEYS, processing.goldPlating);
}

void CModeReader::ReadBackground(const THandheldKey& branch, TModePass& pass) {
    using enum ESpectrumNormalization;
    const std::string kind = branch.Text("CustomBg.Norm.By");
    TCustomBgNorm& norm = pass.backgroundNorm;
    norm.kind = SpectrumNormalizationFromText(kind);
    m_values.Require(kind.empty() || norm.kind != NotSet, branch, "CustomBg.Norm.By");
    if (norm.kind == NotSet || norm.kind == NoReference)
        return;
    if (norm.kind == Window) {
        norm.minEnergy = m_values.Number(branch, "CustomBg.Norm.MinEnergy");
        norm.maxEnergy = m_values.Number(branch, "CustomBg.Norm.MaxEnergy");
    }
    const std::string reference = m_values.Text(branch, "CustomBg.Spectrum");
    const fs::path file = m_values.File(branch, "CustomBg.Spectrum", m_key.item);
    if (!m_values.Status())
        return;
    const TResult<TStoredSpectrum> stored = LoadSpectrumFile(file);
    if (!stored)
        return m_values.Fail(MakeError(IDS_FILE_NOT_READ, reference, stored.Error().text));
    pass.background = std::make_shared<const TSpectrum>(stored->spectrum);
    pass.backgroundName = reference.substr(reference.rfind('\\') + 1);
}

void CModeReader::ReadDeductions(const THandheldKey& branch) {
    const fs::path file = m_values.File(branch, "IntensityDeduction", m_key.item);
    if (file.empty())
        return;
    TElementValueEntries& deductions = m_mode.processing.spuriousIntensities;
    if (const TListStatus read = ReadElementValues(deductions, file); !read)
        m_values.Fail(MakeError(read.badLine < 0 ? IDS_ELEMENT_PARAMETERS_NOT_OPENED : IDS_ELEMENT_PARAMETERS_BAD_LINE,
                                branch.Text("IntensityDeduction"), read.badLine));
    deductions.resize(std::min(deductions.size(), ELEMENT_LIST_LIMIT));
}

void CModeReader::ReadWorkStd(const THandheldKey& branch) {
    TModeWorkStd& reference = m_mode.workStd;
    reference.sampleName = branch.FindText("Work.Std.SampleName").value_or(reference.sampleName);
    const THandheldKey* intensities = branch.FindKey("Work.Std.Intensities");
    const THandheldKey* multipliersKey = branch.FindKey("Work.Std.Multipliers");
    if (!intensities || !multipliersKey)
        return;
    const std::vector<TEceCell> multipliers = m_values.Cells(*multipliersKey);
    for (const TEceCell& cell : m_values.Cells(*intensities)) {
        if ((cell.InputA == 0) == (cell.InputB == 0))
            continue;
        const TEceCell* multiplier = FindEceCell(multipliers, cell.InputA, cell.InputB);
        const TElementValuePair entry{cell.InputA + cell.InputB, cell.Coeff, multiplier ? multiplier->Coeff : 1};
        if (TElementValuePair* earlier = FindBy(reference.elements, &TElementValuePair::number, entry.number))
            *earlier = entry;
        else
            reference.elements.push_back(entry);
    }
}

void CModeReader::ReadPass(size_t index, const THandheldKey& branch) {
    TModePass& pass = m_mode.passes[index];
    pass.condition = static_cast<ECondition>(index);
    TProcessingConditionSettings& own = m_mode.processing.conditions[index];
    ReadLayeredValues(branch, m_values.Key(PassItem(index), 0), own);
    if (index == 0)
        m_firstPass = m_mode.processing;
    const int32_t balancePass = branch.Integer("LE.Pass").value_or(0);
    m_mode.lightBalanceAtomic.reset();
    if (1 <= balancePass && balancePass <= std::ssize(m_mode.passes))
        m_mode.lightBalanceAtomic = branch.Number("LE.Atomic").value_or(0);
    ReadBackground(branch, pass);
    own.elementParametersFile = m_values.File(branch, "DBAdjustment", m_key.item);
    ReadDeductions(branch);
    pass.elements = m_values.Elements(branch, "Elements");
    pass.linkElements = m_values.Elements(branch, "LinkElements");
    own.calibrationElements = m_values.Elements(branch, "CalAdjElements");

    const THandheldKey* regime = branch.FindKey("Regime");
    const std::string defaultRegime = SafeFormat("%s\\%s\\Regime", PassItem(index), DEFAULT_BRANCH);
    pass.regime =
        ReadPassRegime(m_values, regime ? *regime : m_values.Key(defaultRegime, 0), m_key.item, m_mode.profile, own);

    m_mode.regression.reset();
    if (const THandheldKey* regression = branch.FindKey("Regression"))
        m_mode.regression = ReadModeRegression(m_values, *regression);
    ReadWorkStd(branch);
    if (const THandheldKey* extra = branch.FindKey("ExtraElements"))
        for (const TEceCell& cell : m_values.Cells(*extra)) {
            m_values.Require(cell.InputA != 0 && cell.InputB != 0, *extra, FormatEceCellName(cell.InputA, cell.InputB));
            pass.extraElements.push_back({cell.InputA, cell.InputB, cell.Coeff});
            m_mode.processing.associations.Involve = true;
        }
}

static std::string WithoutMarkup(std::string text) {
    for (size_t open = 0; (open = text.find('<', open)) != std::string::npos;) {
        const size_t close = text.find('>', open);
        text.erase(open, close == std::string::npos ? close : close - open + 1);
    }
    return text;
}

void CModeReader::ReadSubstitutes() {
    const THandheldKey key = OptionalKey("Print.Substitute").value_or(THandheldKey());
    std::vector<TKeyedText>& substitutes = m_mode.substitutes;
    for (const auto& [symbol, text] : key.values)
        substitutes.push_back({m_values.Element(key, symbol), CutText(WithoutMarkup(text), LONGEST_SUBSTITUTE)});
    for (const TModePass& pass : m_mode.passes)
        for (const int32_t element : pass.elements)
            if (!substitutes.empty() && !FindBy(substitutes, &TKeyedText::key, element))
                substitutes.push_back({element, ""});
}

// No product of the desktop has a say in this: the settings are fresh ones, and no reference database is open.
void CModeReader::LoadDataSets() {
    TProcessingSettings& processing = m_mode.processing;
    if (m_mode.passes.size() == 1)
        processing.conditions.back().xrayDataSource.clear();
    const CPlainWorkplace workplace;
    CProductSettings fresh(workplace);
    fresh.SetOwnProfile(&m_mode.profile);
    CReferenceDatabase none;
    const TResult<TAnalysisTask> task = BuildAnalysisTask(processing, fresh, none);
    if (!task)
        return m_values.Fail(MakeError(IDS_PROCESSING_NOT_PREPARED, task.Error().text));
    for (TModePass& pass : m_mode.passes) {
        pass.dataSet = *task->For(pass.condition).dataSet;
        ApplyElementParameters(task->For(pass.condition).elementParameters, pass.dataSet);
    }
    if (const std::vector<TModePass>& passes = m_mode.passes; passes.size() == 2)
        processing.separationEnergy =
            m_values.Take(ComputeSeparationEnergy(passes[0].dataSet, passes[0].elements, passes[1].elements));
}

std::string CModeReader::CollectNotes() const {
    std::string notes;
    if (!m_key.Text("Work.SelUserFactorSet").empty())
        notes += "\n* User factors";
    const auto corrects = [](const TElementValuePair& element) { return element.secondValue != 1; };
    if (!m_mode.regression && std::ranges::any_of(m_mode.workStd.elements, corrects))
        notes += "\n* Intensity (AC) correction";
    for (const auto& [name, note] : REMOVALS)
        if (m_key.Flag(name))
            notes += note;
    const bool isSteel = FindStringNoCase(m_selection.SelectionBranch(0), {"Steel", "SteelLow"}).has_value();
    for (const auto& [name, note] : STEEL_CORRECTIONS)
        if (isSteel && m_key.Number(name).value_or(0) > 0)
            notes += note;
    for (const auto& [isSame, note] : COMMON_SETTINGS)
        if (!isSame(m_firstPass, m_mode.processing))
            notes += note;
    return notes;
}

TResult<THandheldModeImport> CModeReader::Read() {
    m_mode.profile = m_values.Profile();
    m_mode.processing.peakSearch.preciseComputing = false;
    m_key = m_values.Key(JoinDevicePath(HANDHELD_MODES, m_selection.mode), 0);
    const std::string title = m_key.Text("En.Title");
    m_mode.title = ReplaceInvalidFileNameChars(title.empty() ? m_selection.mode : title);
    m_mode.picture = m_values.Picture(m_key.item);

    const std::vector<THandheldKey> branches = ReadBranches();
    ReadCollimator();
    ReadBaroCorrection();
    ReadAcidEtch();
    m_mode.processing.associations.AddToMaster = m_key.Flag("IncludeAssociatedToMaster");
    ReadOutput();
    ReadUserFields();
    m_mode.passes.resize(branches.size());
    for (size_t pass = 0; pass < branches.size(); pass++)
        ReadPass(pass, branches[pass]);
    ReadSubstitutes();
    if (m_values.Status())
        LoadDataSets();
    if (!m_values.Status())
        return m_values.Status().Error();
    const std::string notes = CollectNotes();
    return THandheldModeImport{m_selection.mode, m_selection.SelectionBranch(branches.size() - 1), std::move(m_mode),
                               notes};
}

TResult<THandheldModeImport> ReadHandheldMode(const CHandheldConnection& handheld,
                                              const TModeImportSelection& selection) {
    const TResult<THandheldDataSet> dataSet = GetHandheldDataSet(handheld.Device());
    if (!dataSet)
        return dataSet.Error();
    if (dataSet->name.empty())
        return MakeError(IDS_HANDHELD_HAS_NO_DATA_SET);
    return CModeReader(handheld, *dataSet, selection).Read();
}

// The elements with the energies of their main lines, ascending. Without any there is one of energy 0.
static std::vector<TElementValue> SortedMainLines(const TXRayDataSet& dataSet, const TElementList& elements) {
    std::vector<TElementValue> lines;
    for (const int32_t element : elements)
        if (const std::optional<double> energy = GetMainLineEnergy(dataSet, element))
            lines.push_back({element, *energy});
    std::ranges::sort(lines, {}, &TElementValue::value);
    return lines.empty() ? std::vector<TElementValue>(1) : lines;
}

TResult<double> ComputeSeparationEnergy(const TXRayDataSet& dataSet, const TElementList& main,
                                        const TElementList& light) {
    static constexpr double USUAL = 4.5, MARGIN = 0.2, STEP = 0.05;
    const TElementValue above = SortedMainLines(dataSet, main).front();
    const TElementValue below = SortedMainLines(dataSet, light).back();
    for (const double energy :
         {USUAL, RoundToStep(above.value - MARGIN, STEP), RoundToStep((below.value + above.value) / 2, STEP)})
        if (below.value < energy && energy < above.value)
            return energy;
    return MakeError(IDS_MODE_PASSES_OVERLAP, ElementSymbol(below.number), below.value, ElementSymbol(above.number),
                     above.value);
}
