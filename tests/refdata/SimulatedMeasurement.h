#pragma once

#include "refdata/Instrument.h"
#include "simulator/XraySpectrum.h"
#include "spectrum/Spectrum.h"

#include <numeric>
#include <random>

// What the simulated instrument measures in 60 seconds; its model shares no code with the reference data.
inline TSpectrum SimulateMeasurement(const TTubeSetting& setting, const char* sample) {
    TExcitation excitation{.voltage = setting.voltage};
    for (const TFoil& foil : setting.filter)
        excitation.filter.push_back({foil.element, foil.thickness});
    const std::array<double, CHANNELS> model = ModelSpectrum(excitation, ParseSample(sample));

    TSpectrum spectrum;
    spectrum.channelCount = CHANNELS;
    spectrum.voltage = setting.voltage;
    spectrum.current = 20;
    spectrum.liveTime = 60;
    spectrum.realTime = 62;
    spectrum.calibration = {{KEV_AT_CHANNEL_0, KEV_PER_CHANNEL, 0}, DefaultSpectrumCalibration.width};
    const double sum = std::accumulate(model.begin(), model.end(), 0.0);
    std::mt19937 random(1);
    for (int channel = 0; channel < CHANNELS; ++channel)
        if (const double expected = model[channel] / sum * 5e6; expected > 0)
            spectrum.counts[channel] = std::poisson_distribution<uint32_t>(expected)(random);
    return spectrum;
}
