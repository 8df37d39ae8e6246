#include "document/DocumentProperties.h"

#include "common/ProgramVersion.h"
#include "common/TextFiles.h"
#include "common/UserSettings.h"
#include "platform/Text.h"
#include "profile/ProfileTexts.h"
#include "spectrum/SpectrumFile.h"

#include <array>

static constexpr const char* SECTION = "Properties";
static constexpr const char* USER_FIELDS = "UserFields";

static constexpr struct {
    const char* key;
    std::string TDocumentProperties::*text;
} TEXTS[] = {{"AppVersion", &TDocumentProperties::appVersion},
             {"DevSerial", &TDocumentProperties::deviceSerial},
             {"DevDescr", &TDocumentProperties::deviceDescription},
             {"FilterDescr", &TDocumentProperties::filterDescription},
             {"CollimatorDescr", &TDocumentProperties::collimatorDescription}};

bool TDocumentProperties::TakeSampleEdits(const TDocumentProperties& before, const TDocumentProperties& after) {
    const TDocumentProperties former = *this;
    const auto take = [&](auto property) {
        if (after.*property != before.*property)
            this->*property = after.*property;
    };
    take(&TDocumentProperties::extraElements);
    take(&TDocumentProperties::comment);
    take(&TDocumentProperties::sampleName);
    take(&TDocumentProperties::userFields);
    return *this != former;
}

// UTF-16LE with its NUL. None when the value is missing or cannot be such a text.
static std::optional<std::string> GetWideText(const CPropertyStore& store, std::string_view section,
                                              std::string_view key) {
    std::string bytes = store.GetBinary(section, key).value_or("");
    if (bytes.empty() || bytes.size() % sizeof(char16_t) != 0)
        return std::nullopt;
    bytes.resize(bytes.size() - sizeof(char16_t));
    return std::string(UpToNul(Utf8FromUtf16LeBytes(bytes)));
}

static void SetWideText(CPropertyStore& store, std::string_view section, std::string_view key, std::string_view text) {
    if (text.empty())
        store.DeleteValue(section, key);
    else
        store.SetBinary(section, key, Utf16LeBytes(text) + std::string(sizeof(char16_t), '\0'));
}

static constexpr size_t EXTRA_ELEMENT_SIZE = 24;

static void ExchangeExtraElement(auto& stream, auto& element) {
    stream.Value(element.number);
    stream.Skip(sizeof(int32_t));
    stream.Value(element.value);
    stream.Value(element.secondValue);
}

static void StoreExtraElements(const TElementValueList& elements, CPropertyStore& store) {
    if (elements.items.empty()) {
        store.DeleteValue(SECTION, "ExtraElements");
        store.DeleteValue(SECTION, "ExtraElementsUnit");
        return;
    }
    CByteWriter rows;
    for (const TElementValuePair& element : elements.items)
        ExchangeExtraElement(rows, element);
    store.SetBinary(SECTION, "ExtraElements", rows.Written());
    store.SetString(SECTION, "ExtraElementsUnit", elements.unit);
}

static TElementValueList LoadExtraElements(const CPropertyStore& store) {
    TElementValueList elements{.unit = store.GetString(SECTION, "ExtraElementsUnit")};
    const std::string bytes = store.GetBinary(SECTION, "ExtraElements").value_or("");
    if (bytes.size() % EXTRA_ELEMENT_SIZE == 0)
        for (CByteReader rows(bytes); rows.Left() > 0;)
            ExchangeExtraElement(rows, elements.items.emplace_back());
    return elements;
}

static void StoreSnapshot(const CImageData& snapshot, CPropertyStore& store) {
    if (!snapshot.HasData()) {
        for (const char* key : {"SnapshotType", "SnapshotWidth", "SnapshotHeight", "SnapshotData"})
            store.DeleteValue(SECTION, key);
        return;
    }
    store.SetString(SECTION, "SnapshotType", snapshot.extension);
    store.SetInt(SECTION, "SnapshotWidth", snapshot.width);
    store.SetInt(SECTION, "SnapshotHeight", snapshot.height);
    store.SetBinary(SECTION, "SnapshotData", snapshot.bytes);
}

static CImageData LoadSnapshot(const CPropertyStore& store) {
    const CImageData snapshot{store.GetBinary(SECTION, "SnapshotData").value_or(""),
                              store.GetString(SECTION, "SnapshotType"), store.GetInt(SECTION, "SnapshotWidth", 0),
                              store.GetInt(SECTION, "SnapshotHeight", 0)};
    const bool isWhole = snapshot.HasData() && !snapshot.extension.empty() && snapshot.width > 0 && snapshot.height > 0;
    return isWhole ? snapshot : CImageData();
}

static std::string UserFieldSection(size_t index) {
    return MakePropertyPath(USER_FIELDS, SafeFormat("F%d", index));
}

static void StoreUserFields(const TUserFieldValues& fields, CPropertyStore& store) {
    store.DeleteSection(USER_FIELDS);
    if (!fields.empty())
        store.SetInt(USER_FIELDS, "Count", static_cast<int32_t>(fields.size()));
    for (size_t i = 0; i < fields.size(); ++i) {
        SetWideText(store, UserFieldSection(i), "Name", fields[i].name);
        SetWideText(store, UserFieldSection(i), "Value", fields[i].value);
    }
}

static TUserFieldValues LoadUserFields(const CPropertyStore& store) {
    static constexpr size_t SMALLEST_FIELD = 32; // bytes of the store; a damaged count may claim billions of fields
    const size_t count =
        std::min<size_t>(std::max(store.GetInt(USER_FIELDS, "Count", 0), 0), store.SerializedSize() / SMALLEST_FIELD);
    TUserFieldValues fields;
    for (size_t i = 0; i < count; ++i) {
        const std::string section = UserFieldSection(i);
        if (std::string name = GetWideText(store, section, "Name").value_or(""); !name.empty())
            fields.push_back({std::move(name), GetWideText(store, section, "Value").value_or("")});
    }
    return fields;
}

// Older versions keep both temperatures in one value.
using TTemperaturePair = std::array<double, 2>;

void StoreMetadata(const TDocumentProperties& properties, const TSpectrum& spectrum, CPropertyStore& store) {
    for (const auto& [key, text] : TEXTS)
        store.SetString(SECTION, key, properties.*text);
    SetAcquisitionStart(store, properties.acquisitionStart);
    store.SetInt(SECTION, "AcqId", properties.acquisitionId);
    StoreExtraElements(properties.extraElements, store);
    StoreSnapshot(properties.snapshot, store);
    SetWideText(store, SECTION, "Comment", properties.comment);
    SetWideText(store, SECTION, "SampleName", properties.sampleName);
    StoreUserFields(properties.userFields, store);
    store.SetInt(SECTION, "CalibrationAdjusted", properties.calibrationAdjusted);
    WriteSpectrumProperties(spectrum, store, EUnrecorded::Write);
    store.SetRecord(SECTION, "Temperatures", TTemperaturePair{spectrum.detectorTemperature, spectrum.dppTemperature});
}

void LoadMetadata(const CPropertyStore& store, TDocumentProperties& properties, TSpectrum& spectrum) {
    for (const auto& [key, text] : TEXTS)
        properties.*text = store.GetString(SECTION, key);
    properties.acquisitionStart = GetAcquisitionStart(store);
    properties.acquisitionId = store.GetInt(SECTION, "AcqId", 0);
    properties.extraElements = LoadExtraElements(store);
    properties.snapshot = LoadSnapshot(store);
    properties.comment = GetWideText(store, SECTION, "Comment").value_or(properties.comment);
    properties.sampleName = GetWideText(store, SECTION, "SampleName").value_or("");
    properties.userFields = LoadUserFields(store);
    properties.calibrationAdjusted = store.GetInt(SECTION, "CalibrationAdjusted", 0) != 0;

    const uint8_t task = spectrum.task;
    ReadSpectrumProperties(store, spectrum);
    spectrum.task = task;
    const std::optional pair = store.GetRecord<TTemperaturePair>(SECTION, "Temperatures");
    if (pair && !(store.GetRecord<double>(SECTION, "temp.det") && store.GetRecord<double>(SECTION, "temp.dpp"))) {
        spectrum.detectorTemperature = pair->front();
        spectrum.dppTemperature = pair->back();
    }
}

void DescribeInstrument(const THardwareProfile& profile, TDocumentProperties& properties) {
    properties.appVersion = ProgramVersion().Text();
    properties.deviceSerial = profile.serial;
    properties.deviceDescription =
        SafeFormat("%s %s %s", profile.model, profile.det.type, FormatProfileFilterCode(profile));
}

void FillAutomaticFields(const CSettings& settings, TUserFieldValues& values) {
    static constexpr size_t LONGEST_VALUE = 256;
    const int count = Get(settings, FIELDS_COUNT);
    const std::filesystem::path path = Get(settings, FIELDS_FILE);
    if (count <= 0 || path.empty())
        return;
    // The file belongs to another program, which may not have written it yet. That must not hold up a measurement.
    TResult<CTextFileIn> file = OpenTextFile(FindPathNoCase(path));
    if (!file)
        return;
    std::optional<std::string> line;
    for (int number = 1; number <= count && (line = file->ReadLine()); ++number)
        if (const std::string name = settings.GetText(FIELDS_FILE.section, SafeFormat("Field%dName", number));
            !name.empty())
            SetUserFieldValue(values, name, CutText(*line, LONGEST_VALUE));
}
