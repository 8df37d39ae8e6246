#include "refdata/SampleSpectrum.h"

#include "quantification/FpaSolver.h"
#include "spectrum/SpectrumOperations.h"

#include <cmath>
#include <random>

TSpectrum ModelSampleSpectrum(const TXRayDataSet& dataSet, std::span<const TElementValue> composition, double counts) {
    TSpectrum spectrum;
    spectrum.calibration = DefaultSpectrumCalibration;
    spectrum.channelCount = MAX_CHANNELS;
    spectrum.voltage = dataSet.Voltage;
    spectrum.current = 50;
    spectrum.liveTime = 100;
    spectrum.realTime = 110;

    TFpaInput job;
    job.Spectra.push_back({.Spectrum = &spectrum, .DataSet = &dataSet});
    for (const TElementValue& part : composition)
        job.Elements.push_back({part.number, 0, part.value});
    // Sum peaks grow with the square of the counts, so the second round is only nearly exact.
    double factor = 1e6;
    TSpectrum model = spectrum;
    for (int round = 0; round < 2; ++round) {
        TFpaResults results;
        if (RunFpa(job, {EFpaRunMode::ModelSpectra, true, 0, factor}, {}, results) != EFpaError::None)
            return spectrum;
        model = results.FitRecords[0].Fit;
        factor *= counts / static_cast<double>(GetTotalCounts(model));
    }
    return model;
}

void AddBackgroundAndNoise(TSpectrum& spectrum, double share, uint32_t seed) {
    const double middle = 0.4 * spectrum.voltage;
    const auto density = [&](int channel) {
        const double x = (EnergyFromChannel(channel, spectrum.calibration.energy) - middle) / (0.3 * spectrum.voltage);
        return std::exp(-x * x);
    };
    double sum = 0;
    for (int channel = 0; channel < spectrum.ChannelCount(); ++channel)
        sum += density(channel);
    const double scale = share * static_cast<double>(GetTotalCounts(spectrum)) / sum;

    std::mt19937 random(seed);
    for (int channel = 0; channel < spectrum.ChannelCount(); ++channel) {
        const double expected = spectrum.counts[channel] + scale * density(channel);
        spectrum.counts[channel] = expected > 0 ? std::poisson_distribution<uint32_t>(expected)(random) : 0;
    }
}
