#include "device/DppEntries.h"

#include "common/Numbers.h"
#include "device/Ids.h"
#include "platform/Text.h"

#include <algorithm>

// clang-format off
constexpr int FAST_ADC_INPUTS[] = {
    IDC_DPP_TAU, IDC_DPP_START_LEVEL, IDC_DPP_RESET_LEVEL, IDC_DPP_SLOW_K2, IDC_DPP_DEAD_TIME, IDC_DPP_SAMPLE_TIME,
    IDC_DPP_BASE_LINE_TIME, IDC_DPP_FAST_MINIMUM, IDC_DPP_FAST_MAXIMUM,
};
constexpr int VERSION_1_INPUTS[] = {
    IDC_DPP_TAU, IDC_DPP_START_LEVEL, IDC_DPP_RESET_LEVEL, IDC_DPP_RESET_TIME, IDC_DPP_AMP_RESET_TIME,
    IDC_DPP_AMP_RESET_DELAY, IDC_DPP_FAST_MINIMUM, IDC_DPP_FAST_MAXIMUM, IDC_DPP_FAST_LENGTH, IDC_DPP_SLOW_K1,
    IDC_DPP_RAW_DELAY, IDC_DPP_SLOW_TIME, IDC_DPP_DEAD_TIME, IDC_DPP_SAMPLE_TIME, IDC_DPP_BASE_LINE_MODE,
    IDC_DPP_FIXED_BASE_LINE, IDC_DPP_BASE_LINE_TIME, IDC_DPP_BASE_LINE_K1, IDC_DPP_ADC_FREQUENCY, IDC_DPP_GAIN,
    IDC_DPP_CHANNELS,
};
constexpr int VERSION_2_INPUTS[] = {
    IDC_DPP_TAU, IDC_DPP_RAW_DELAY, IDC_DPP_RESET_LEVEL, IDC_DPP_RESET_TIME, IDC_DPP_AMP_RESET_TIME,
    IDC_DPP_AMP_RESET_DELAY, IDC_DPP_START_LEVEL, IDC_DPP_FAST_POINTS, IDC_DPP_FAST_INTEGRAL, IDC_DPP_FAST_LENGTH,
    IDC_DPP_FAST_MAXIMUM, IDC_DPP_SLOW_EDGE, IDC_DPP_SLOW_TIME, IDC_DPP_SLOW_K1, IDC_DPP_DEAD_TIME, IDC_DPP_SAMPLE_TIME,
    IDC_DPP_NEXT_PULSE_TIME, IDC_DPP_BASE_LINE_MODE, IDC_DPP_FIXED_BASE_LINE, IDC_DPP_BASE_LINE_TIME,
    IDC_DPP_BASE_LINE_K1, IDC_DPP_BOTTOM_DISCRIMINATOR, IDC_DPP_TOP_DISCRIMINATOR, IDC_DPP_ADC_FREQUENCY, IDC_DPP_GAIN,
    IDC_DPP_CHANNELS,
};
constexpr int VERSION_3_INPUTS[] = {
    IDC_DPP_TAU, IDC_DPP_RAW_DELAY, IDC_DPP_RESET_TIME, IDC_DPP_AMP_RESET_TIME, IDC_DPP_START_LEVEL,
    IDC_DPP_FAST_POINTS, IDC_DPP_FAST_INTEGRAL, IDC_DPP_FAST_LENGTH, IDC_DPP_FAST_REJECT_TIME, IDC_DPP_EDGE_MODE,
    IDC_DPP_EDGE_PARAMETER, IDC_DPP_SLOW_TIME, IDC_DPP_K1_STEPPING, IDC_DPP_SLOW_K1, IDC_DPP_SLOW_K1_END,
    IDC_DPP_SLOW_STEP, IDC_DPP_DEAD_TIME, IDC_DPP_SAMPLE_TIME, IDC_DPP_NEXT_PULSE_TIME, IDC_DPP_BASE_LINE_MODE,
    IDC_DPP_FIXED_BASE_LINE, IDC_DPP_BASE_LINE_TIME, IDC_DPP_BASE_LINE_K1, IDC_DPP_FEEDBACK,
    IDC_DPP_FEEDBACK_COEFFICIENT, IDC_DPP_FEEDBACK_START_TIME, IDC_DPP_BOTTOM_DISCRIMINATOR, IDC_DPP_TOP_DISCRIMINATOR,
    IDC_DPP_ADC_FREQUENCY, IDC_DPP_GAIN, IDC_DPP_CHANNELS,
};
constexpr int VERSION_4_INPUTS[] = {
    IDC_DPP_TAU, IDC_DPP_RAW_DELAY, IDC_DPP_RESET_LEVEL, IDC_DPP_RESET_TIME, IDC_DPP_AMP_RESET_TIME,
    IDC_DPP_AMP_RESET_DELAY, IDC_DPP_START_LEVEL, IDC_DPP_FAST_POINTS, IDC_DPP_FAST_INTEGRAL, IDC_DPP_FAST_LENGTH,
    IDC_DPP_FAST_MAXIMUM, IDC_DPP_SLOW_EDGE, IDC_DPP_SLOW_TIME, IDC_DPP_SLOW_K1, IDC_DPP_DEAD_TIME, IDC_DPP_SAMPLE_TIME,
    IDC_DPP_NEXT_PULSE_TIME, IDC_DPP_ENERGY_SCALE, IDC_DPP_BASE_LINE_OFFSET, IDC_DPP_BASE_LINE_TIME,
    IDC_DPP_BASE_LINE_K1, IDC_DPP_BOTTOM_DISCRIMINATOR, IDC_DPP_TOP_DISCRIMINATOR, IDC_DPP_ADC_FREQUENCY, IDC_DPP_GAIN,
    IDC_DPP_CHANNELS,
};
// clang-format on

std::span<const int> DppInputs(EDppKind kind) {
    constexpr std::span<const int> BY_KIND[] = {FAST_ADC_INPUTS, VERSION_1_INPUTS, VERSION_2_INPUTS, VERSION_3_INPUTS,
                                                VERSION_4_INPUTS};
    return BY_KIND[static_cast<size_t>(kind)];
}

std::vector<TComplementPair> DppComplementPairs(EDppKind kind) {
    if (kind == EDppKind::FastAdc)
        return {{IDC_DPP_SLOW_K2, IDC_DPP_SLOW_K1}};
    return {{IDC_DPP_SLOW_K1, IDC_DPP_SLOW_K2}, {IDC_DPP_BASE_LINE_K1, IDC_DPP_BASE_LINE_K2}};
}

// What the rows of a list stand for; none for a field.
static std::span<const int32_t> ListValues(int parameter) {
    static constexpr int32_t SWITCH[] = {0, 1};
    static constexpr int32_t CHANNELS[] = {DPP_CHANNELS_2048, DPP_CHANNELS_4096};
    switch (parameter) {
    case IDC_DPP_CHANNELS:
        return CHANNELS;
    case IDC_DPP_BASE_LINE_MODE:
    case IDC_DPP_GAIN:
    case IDC_DPP_FEEDBACK:
    case IDC_DPP_EDGE_MODE:
    case IDC_DPP_K1_STEPPING:
        return SWITCH;
    default:
        return {};
    }
}

bool IsDppList(int parameter) {
    return !ListValues(parameter).empty();
}

static std::string EntryOf(EDppKind kind, int parameter, int32_t value) {
    constexpr int TIME_CONSTANT_DECIMALS = 2;
    if (parameter == IDC_DPP_TAU)
        return FormatDoubleTrimmed(DecodeTimeConstant(kind, value), TIME_CONSTANT_DECIMALS);
    const std::span<const int32_t> rows = ListValues(parameter);
    if (rows.empty())
        return std::to_string(value);
    const auto row = std::ranges::find(rows, value);
    return std::to_string(row != rows.end() ? row - rows.begin() : -1);
}

TDppEntries DppEntriesOf(const TDppSettingsBlock& block) {
    const EDppKind kind = DppKindOf(block).value();
    const TDppSettings settings = DecodeDppSettings(block);
    TDppEntries entries;
    for (const int parameter : DppInputs(kind))
        entries[parameter] = EntryOf(kind, parameter, settings.at(parameter));
    return entries;
}

static std::optional<int32_t> ParseUpTo(std::string_view text, int64_t limit) {
    const std::optional<int32_t> value = ParseInt(TrimText(text));
    // ParseInt clamps what is too large.
    return value && *value >= 0 && *value <= limit && ParseDouble(TrimText(text)) == *value ? value : std::nullopt;
}

std::string ComplementText(std::string_view leading) {
    const std::optional<int32_t> value = ParseUpTo(leading, DPP_COMPLEMENT_SUM);
    return value ? std::to_string(DPP_COMPLEMENT_SUM - *value) : std::string();
}

// `settings` has the new values of the earlier inputs, and the stored ones of this and the later.
static std::optional<int32_t> ValueOf(EDppKind kind, int parameter, std::string_view entry,
                                      const TDppSettings& settings) {
    if (parameter == IDC_DPP_TAU) {
        std::optional<int32_t> stored = settings.at(parameter);
        if (entry != EntryOf(kind, parameter, *stored))
            stored = EncodeTimeConstant(kind, ParseDouble(TrimText(entry)).value_or(0));
        return stored > 0 ? stored : std::nullopt;
    }
    if (const std::span<const int32_t> rows = ListValues(parameter); !rows.empty()) {
        const std::optional<int32_t> row = ParseUpTo(entry, std::ssize(rows) - 1);
        return row ? std::optional(rows[*row]) : std::nullopt;
    }
    return ParseUpTo(entry, parameter == IDC_DPP_BASE_LINE_OFFSET ? settings.at(IDC_DPP_ENERGY_SCALE)
                                                                  : DppParameterLimit(kind, parameter));
}

std::variant<TDppSettingsBlock, TDppWrongEntry> CollectDppSettings(const TDppEntries& entries,
                                                                   const TDppSettingsBlock& block) {
    const EDppKind kind = DppKindOf(block).value();
    const std::vector<TComplementPair> pairs = DppComplementPairs(kind);
    TDppSettings settings = DecodeDppSettings(block);
    for (const int parameter : DppInputs(kind)) {
        const std::optional<int32_t> value = ValueOf(kind, parameter, entries.at(parameter), settings);
        const auto pair = std::ranges::find(pairs, parameter, &TComplementPair::leading);
        if (!value || (pair != pairs.end() && *value > DPP_COMPLEMENT_SUM))
            return TDppWrongEntry{parameter};
        settings[parameter] = *value;
        if (pair != pairs.end())
            settings[pair->partner] = DPP_COMPLEMENT_SUM - *value;
    }
    return EncodeDppSettings(settings, block).value();
}
