#include "spectrum/SpectrumFile.h"

#include "common/Elements.h"
#include "platform/Files.h"
#include "spectrum/AcquisitionTime.h"
#include "spectrum/SpectrumBlocks.h"

#include <cmath>

static constexpr const char* SECTION = "Properties";

// Files count these positions from 0, TSpectrum from 1.
static constexpr struct {
    const char* key;
    uint8_t TSpectrum::*position;
} POSITIONS[] = {{"DppSlot", &TSpectrum::dppSlot},
                 {"Task", &TSpectrum::task},
                 {"Filter", &TSpectrum::filter},
                 {"Collimator", &TSpectrum::collimator}};

static constexpr struct {
    const char* key;
    double TSpectrum::*temperature;
} TEMPERATURES[] = {{"temp.det", &TSpectrum::detectorTemperature}, {"temp.dpp", &TSpectrum::dppTemperature}};

static constexpr struct {
    const char* key;
    uint8_t flag;
    double TAtmosphere::*value;
} CONDITIONS[] = {{"atmo.P", ATMOSPHERE_PRESSURE, &TAtmosphere::pressure},
                  {"atmo.RH", ATMOSPHERE_HUMIDITY, &TAtmosphere::humidity},
                  {"atmo.T", ATMOSPHERE_TEMPERATURE, &TAtmosphere::temperature}};

void ReadSpectrumProperties(const CPropertyStore& properties, TSpectrum& spectrum) {
    for (const auto& [key, position] : POSITIONS) {
        const int32_t stored = properties.GetInt(SECTION, key, -1);
        spectrum.*position = stored >= 0 && stored < 255 ? static_cast<uint8_t>(stored + 1) : 0;
    }
    for (const auto& [key, temperature] : TEMPERATURES)
        spectrum.*temperature = properties.GetRecord<double>(SECTION, key).value_or(0);
    for (const auto& [key, flag, value] : CONDITIONS)
        if (const std::optional<double> stored = properties.GetRecord<double>(SECTION, key)) {
            spectrum.atmosphere.flags |= flag;
            spectrum.atmosphere.*value = *stored;
        }
}

void WriteSpectrumProperties(const TSpectrum& spectrum, CPropertyStore& properties, EUnrecorded unrecorded) {
    const bool writeAll = unrecorded == EUnrecorded::Write;
    for (const auto& [key, position] : POSITIONS)
        if (writeAll || spectrum.*position != 0)
            properties.SetInt(SECTION, key, spectrum.*position - 1);
    for (const auto& [key, temperature] : TEMPERATURES)
        if (writeAll || (spectrum.*temperature != 0 && !std::isnan(spectrum.*temperature)))
            properties.SetRecord(SECTION, key, spectrum.*temperature);
    for (const auto& [key, flag, value] : CONDITIONS)
        if (spectrum.atmosphere.flags & flag)
            properties.SetRecord(SECTION, key, spectrum.atmosphere.*value);
}

// Where the properties begin, or the end of a file without them; the tube block stands just before. None when the file
// ends inside the tag.
static std::optional<size_t> FindRegistry(std::string_view image, size_t after) {
    const size_t found = image.find(REGISTRY_TAG, after);
    if (found != std::string_view::npos)
        return found;
    for (size_t size = 1; size < REGISTRY_TAG.size(); ++size)
        if (image.ends_with(REGISTRY_TAG.substr(0, size)))
            return std::nullopt;
    return image.size();
}

// The size of an empty block of comparison spectra. At least this much lies between the marked elements and the tube
// block.
static constexpr size_t EMPTY_COMPARISON_SIZE = 25;

static bool ParseSpectrum(std::string_view image, TStoredSpectrum& stored) {
    TSpectrum& spectrum = stored.spectrum;
    CByteReader reader(image);
    const EHeaderTimes times = ReadSpectrumStart(reader, spectrum);
    if (times == EHeaderTimes::LiveTimeOnly)
        spectrum.realTime = spectrum.liveTime;
    for (const int32_t entry : ReadMarkedElements(reader))
        if (entry >= 0 && entry < ELEMENT_COUNT)
            stored.elements.push_back(entry + 1);
    if (!reader.IsGood() || times == EHeaderTimes::Unknown || spectrum.channelCount % 512 != 0)
        return false;

    const std::optional<size_t> registry = FindRegistry(image, reader.Position());
    if (!registry || *registry < reader.Position() + EMPTY_COMPARISON_SIZE + TUBE_BLOCK_SIZE)
        return false;
    reader.MoveTo(*registry - TUBE_BLOCK_SIZE);
    const double realTime = ReadTubeBlock(reader, spectrum);
    // The tube block repeats the real time. If a file was cut among the comparison spectra, its last bytes are no tube
    // block and the times differ.
    if (reader.Left() == 0 && times == EHeaderTimes::LiveAndRealTime && realTime != spectrum.realTime)
        return false;
    if (reader.Left() > 0 && !ReadRegistryBlock(reader, stored.properties))
        return false;
    ReadSpectrumProperties(stored.properties, spectrum);
    return reader.IsGood();
}

TResult<TStoredSpectrum> LoadSpectrumFromMemory(std::string_view image) {
    TStoredSpectrum stored;
    if (!ParseSpectrum(image, stored))
        return DamagedError();
    return stored;
}

TResult<TStoredSpectrum> LoadSpectrumFile(const std::filesystem::path& path) {
    const TResult<std::string> image = ReadWholeFile(path);
    if (!image)
        return image.Error();
    return LoadSpectrumFromMemory(*image);
}

std::string SaveSpectrumToBuffer(const TSpectrum& spectrum, std::span<const int32_t> elements,
                                 CPropertyStore properties) {
    WriteSpectrumProperties(spectrum, properties, EUnrecorded::LeaveOut);
    CByteWriter writer;
    WriteSpectrumStart(writer, spectrum);
    WriteMarkedElements(writer, elements);
    writer.Skip(EMPTY_COMPARISON_SIZE);
    WriteTubeBlock(writer, spectrum);
    WriteRegistryBlock(writer, properties);
    return writer.Written();
}

TStatus SaveSpectrumFile(const std::filesystem::path& path, const TSpectrum& spectrum,
                         std::span<const int32_t> elements, CPropertyStore properties) {
    const std::optional<TLocalTime> start = GetAcquisitionStart(properties);
    const TStatus written = ReplaceWholeFile(path, SaveSpectrumToBuffer(spectrum, elements, std::move(properties)));
    if (written && start)
        SetFileTime(path, *start);
    return written;
}
