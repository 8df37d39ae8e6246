#pragma once

#include "device/DppIds.h"
#include "platform/Result.h"

#include <cstdint>
#include <filesystem>
#include <map>
#include <optional>
#include <string>

// The pulse processor keeps its shaping parameters in numbered slots. This is one slot as the instrument holds it.
struct TDppSettingsBlock {
    int slot = 0;
    int version = 0;  // of the firmware; 0 in the first generation
    std::string data; // empty: nothing has been read

    bool operator==(const TDppSettingsBlock&) const = default;
};

enum class EDppKind { FastAdc, Adc2, Adc2_2, Adc2_3, Adc2_4 };

// By length and version; none for a board that the program does not know.
std::optional<EDppKind> DppKindOf(const TDppSettingsBlock& block);

// Values are whole numbers as stored, but for BaseLineOffset: the block holds the energy scale less that offset.
using TDppSettings = std::map<EDppParameter, int32_t>;

// The coefficients of a complement pair add up to this.
constexpr int32_t DPP_COMPLEMENT_SUM = 32768;

// The values of Channels.
enum EDppChannels : int32_t { DPP_CHANNELS_2048 = 2, DPP_CHANNELS_4096 = 4 };

// The largest value that fits the parameter's place in the block; 0 for one that the kind lacks.
int32_t DppParameterLimit(EDppKind kind, EDppParameter parameter);

// Tau holds the time constant in fixed point. None: it does not fit.
double DecodeTimeConstant(EDppKind kind, int32_t stored);
std::optional<int32_t> EncodeTimeConstant(EDppKind kind, double timeConstant);

// Every parameter of the block's kind; empty when it has none.
TDppSettings DecodeDppSettings(const TDppSettingsBlock& block);
// The block with these values; other parameters, and bytes that no parameter covers, stay. None when the block has no
// kind or a value does not fit.
std::optional<TDppSettingsBlock> EncodeDppSettings(const TDppSettings& settings, TDppSettingsBlock block);

// One slot as an INI file. An existing file keeps its other sections and keys. Errors name the file.
TStatus ExportDppSettings(const TDppSettingsBlock& block, const std::filesystem::path& path);
// The block with the file's values; a missing key reads as 0. Refuses a file without a section of the block's kind and
// a value that is no whole number or does not fit.
TResult<TDppSettingsBlock> ImportDppSettings(const TDppSettingsBlock& block, const std::filesystem::path& path);
