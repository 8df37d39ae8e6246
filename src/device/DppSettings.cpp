#include "device/DppSettings.h"

#include "common/Ids.h"
#include "common/IniFile.h"
#include "device/DppLayouts.h"
#include "device/Ids.h"
#include "platform/Resources.h"
#include "platform/Text.h"

#include <algorithm>
#include <cmath>
#include <limits>

using enum EDppParameter;

constexpr size_t FAST_ADC_LENGTH = 40;
constexpr size_t ADC_2_LENGTH = 101;

std::optional<EDppKind> DppKindOf(const TDppSettingsBlock& block) {
    constexpr EDppKind BY_VERSION[] = {EDppKind::Adc2, EDppKind::Adc2_2, EDppKind::Adc2_3, EDppKind::Adc2_4};
    if (block.data.size() == FAST_ADC_LENGTH)
        return EDppKind::FastAdc;
    if (block.data.size() == ADC_2_LENGTH && block.version >= 1 && block.version <= std::ssize(BY_VERSION))
        return BY_VERSION[block.version - 1];
    return std::nullopt;
}

static bool IsSigned(const TDppField& field) {
    return field.bits == 32;
}

static int32_t LimitOf(const TDppField& field) {
    return IsSigned(field) ? std::numeric_limits<int32_t>::max() : (1 << field.bits) - 1;
}

static bool Fits(const TDppField& field, int64_t value) {
    return value <= LimitOf(field) && (IsSigned(field) || value >= 0);
}

static int32_t ReadField(const TDppField& field, const std::string& data) {
    uint32_t word = 0;
    data.copy(reinterpret_cast<char*>(&word), sizeof(word), field.offset);
    return static_cast<int32_t>(IsSigned(field) ? word : word >> field.shift & LimitOf(field));
}

static void WriteField(const TDppField& field, int32_t value, std::string& data) {
    for (int bit = 0; bit < field.bits; ++bit) {
        const int place = field.shift + bit;
        char& byte = data[field.offset + place / 8];
        byte = static_cast<char>((byte & ~(1 << place % 8)) | (value >> bit & 1) << place % 8);
    }
}

int32_t DppParameterLimit(EDppKind kind, EDppParameter parameter) {
    const std::vector<TDppField> fields = DppFields(kind);
    const auto field = std::ranges::find(fields, parameter, &TDppField::parameter);
    return field != fields.end() ? LimitOf(*field) : 0;
}

// The first boards count the whole part in 256ths, but the fraction in 255ths.
constexpr int FAST_ADC_WHOLE = 256;
constexpr double FAST_ADC_FRACTION = 255;
constexpr double ADC_2_WHOLE = 128;

double DecodeTimeConstant(EDppKind kind, int32_t stored) {
    return kind == EDppKind::FastAdc ? (stored >> 8) + (stored & 0xFF) / FAST_ADC_FRACTION : stored / ADC_2_WHOLE;
}

std::optional<int32_t> EncodeTimeConstant(EDppKind kind, double timeConstant) {
    const double whole = std::trunc(timeConstant);
    const double exact = kind == EDppKind::FastAdc ? whole * FAST_ADC_WHOLE + FAST_ADC_FRACTION * (timeConstant - whole)
                                                   : timeConstant * ADC_2_WHOLE;
    const double stored = std::trunc(exact + 0.5);
    if (!(timeConstant >= 0 && stored <= DppParameterLimit(kind, Tau)))
        return std::nullopt;
    return static_cast<int32_t>(stored);
}

// With the work mode as a whole beside its switches.
static TDppSettings ReadFields(EDppKind kind, const std::string& data) {
    TDppSettings values;
    for (const TDppField& field : DppFields(kind))
        values[field.parameter] = ReadField(field, data);
    if (kind == EDppKind::Adc2_4)
        values[BaseLineOffset] = values[EnergyScale] - values[BaseLineOffset];
    return values;
}

// Writes the fields that have a value. The result is the first whose value does not fit.
static std::optional<TDppField> WriteFields(EDppKind kind, const TDppSettings& values, std::string& data) {
    constexpr size_t FREQUENCY = 14;
    constexpr size_t FREQUENCY_COPY = 32;
    constexpr size_t FORMER_BASE_LINE_MODE = 28;
    for (const TDppField& field : DppFields(kind)) {
        const auto found = values.find(field.parameter);
        if (found == values.end())
            continue;
        const int64_t value =
            field.parameter == BaseLineOffset ? int64_t{values.at(EnergyScale)} - found->second : found->second;
        if (!Fits(field, value))
            return field;
        WriteField(field, static_cast<int32_t>(value), data);
    }
    if (kind != EDppKind::FastAdc)
        data[0] = 0;
    if (kind == EDppKind::Adc2_2 || kind == EDppKind::Adc2_4)
        data[FREQUENCY_COPY] = data[FREQUENCY];
    if (kind == EDppKind::Adc2_4)
        data[FORMER_BASE_LINE_MODE] = 0;
    return std::nullopt;
}

TDppSettings DecodeDppSettings(const TDppSettingsBlock& block) {
    const std::optional<EDppKind> kind = DppKindOf(block);
    TDppSettings settings = kind ? ReadFields(*kind, block.data) : TDppSettings();
    settings.erase(WorkMode);
    return settings;
}

std::optional<TDppSettingsBlock> EncodeDppSettings(const TDppSettings& settings, TDppSettingsBlock block) {
    const std::optional<EDppKind> kind = DppKindOf(block);
    TDppSettings values = settings;
    values.merge(DecodeDppSettings(block));
    if (!kind || WriteFields(*kind, values, block.data))
        return std::nullopt;
    return block;
}

TStatus ExportDppSettings(const TDppSettingsBlock& block, const std::filesystem::path& path) {
    const std::optional<EDppKind> kind = DppKindOf(block);
    if (!kind)
        return MakeError(IDS_FILE_NOT_SAVED, path.string(), "");
    TResult<CIniFile> file = CIniFile::LoadOrBegin(path);
    if (!file)
        return MakeError(IDS_FILE_NOT_SAVED, path.string(), file.Error().text);
    const TDppSettings values = ReadFields(*kind, block.data);
    for (const TDppField& field : DppFields(*kind)) {
        if (field.key)
            file->Set(field.section, field.key, std::to_string(values.at(field.parameter)));
    }
    const TStatus saved = file->Save(path);
    return saved ? saved : MakeError(IDS_FILE_NOT_SAVED, path.string(), saved.Error().text);
}

static TError ImportError(const std::filesystem::path& path, const std::string& reason = {}) {
    TError error = MakeError(IDS_DPP_IMPORT_FAILED, path.string());
    if (!reason.empty())
        error.text += "\n" + reason;
    return error;
}

TResult<TDppSettingsBlock> ImportDppSettings(const TDppSettingsBlock& block, const std::filesystem::path& path) {
    const TResult<CIniFile> file = CIniFile::Load(path);
    if (!file)
        return ImportError(path, file.Error().text);
    const std::optional<EDppKind> kind = DppKindOf(block);
    const std::vector<TDppField> fields = kind ? DppFields(*kind) : std::vector<TDppField>();
    if (std::ranges::none_of(fields, [&](const TDppField& field) { return file->HasSection(field.section); }))
        return ImportError(path);

    const auto refuse = [&](const TDppField& field) {
        return ImportError(path, SafeFormat(LoadText(IDS_DPP_BAD_VALUE), field.key));
    };
    TDppSettings values;
    for (const TDppField& field : fields) {
        if (!field.key)
            continue;
        const std::string text = file->Find(field.section, field.key).value_or("0");
        const std::optional<int32_t> value = ParseInt(text);
        // ParseInt clamps what is too large.
        if (!value || ParseDouble(text) != *value)
            return refuse(field);
        values[field.parameter] = *value;
    }
    TDppSettingsBlock result = block;
    if (const std::optional<TDppField> misfit = WriteFields(*kind, values, result.data))
        return refuse(*misfit);
    return result;
}
