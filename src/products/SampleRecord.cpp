#include "products/ProductRecords.h"

#include <algorithm>

// Describes the record for both reading and writing. The writer passes the current file version.
template<class TStream>
static void ExchangeSpectrum(TStream& stream, TSampleSpectrum& sample, int32_t version) {
    const auto exchange = [&](auto&... values) { (stream.Value(values), ...); };
    TSpectrum& spectrum = sample.spectrum;
    stream.Text(sample.fileName);
    stream.Text(sample.filePath);
    for (TDoubleTriple* triple : {&spectrum.calibration.energy, &spectrum.calibration.width})
        exchange(triple->c0, triple->c1, triple->c2);
    if (version == 10) {
        int32_t seconds = 0;
        stream.Value(seconds);
        spectrum.liveTime = seconds;
    } else {
        stream.Value(spectrum.liveTime);
    }
    stream.Value(spectrum.channelCount);
    stream.Values(spectrum.counts);
    exchange(spectrum.filter, spectrum.collimator); // former programs leave zeros here
    stream.TextField(sample.instrument, 98);
    if (version >= 19)
        exchange(spectrum.current, spectrum.voltage);
    if (version < 0x40800) {
        spectrum.realTime = spectrum.liveTime;
        return;
    }
    exchange(spectrum.realTime, spectrum.detectorTemperature, spectrum.dppTemperature, spectrum.atmosphere.flags);
    stream.Skip(7);
    exchange(spectrum.atmosphere.pressure, spectrum.atmosphere.humidity, spectrum.atmosphere.temperature);
}

static TSampleSpectrum ReadSpectrum(CByteReader& stream, int32_t version, const TTubeSettings& tube) {
    TSampleSpectrum sample;
    sample.spectrum.current = tube.current;
    sample.spectrum.voltage = tube.voltage;
    ExchangeSpectrum(stream, sample, version);
    sample.spectrum.channelCount = sample.spectrum.ChannelCount();
    return sample;
}

static std::shared_ptr<const CSampleSpectrum> ReadSpectrum(CByteReader& stream, int32_t version,
                                                           const TTubeSettings& tube,
                                                           const std::shared_ptr<CProductBytes>& file) {
    const size_t position = stream.Position();
    TSampleSpectrum sample = ReadSpectrum(stream, version, tube);
    if (!file)
        return std::make_shared<CSampleSpectrum>(sample);
    sample.spectrum.channelCount = 0; // thousands of them would take long to sum up for their count rates
    return std::make_shared<CSampleSpectrum>(sample, [=]() -> TResult<TSampleSpectrum> {
        const TResult<std::string_view> bytes = file->Get();
        if (!bytes)
            return bytes.Error();
        CByteReader again(*bytes);
        again.MoveTo(position);
        return ReadSpectrum(again, version, tube);
    });
}

CStandardSample ReadSample(CByteReader& stream, int32_t version, const TTubeSettings& main, const TTubeSettings& light,
                           const std::shared_ptr<CProductBytes>& file) {
    CStandardSample sample;
    stream.Values(sample.Certified);
    stream.Values(sample.CertifiedErrors);
    stream.Text(sample.Name);
    const bool hasMain = stream.Read<uint8_t>() != 0;
    const bool hasLight = stream.Read<uint8_t>() != 0;
    if (hasMain)
        sample.Main = ReadSpectrum(stream, version, main, file);
    if (hasLight)
        sample.Light = ReadSpectrum(stream, version, light, file);
    return sample;
}

TStatus WriteSample(CByteWriter& stream, const CStandardSample& sample) {
    stream.Values(sample.Certified);
    stream.Values(sample.CertifiedErrors);
    stream.Text(sample.Name);
    stream.Value(sample.Main != nullptr);
    stream.Value(sample.Light != nullptr);
    for (const auto& spectrum : {sample.Main, sample.Light})
        if (spectrum) {
            TResult<TSampleSpectrum> read = spectrum->Read();
            if (!read)
                return read.Error();
            ExchangeSpectrum(stream, *read, PRODUCT_FILE_VERSION);
        }
    return {};
}
