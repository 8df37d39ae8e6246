#include "spectrum/SpectrumBlocks.h"

#include "common/Elements.h"

#include <algorithm>

static constexpr std::string_view SIGNATURE = "Tornhale Spectrum Format";
static constexpr size_t ENERGY_SCALE_PLACE = 32;
static constexpr size_t TIMES_PLACE = 96;
static constexpr size_t CHANNELS_PLACE = 256;
static constexpr size_t COMMENT_SIZE = 100;

// Energy scale and peak widths follow each other as six numbers.
static_assert(sizeof(TSpectrumCalibration) == 6 * sizeof(double));

static void ExchangeCalibration(auto& stream, auto& calibration) {
    for (auto* triple : {&calibration.energy, &calibration.width})
        for (auto* coefficient : {&triple->c0, &triple->c1, &triple->c2})
            stream.Value(*coefficient);
}

static void ReadDocumentHeader(CByteReader& reader, size_t backPlace, size_t commentPlace, TDocumentHeader& document) {
    reader.MoveTo(backPlace);
    if (reader.Bytes(4) == "BACK")
        reader.Value(document.back);
    reader.MoveTo(commentPlace);
    if (reader.Bytes(3) == "COM")
        reader.TextField(document.comment, COMMENT_SIZE);
}

EHeaderTimes ReadSpectrumStart(CByteReader& reader, TSpectrum& spectrum, TDocumentHeader* document) {
    reader.Tag(SIGNATURE);
    reader.MoveTo(ENERGY_SCALE_PLACE);
    ExchangeCalibration(reader, spectrum.calibration);

    reader.MoveTo(TIMES_PLACE);
    const std::string_view tag = reader.Bytes(4);
    EHeaderTimes times = EHeaderTimes::Unknown;
    if (tag == "LIVE") {
        times = EHeaderTimes::LiveAndRealTime;
        reader.Value(spectrum.liveTime);
        reader.Value(spectrum.realTime);
    } else if (tag == "TIME") {
        times = EHeaderTimes::LiveTimeOnly;
        spectrum.liveTime = reader.Read<int32_t>();
    }
    if (document && times == EHeaderTimes::LiveAndRealTime)
        ReadDocumentHeader(reader, 116, 124, *document);
    if (document && times == EHeaderTimes::LiveTimeOnly)
        ReadDocumentHeader(reader, 106, 152, *document);

    reader.MoveTo(CHANNELS_PLACE);
    spectrum.channelCount = reader.ReadCount(MAX_CHANNELS);
    std::span<uint32_t> counts = spectrum.Counts();
    reader.Values(counts);
    return times;
}

void WriteSpectrumStart(CByteWriter& writer, const TSpectrum& spectrum, const TDocumentHeader* document) {
    writer.Tag(SIGNATURE);
    writer.Skip(ENERGY_SCALE_PLACE - SIGNATURE.size(), ' ');
    ExchangeCalibration(writer, spectrum.calibration);
    writer.Skip(TIMES_PLACE - ENERGY_SCALE_PLACE - sizeof(TSpectrumCalibration), ' ');
    writer.Tag("LIVE");
    writer.Value(spectrum.liveTime);
    writer.Value(spectrum.realTime);
    if (document) {
        writer.Tag("BACK");
        writer.Value(document->back);
        writer.Tag("COM");
        writer.TextField(document->comment, COMMENT_SIZE);
    }
    writer.Skip(CHANNELS_PLACE - 1 - writer.Position(), ' ');
    writer.Skip(1);
    writer.Value(static_cast<uint32_t>(spectrum.ChannelCount()));
    writer.Values(spectrum.Counts());
}

std::vector<int32_t> ReadMarkedElements(CByteReader& reader) {
    const int32_t count = reader.ReadCount(ELEMENT_COUNT);
    std::vector<int32_t> entries(count > 0 ? ELEMENT_COUNT : 0);
    reader.Values(entries);
    entries.resize(count);
    return entries;
}

void WriteMarkedElements(CByteWriter& writer, std::span<const int32_t> atomicNumbers) {
    atomicNumbers = atomicNumbers.first(std::min<size_t>(atomicNumbers.size(), ELEMENT_COUNT));
    writer.Value(static_cast<int32_t>(atomicNumbers.size()));
    if (atomicNumbers.empty())
        return;
    for (const int32_t number : atomicNumbers)
        writer.Value(number - 1);
    writer.Skip((ELEMENT_COUNT - atomicNumbers.size()) * sizeof(int32_t));
}

double ReadTubeBlock(CByteReader& reader, TSpectrum& spectrum) {
    reader.Value(spectrum.current);
    reader.Value(spectrum.voltage);
    return reader.Read<double>();
}

void WriteTubeBlock(CByteWriter& writer, const TSpectrum& spectrum) {
    writer.Value(spectrum.current);
    writer.Value(spectrum.voltage);
    writer.Value(spectrum.realTime);
}

bool ReadRegistryBlock(CByteReader& reader, CPropertyStore& properties) {
    ExchangePropertyBlock(reader, UpToNul(REGISTRY_TAG), properties);
    return reader.IsGood();
}

void WriteRegistryBlock(CByteWriter& writer, const CPropertyStore& properties) {
    ExchangePropertyBlock(writer, UpToNul(REGISTRY_TAG), properties);
}
