#include "handheld/ModeValues.h"

#include "common/ElementIndex.h"
#include "handheld/Ids.h"
#include "handheld/ModePicture.h"
#include "platform/Resources.h"
#include "results/UnitTable.h"
#include "xraydata/Symbols.h"

namespace fs = std::filesystem;

static bool IsElement(int32_t number) {
    return TElementIndex::FromAtomicNumber(number).has_value();
}

CModeValues::CModeValues(const CRapiConnection& device, THandheldDataSet dataSet)
    : m_device(device), m_dataSet(std::move(dataSet)), m_files(device) {}

void CModeValues::Fail(TError error) {
    if (m_status)
        m_status = std::move(error);
}

void CModeValues::Require(bool condition, const THandheldKey& key, std::string_view name) {
    if (!condition)
        Fail(MakeError(IDS_HANDHELD_VALUE_INVALID, name, key.item));
}

THandheldKey CModeValues::Key(const std::string& item, int levels) {
    return m_status ? Take(ReadHandheldKey(m_device, item, levels)) : THandheldKey();
}

std::optional<THandheldKey> CModeValues::OptionalKey(const std::string& item, int levels) {
    return m_status ? Take(FindHandheldKey(m_device, item, levels)) : std::nullopt;
}

THandheldKey CModeValues::SubKey(const THandheldKey& key, std::string_view name) {
    if (const THandheldKey* below = key.FindKey(name))
        return *below;
    Fail(MakeError(IDS_HANDHELD_KEY_MISSING, JoinDevicePath(key.item, name)));
    return {};
}

double CModeValues::Number(const THandheldKey& key, std::string_view name) {
    const std::optional<double> number = key.Number(name);
    Require(number.has_value(), key, name);
    return number.value_or(0);
}

std::string CModeValues::Text(const THandheldKey& key, std::string_view name) {
    std::string text = key.Text(name);
    Require(!text.empty(), key, name);
    return text;
}

TElementList CModeValues::Elements(const THandheldKey& key, std::string_view name) {
    const std::optional<TElementList> elements = ParseElementList(key.Text(name));
    Require(elements && std::ranges::all_of(*elements, IsElement), key, name);
    return elements.value_or(TElementList());
}

int32_t CModeValues::Element(const THandheldKey& key, std::string_view symbol) {
    const int32_t number = ElementFromSymbol(symbol);
    Require(IsElement(number), key, symbol);
    return number;
}

std::vector<TEceCell> CModeValues::Cells(const THandheldKey& key) {
    const auto isInput = [](int32_t input) { return input == 0 || IsElement(input); };
    std::vector<TEceCell> cells;
    for (const auto& [name, text] : key.values) {
        const std::optional<std::pair<int32_t, int32_t>> inputs = ParseEceCellName(name);
        const std::optional<double> number = ParseDouble(text);
        const bool isValid = inputs && number && isInput(inputs->first) && isInput(inputs->second);
        Require(isValid, key, name);
        if (isValid)
            cells.push_back({inputs->first, inputs->second, *number});
    }
    return cells;
}

fs::path CModeValues::File(const THandheldKey& key, std::string_view name, std::string_view item) {
    static constexpr std::string_view THIS_FOLDER = ".\\";
    std::string reference = key.Text(name);
    if (reference.empty() || !m_status)
        return {};
    if (reference.starts_with(THIS_FOLDER))
        reference.erase(0, THIS_FOLDER.size());
    return Take(m_files.Fetch(JoinDevicePath(m_dataSet.FolderOf(item), reference)));
}

THardwareProfile CModeValues::Profile() {
    return Take(m_files.FetchProfile(m_dataSet));
}

CImageData CModeValues::Picture(std::string_view item) {
    if (!m_status)
        return {};
    const TResult<std::vector<std::string>> pictures = m_device.FindFiles(m_dataSet.FolderOf(item), "*.bmp");
    if (!pictures)
        Fail(LinkError(pictures.Error()));
    if (!pictures || pictures->empty())
        return {};
    const fs::path file = Take(m_files.Fetch(pictures->front()));
    return m_status ? Take(LoadPictureFile(file)) : CImageData();
}

static std::pair<double, double> ReadWindow(CModeValues& values, const THandheldKey& key, const std::string& name) {
    const double lowest = values.Number(key, name + ".MinEnergy");
    values.Require(lowest > 0, key, name + ".MinEnergy");
    const double highest = values.Number(key, name + ".MaxEnergy");
    values.Require(highest > lowest, key, name + ".MaxEnergy");
    return {lowest, highest};
}

static void ReadAnalyteInput(CModeValues& values, const THandheldKey& key, TEceAnalyte& analyte) {
    analyte.IntensityFrom = EceIntensityKindFromText(key.Text("Intensity.From"));
    values.Require(analyte.IntensityFrom != EEceIntensityKind::None, key, "Intensity.From");
    if (IntensityKindUsesWindow(analyte.IntensityFrom))
        std::tie(analyte.IntensityMinEnergy, analyte.IntensityMaxEnergy) = ReadWindow(values, key, "Intensity");
    analyte.NormalizeBy = EceNormalizationFromText(key.Text("Normalize.By"));
    values.Require(analyte.NormalizeBy != EEceNormalization::None, key, "Normalize.By");
    if (EceNormUsesEnergyWindow(analyte.NormalizeBy))
        std::tie(analyte.NormalizeMinEnergy, analyte.NormalizeMaxEnergy) = ReadWindow(values, key, "Normalize");
}

TEceRegression ReadModeRegression(CModeValues& values, const THandheldKey& key) {
    TEceRegression regression{.Input = EceInputFromText(key.Text("Input")), .Unit = key.Text("Unit")};
    values.Require(regression.Input != EEceInput::None, key, "Input");
    if (!key.Text("Normalize.To").empty())
        regression.NormalizeTo = values.Number(key, "Normalize.To");
    values.Require(regression.NormalizeTo >= 0, key, "Normalize.To");
    if (regression.Unit.empty())
        regression.Unit = std::string("1"); // GCC 12 warns falsely of the plain assignment
    values.Require(!regression.UsesFpaOutput() || GetUnitTable().GetConversionFactor(regression.Unit, "1"), key,
                   "Unit");

    for (const THandheldKey& analyteKey : key.keys) {
        TEceAnalyte& analyte = regression.Analytes.emplace_back();
        analyte.AtomicNumber = values.Element(key, analyteKey.name);
        if (!regression.UsesFpaOutput())
            ReadAnalyteInput(values, analyteKey, analyte);
        if (const THandheldKey* coefficients = analyteKey.FindKey("Coeffs"))
            analyte.Cells = values.Cells(*coefficients);
    }
    return regression;
}
