#include "products/MethodSettings.h"

#include "common/ByteStream.h"
#include "common/Numbers.h"
#include "platform/Text.h"
#include "xraydata/Symbols.h"

#include <algorithm>

static constexpr const char* PROPERTIES = "Properties";
static constexpr const char* EXCLUSION = "Exclusion";
static constexpr const char* MODEL = "ECERegre";
static constexpr auto OBSOLETE_NORM = static_cast<EMethodNorm>(3);

// Flags are stored as one byte for each element.
static void SetFlags(CPropertyStore& store, const char* key, const TElementFlags& flags) {
    std::string bytes;
    for (const TElementIndex element : ALL_ELEMENTS)
        bytes += static_cast<char>(flags[element]);
    store.SetBinary(PROPERTIES, key, bytes);
}

static void GetFlags(const CPropertyStore& store, const char* key, TElementFlags& flags) {
    const std::optional<std::string> bytes = store.GetBinary(PROPERTIES, key);
    if (bytes && bytes->size() == flags.size())
        for (const TElementIndex element : ALL_ELEMENTS)
            flags[element] = (*bytes)[element.Place()] != 0;
}

template<class TArray>
static bool GetArray(const CPropertyStore& store, const char* key, TArray& values) {
    const std::optional<TArray> stored = store.GetRecord<TArray>(PROPERTIES, key);
    values = stored.value_or(values);
    return stored.has_value();
}

static std::string ExclusionKey(TElementIndex element, size_t position) {
    return std::to_string(element.Place()) + "-" + std::to_string(position);
}

static void SaveExclusions(CPropertyStore& store, const CProductMethod& method) {
    store.DeleteSection(EXCLUSION);
    for (const TElementIndex element : ALL_ELEMENTS)
        for (size_t i = 0; i < method.Exclusions[element].size(); i++)
            store.SetString(EXCLUSION, ExclusionKey(element, i), method.Exclusions[element][i]);
}

static void LoadExclusions(const CPropertyStore& store, CProductMethod& method) {
    for (const TElementIndex element : ALL_ELEMENTS) {
        std::vector<std::string>& names = method.Exclusions[element];
        names.clear();
        for (std::string name; !(name = store.GetString(EXCLUSION, ExclusionKey(element, names.size()))).empty();)
            names.push_back(name);
    }
}

static std::string AnalyteSection(size_t number) {
    return MakePropertyPath(MODEL, "Analyte" + std::to_string(number));
}

static std::string CellSection(const std::string& analyte, size_t number) {
    return MakePropertyPath(analyte, "Cell" + std::to_string(number));
}

static void SaveAnalyte(CPropertyStore& store, const std::string& section, const TEceAnalyte& analyte, bool fromFpa) {
    const auto setWindow = [&](const char* minimum, double from, const char* maximum, double to) {
        store.SetString(section, minimum, FormatDoubleTrimmed(from));
        store.SetString(section, maximum, FormatDoubleTrimmed(to));
    };
    store.SetString(section, "Element", ElementSymbol(analyte.AtomicNumber));
    if (!fromFpa) {
        store.SetString(section, "Intensity.From", EceIntensityKindText(analyte.IntensityFrom));
        if (IntensityKindUsesWindow(analyte.IntensityFrom))
            setWindow("Intensity.MinEnergy", analyte.IntensityMinEnergy, "Intensity.MaxEnergy",
                      analyte.IntensityMaxEnergy);
        store.SetString(section, "Normalize.By", EceNormalizationText(analyte.NormalizeBy));
        if (EceNormUsesEnergyWindow(analyte.NormalizeBy))
            setWindow("Normalize.MinEnergy", analyte.NormalizeMinEnergy, "Normalize.MaxEnergy",
                      analyte.NormalizeMaxEnergy);
    }
    store.SetInt(section, "CellNumber", static_cast<int32_t>(analyte.Cells.size()));
    for (size_t i = 0; i < analyte.Cells.size(); i++) {
        const TEceCell& cell = analyte.Cells[i];
        store.SetString(CellSection(section, i), "Name", FormatEceCellName(cell.InputA, cell.InputB));
        store.SetString(CellSection(section, i), "Coeff", FormatScientific(cell.Coeff, 4));
    }
}

static void SaveModel(CPropertyStore& store, const CProductMethod& method) {
    store.DeleteSection(MODEL);
    if (!method.UsesEceRegression())
        return;
    const TEceRegression& model = *method.EceRegression;
    store.SetString(MODEL, "Present", "Yes");
    store.SetString(MODEL, "Input", EceInputText(model.Input));
    store.SetString(MODEL, "Normalize.To", FormatDoubleTrimmed(model.NormalizeTo));
    store.SetString(MODEL, "Unit", model.Unit);
    store.SetInt(MODEL, "AnalyteNumber", static_cast<int32_t>(model.Analytes.size()));
    for (size_t i = 0; i < model.Analytes.size(); i++)
        SaveAnalyte(store, AnalyteSection(i), model.Analytes[i], model.UsesFpaOutput());
}

static TEceAnalyte LoadAnalyte(const CPropertyStore& store, const std::string& section, bool fromFpa) {
    const auto getReal = [&](const std::string& from, const char* key) {
        return ParseDouble(store.GetString(from, key)).value_or(0);
    };
    TEceAnalyte analyte;
    analyte.AtomicNumber = ElementFromSymbol(store.GetString(section, "Element"));
    if (!fromFpa) {
        analyte.IntensityFrom = EceIntensityKindFromText(store.GetString(section, "Intensity.From"));
        if (IntensityKindUsesWindow(analyte.IntensityFrom)) {
            analyte.IntensityMinEnergy = getReal(section, "Intensity.MinEnergy");
            analyte.IntensityMaxEnergy = getReal(section, "Intensity.MaxEnergy");
        }
        analyte.NormalizeBy = EceNormalizationFromText(store.GetString(section, "Normalize.By"));
        if (EceNormUsesEnergyWindow(analyte.NormalizeBy)) {
            analyte.NormalizeMinEnergy = getReal(section, "Normalize.MinEnergy");
            analyte.NormalizeMaxEnergy = getReal(section, "Normalize.MaxEnergy");
        }
    }
    // A damaged count ends at the first cell that is not there.
    const int32_t count = store.GetInt(section, "CellNumber", 0);
    for (int32_t i = 0; i < count && store.HasValue(CellSection(section, i), "Name"); i++) {
        const std::string cell = CellSection(section, i);
        const auto inputs = ParseEceCellName(store.GetString(cell, "Name"));
        const auto isInput = [](int32_t input) { return 0 <= input && input < TERM_INPUTS; };
        if (inputs && isInput(inputs->first) && isInput(inputs->second))
            analyte.Cells.push_back({inputs->first, inputs->second, getReal(cell, "Coeff")});
    }
    return analyte;
}

static void LoadModel(const CPropertyStore& store, CProductMethod& method) {
    if (store.GetString(MODEL, "Present").empty())
        return;
    TEceRegression model;
    model.Input = EceInputFromText(store.GetString(MODEL, "Input"));
    model.NormalizeTo = ParseDouble(store.GetString(MODEL, "Normalize.To")).value_or(0);
    model.Unit = store.GetString(MODEL, "Unit");
    const int32_t count = std::min(store.GetInt(MODEL, "AnalyteNumber", 0), ELEMENT_COUNT);
    for (int32_t i = 0; i < count && store.HasValue(AnalyteSection(i), "Element"); i++)
        model.Analytes.push_back(LoadAnalyte(store, AnalyteSection(i), model.UsesFpaOutput()));
    method.EceRegression = std::move(model);
}

// Former programs keep what they do not know, also when they change the factors. So these stand beside the conditions.
static void ExchangeACConditions(auto& stream, TElementValues& factors,
                                 std::array<TMeasuringConditions, 2>& conditions) {
    stream.Values(factors);
    for (TMeasuringConditions& each : conditions) {
        stream.Text(each.instrument);
        stream.Value(each.voltage);
        stream.Value(each.current);
        stream.Value(each.countRate);
        stream.Value(each.filter);
        stream.Value(each.collimator);
    }
}

static void SaveACConditions(CPropertyStore& store, CProductMethod method) {
    store.DeleteValue(PROPERTIES, "ACCurrents");
    store.DeleteValue(PROPERTIES, "ACConditions");
    if (method.ACConditions == CProductMethod().ACConditions)
        return;
    CByteWriter stream;
    ExchangeACConditions(stream, method.ACCoeffs, method.ACConditions);
    store.SetBinary(PROPERTIES, "ACConditions", stream.Written());
}

// Earlier versions kept the tube's currents alone.
struct TStoredCurrents {
    std::array<double, 2> currents;
    TElementValues factors;
};

static void LoadACConditions(const CPropertyStore& store, CProductMethod& method) {
    TElementValues factors{};
    std::array<TMeasuringConditions, 2> conditions;
    const std::string stored = store.GetBinary(PROPERTIES, "ACConditions").value_or("");
    CByteReader stream(stored);
    ExchangeACConditions(stream, factors, conditions);
    if (const auto former = store.GetRecord<TStoredCurrents>(PROPERTIES, "ACCurrents"); former && stored.empty()) {
        factors = former->factors;
        for (size_t i = 0; i < conditions.size(); i++)
            conditions[i].current = former->currents[i];
    } else if (!stream.IsGood()) {
        return;
    }
    if (factors == method.ACCoeffs)
        method.ACConditions = conditions;
}

CPropertyStore SaveMethodSettings(const CProductMethod& method) {
    CPropertyStore store = method.Kept.Settings;
    store.SetRecord(PROPERTIES, "RegressionType", method.RegressionType);
    SetFlags(store, "UseCustomWindow", method.Kept.UseCustomWindow);
    store.SetRecord(PROPERTIES, "Inputs", method.Inputs);
    store.SetRecord(PROPERTIES, "Norm", method.Norm);
    SetFlags(store, "UseWeightRegression", method.UseWeightRegression);
    SaveExclusions(store, method);
    SetFlags(store, "ACUse", method.ACUse);
    store.SetRecord(PROPERTIES, "ACCoeffs", method.ACCoeffs);
    SaveACConditions(store, method);
    SaveModel(store, method);
    store.SetRecord(PROPERTIES, "ECEStdIntensities", method.ECEStdIntensities);
    store.SetString(PROPERTIES, "ECEStdSample", method.ECEStdSample);
    return store;
}

void LoadMethodSettings(CProductMethod& method, const CPropertyStore& settings) {
    method.Kept.Settings = settings;
    // Older files have one type for all elements; the oldest have none and mean the free choice.
    if (!GetArray(settings, "RegressionType", method.RegressionType)) {
        const int32_t type =
            settings.GetInt(PROPERTIES, "RegressionType", static_cast<int32_t>(ERegressionType::FreeChoice));
        method.RegressionType.fill(static_cast<ERegressionType>(std::max(type, 0)));
    }
    GetFlags(settings, "UseCustomWindow", method.Kept.UseCustomWindow);
    if (!GetArray(settings, "Inputs", method.Inputs)) {
        const auto window = method.Kept.LegacyNetWindow ? EEceIntensityKind::NetWindow : EEceIntensityKind::Window;
        for (const TElementIndex element : ALL_ELEMENTS)
            method.Inputs[element] = method.Kept.UseCustomWindow[element] ? window : EEceIntensityKind::Model;
    }
    GetArray(settings, "Norm", method.Norm);
    std::replace(method.Norm.begin(), method.Norm.end(), OBSOLETE_NORM, NORM_LIVE_TIME);
    GetFlags(settings, "UseWeightRegression", method.UseWeightRegression);
    LoadExclusions(settings, method);
    GetFlags(settings, "ACUse", method.ACUse);
    GetArray(settings, "ACCoeffs", method.ACCoeffs);
    LoadACConditions(settings, method);
    LoadModel(settings, method);
    GetArray(settings, "ECEStdIntensities", method.ECEStdIntensities);
    method.ECEStdSample = settings.GetString(PROPERTIES, "ECEStdSample");
}
