#include "device/DppEntries.h"

#include "common/Numbers.h"
#include "platform/Text.h"

#include <algorithm>

using enum EDppParameter;

// clang-format off
constexpr EDppParameter FAST_ADC_INPUTS[] = {
    Tau, StartLevel, ResetLevel, SlowK2, DeadTime, SampleTime,
    BaseLineTime, FastMinimum, FastMaximum,
};
constexpr EDppParameter VERSION_1_INPUTS[] = {
    Tau, StartLevel, ResetLevel, ResetTime, AmpResetTime,
    AmpResetDelay, FastMinimum, FastMaximum, FastLength, SlowK1,
    RawDelay, SlowTime, DeadTime, SampleTime, BaseLineMode,
    FixedBaseLine, BaseLineTime, BaseLineK1, AdcFrequency, Gain,
    Channels,
};
constexpr EDppParameter VERSION_2_INPUTS[] = {
    Tau, RawDelay, ResetLevel, ResetTime, AmpResetTime,
    AmpResetDelay, StartLevel, FastPoints, FastIntegral, FastLength,
    FastMaximum, SlowEdge, SlowTime, SlowK1, DeadTime, SampleTime,
    NextPulseTime, BaseLineMode, FixedBaseLine, BaseLineTime,
    BaseLineK1, BottomDiscriminator, TopDiscriminator, AdcFrequency, Gain,
    Channels,
};
constexpr EDppParameter VERSION_3_INPUTS[] = {
    Tau, RawDelay, ResetTime, AmpResetTime, StartLevel,
    FastPoints, FastIntegral, FastLength, FastRejectTime, EdgeMode,
    EdgeParameter, SlowTime, K1Stepping, SlowK1, SlowK1End,
    SlowStep, DeadTime, SampleTime, NextPulseTime, BaseLineMode,
    FixedBaseLine, BaseLineTime, BaseLineK1, Feedback,
    FeedbackCoefficient, FeedbackStartTime, BottomDiscriminator, TopDiscriminator,
    AdcFrequency, Gain, Channels,
};
constexpr EDppParameter VERSION_4_INPUTS[] = {
    Tau, RawDelay, ResetLevel, ResetTime, AmpResetTime,
    AmpResetDelay, StartLevel, FastPoints, FastIntegral, FastLength,
    FastMaximum, SlowEdge, SlowTime, SlowK1, DeadTime, SampleTime,
    NextPulseTime, EnergyScale, BaseLineOffset, BaseLineTime,
    BaseLineK1, BottomDiscriminator, TopDiscriminator, AdcFrequency, Gain,
    Channels,
};
// clang-format on

std::span<const EDppParameter> DppInputs(EDppKind kind) {
    constexpr std::span<const EDppParameter> BY_KIND[] = {FAST_ADC_INPUTS, VERSION_1_INPUTS, VERSION_2_INPUTS,
                                                          VERSION_3_INPUTS, VERSION_4_INPUTS};
    return BY_KIND[static_cast<size_t>(kind)];
}

std::vector<TComplementPair> DppComplementPairs(EDppKind kind) {
    if (kind == EDppKind::FastAdc)
        return {{SlowK2, SlowK1}};
    return {{SlowK1, SlowK2}, {BaseLineK1, BaseLineK2}};
}

// What the rows of a list stand for; none for a field.
static std::span<const int32_t> ListValues(EDppParameter parameter) {
    static constexpr int32_t SWITCH[] = {0, 1};
    static constexpr int32_t CHANNELS[] = {DPP_CHANNELS_2048, DPP_CHANNELS_4096};
    switch (parameter) {
    case Channels:
        return CHANNELS;
    case BaseLineMode:
    case Gain:
    case Feedback:
    case EdgeMode:
    case K1Stepping:
        return SWITCH;
    default:
        return {};
    }
}

bool IsDppList(EDppParameter parameter) {
    return !ListValues(parameter).empty();
}

static std::string EntryOf(EDppKind kind, EDppParameter parameter, int32_t value) {
    constexpr int TIME_CONSTANT_DECIMALS = 2;
    if (parameter == Tau)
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
    for (const EDppParameter parameter : DppInputs(kind))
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
static std::optional<int32_t> ValueOf(EDppKind kind, EDppParameter parameter, std::string_view entry,
                                      const TDppSettings& settings) {
    if (parameter == Tau) {
        std::optional<int32_t> stored = settings.at(parameter);
        if (entry != EntryOf(kind, parameter, *stored))
            stored = EncodeTimeConstant(kind, ParseDouble(TrimText(entry)).value_or(0));
        return stored > 0 ? stored : std::nullopt;
    }
    if (const std::span<const int32_t> rows = ListValues(parameter); !rows.empty()) {
        const std::optional<int32_t> row = ParseUpTo(entry, std::ssize(rows) - 1);
        return row ? std::optional(rows[*row]) : std::nullopt;
    }
    return ParseUpTo(entry,
                     parameter == BaseLineOffset ? settings.at(EnergyScale) : DppParameterLimit(kind, parameter));
}

std::variant<TDppSettingsBlock, TDppWrongEntry> CollectDppSettings(const TDppEntries& entries,
                                                                   const TDppSettingsBlock& block) {
    const EDppKind kind = DppKindOf(block).value();
    const std::vector<TComplementPair> pairs = DppComplementPairs(kind);
    TDppSettings settings = DecodeDppSettings(block);
    for (const EDppParameter parameter : DppInputs(kind)) {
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
