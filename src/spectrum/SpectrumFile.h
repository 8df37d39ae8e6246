#pragma once

#include "common/PropertyStore.h"
#include "platform/Result.h"
#include "spectrum/Spectrum.h"

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Spectrum files (.wyv, .wyl) as bare spectra. Documents write the same format with more in it, which is skipped here.

struct TStoredSpectrum {
    TSpectrum spectrum;
    std::vector<int32_t> elements; // atomic numbers of the marked elements
    CPropertyStore properties;     // all that the file holds
};

// Stands in the place of the instrument's description when none has measured the spectrum.
constexpr std::string_view CALCULATED = "Calculated";

// The record's positions, temperatures and atmosphere as properties of its file. Documents also write the positions and
// temperatures that were not recorded.
enum class EUnrecorded { LeaveOut, Write };
void WriteSpectrumProperties(const TSpectrum& spectrum, CPropertyStore& properties, EUnrecorded unrecorded);
void ReadSpectrumProperties(const CPropertyStore& properties, TSpectrum& spectrum);

// ERROR_DAMAGED for what is no spectrum file.
TResult<TStoredSpectrum> LoadSpectrumFromMemory(std::string_view image);
TResult<TStoredSpectrum> LoadSpectrumFile(const std::filesystem::path& path);

// The image of a whole file. The record's slot, filter, temperatures and so on join the properties.
std::string SaveSpectrumToBuffer(const TSpectrum& spectrum, std::span<const int32_t> elements = {},
                                 CPropertyStore properties = {});

// On failure an existing file is as it was. The file gets the time of the property "AcqStartTime".
TStatus SaveSpectrumFile(const std::filesystem::path& path, const TSpectrum& spectrum,
                         std::span<const int32_t> elements = {}, CPropertyStore properties = {});
