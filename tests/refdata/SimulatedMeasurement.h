#pragma once

#include "refdata/Instrument.h"
#include "simulator/Acquisition.h"
#include "spectrum/Spectrum.h"

#include <numeric>
#include <random>

inline TExcitation ExcitationOf(const TTubeSetting& setting) {
    TExcitation excitation{.voltage = setting.voltage};
    for (const TFoil& foil : setting.filter)
        excitation.filter.push_back({foil.element, foil.thickness});
    return excitation;
}

// What the simulated instrument measures in 60 seconds; its model shares no code with the reference data.
inline TSpectrum SimulateMeasurement(const TTubeSetting& setting, const char* sample) {
    const std::array<double, CHANNELS> model = ModelSpectrum(ExcitationOf(setting), ParseSample(sample));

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

// The same as a new document gets it: at the usual count rate, with pile-up, in 2,048 channels that nobody has
// calibrated.
inline TSpectrum SimulateNewDocument(const TTubeSetting& setting, const char* sample) {
    CAcquisition instrument;
    instrument.SetBeam(ExcitationOf(setting), 12.6, 1);
    instrument.SetSample(ParseSample(sample));
    instrument.SetTube(setting.voltage, 1);
    instrument.Start();
    instrument.Advance(1);
    instrument.SetTube(setting.voltage, 14500 / instrument.InputRate());
    instrument.Clear();
    instrument.Advance(60);

    TSpectrum spectrum;
    spectrum.channelCount = CHANNELS / 2;
    spectrum.voltage = instrument.Voltage();
    spectrum.current = instrument.Current();
    spectrum.liveTime = instrument.LiveTime();
    spectrum.realTime = instrument.RealTime();
    spectrum.calibration = DefaultSpectrumCalibration;
    for (int channel = 0; channel < CHANNELS; ++channel)
        spectrum.counts[channel / 2] += instrument.Counts()[channel];
    return spectrum;
}
