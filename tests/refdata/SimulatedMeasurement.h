#pragma once

#include "refdata/Detector.h"
#include "simulator/Acquisition.h"
#include "spectrum/Spectrum.h"

#include <numeric>
#include <random>

// Spectra of the simulated instrument, whose model shares no code with the reference data, as a new document takes
// them: in 2,048 channels, with the scales of a new installation.

using simulator::CHANNELS;
using simulator::ModelSpectrum;
using simulator::ParseSample;
using simulator::TComposition;
using simulator::TExcitation;

inline TExcitation ExcitationOf(const TTubeSetting& setting) {
    TExcitation excitation{.voltage = setting.voltage};
    for (const TFoil& foil : setting.filter)
        excitation.filter.push_back({foil.element, foil.thickness});
    return excitation;
}

inline TSpectrum MakeDocumentSpectrum(const std::array<uint32_t, CHANNELS>& counts, double voltage) {
    TSpectrum spectrum;
    spectrum.voltage = voltage;
    spectrum.channelCount = CHANNELS / 2;
    spectrum.calibration = voltage > 15 ? USUAL_SCALES : LIGHT_SCALES;
    for (int channel = 0; channel < CHANNELS; ++channel)
        spectrum.counts[channel / 2] += counts[channel];
    return spectrum;
}

// Many counts without pile-up, with the noise that they have.
inline TSpectrum SimulateMeasurement(const TTubeSetting& setting, const char* sample) {
    const std::array<double, CHANNELS> model = ModelSpectrum(ExcitationOf(setting), ParseSample(sample));
    const double sum = std::accumulate(model.begin(), model.end(), 0.0);
    std::mt19937 random(1);
    std::array<uint32_t, CHANNELS> counts{};
    for (int channel = 0; channel < CHANNELS; ++channel)
        if (const double expected = model[channel] / sum * 5e6; expected > 0)
            counts[channel] = std::poisson_distribution<uint32_t>(expected)(random);

    TSpectrum spectrum = MakeDocumentSpectrum(counts, setting.voltage);
    spectrum.current = 20;
    spectrum.liveTime = 60;
    spectrum.realTime = 62;
    return spectrum;
}

// A measurement in twice as many channels.
inline TSpectrum InFinerChannels(const TSpectrum& measured) {
    TSpectrum fine = measured;
    fine.channelCount *= 2;
    fine.calibration.energy.c1 /= 2;
    for (uint32_t channel = 0; channel < fine.channelCount; ++channel)
        fine.counts[channel] = (measured.counts[channel / 2] + (channel + 1) % 2) / 2;
    return fine;
}

// Measurements one after the other, at the usual count rate, with their noise and pile-up.
inline std::vector<TSpectrum> SimulateRuns(const TTubeSetting& setting, const char* sample, double seconds, int count) {
    simulator::CAcquisition instrument;
    instrument.SetBeam(ExcitationOf(setting), 12.6, 1);
    instrument.SetSample(ParseSample(sample));
    instrument.SetTube(setting.voltage, 1);
    instrument.Start();
    instrument.Advance(1);
    instrument.SetTube(setting.voltage, 14500 / instrument.InputRate());

    std::vector<TSpectrum> spectra;
    while (std::ssize(spectra) < count) {
        instrument.Clear();
        instrument.Advance(seconds);
        TSpectrum& spectrum = spectra.emplace_back(MakeDocumentSpectrum(instrument.Counts(), instrument.Voltage()));
        spectrum.current = instrument.Current();
        spectrum.liveTime = instrument.LiveTime();
        spectrum.realTime = instrument.RealTime();
    }
    return spectra;
}

inline TSpectrum SimulateMinute(const TTubeSetting& setting, const char* sample) {
    return SimulateRuns(setting, sample, 60, 1).front();
}
