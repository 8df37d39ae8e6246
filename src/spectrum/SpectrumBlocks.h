#pragma once

#include "common/ByteStream.h"
#include "common/PropertyStore.h"
#include "spectrum/Spectrum.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

// The blocks of a spectrum file, for all that read or write one: header and counts, marked elements, comparison
// spectra, tube, properties. Only documents know the comparison spectra; a bare spectrum has an empty block there.

// What only documents keep in the header.
struct TDocumentHeader {
    int32_t back = 0; // carried from file to file
    std::string comment;
};

enum class EHeaderTimes { Unknown, LiveTimeOnly, LiveAndRealTime };

// Fills calibration, times, channel count and counts; fails when they are not all there. Files of the old form have a
// live time in whole seconds only.
EHeaderTimes ReadSpectrumStart(CByteReader& reader, TSpectrum& spectrum, TDocumentHeader* document = nullptr);
void WriteSpectrumStart(CByteWriter& writer, const TSpectrum& spectrum, const TDocumentHeader* document = nullptr);

// Stored as atomic numbers minus one, which the reader gives back as they are: a damaged file may hold anything.
std::vector<int32_t> ReadMarkedElements(CByteReader& reader);
void WriteMarkedElements(CByteWriter& writer, std::span<const int32_t> atomicNumbers);

// Current and voltage, and a copy of the header's real time, which the reader gives back.
constexpr size_t TUBE_BLOCK_SIZE = 24;
double ReadTubeBlock(CByteReader& reader, TSpectrum& spectrum);
void WriteTubeBlock(CByteWriter& writer, const TSpectrum& spectrum);

// Merges into the store; false, with the store unchanged, when the block is not there or damaged.
constexpr std::string_view REGISTRY_TAG{"[SPECTRUM-REGISTRY]", 20};
bool ReadRegistryBlock(CByteReader& reader, CPropertyStore& properties);
void WriteRegistryBlock(CByteWriter& writer, const CPropertyStore& properties);
