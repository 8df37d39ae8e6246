#pragma once

#include "XraySpectrum.h"

#include <array>
#include <cstdint>
#include <random>

namespace simulator {

// Tube, beam path, sample and detector: what is switched and moved on one side, counts and times on the other. Time
// passes only in Advance.
class CAcquisition {
  public:
    // Conditions of the measurement; a change shows in the counts from the next moment on.
    void SetTube(double kiloVolts, double microAmperes);
    void SetSample(const TComposition& sample);
    // The path's voltage does not count. The area is in mm²; the alignment is the share of the beam that passes.
    void SetBeam(const TExcitation& path, double area, double alignment);
    void SetShutter(bool isOpen) { m_isShutterOpen = isOpen; }
    void SetHalfRange(bool isHalf) { m_isHalfRange = isHalf; } // 2,048 channels of double width
    // A photon of energy E is counted in the channel that belongs to E x gain + offset (keV). The gain is above 0.
    void SetDrift(double gain, double offset);

    void Start();
    void Stop();
    void Clear();
    void Advance(double seconds);

    bool IsOn() const { return m_isOn; }
    bool IsShutterOpen() const { return m_isShutterOpen; }
    double Voltage() const { return m_excitation.voltage * m_ramp; } // kV, as measured
    double Current() const { return m_isOn ? m_current : 0; }        // µA
    double SetVoltage() const { return m_excitation.voltage; }
    double SetCurrent() const { return m_current; }
    double RealTime() const { return m_realTime; } // s
    double LiveTime() const { return m_liveTime; }

    // Pulses a second at the detector, and those that get through the electronics.
    double InputRate() const;
    double OutputRate() const;

    // Counters of the instrument; they keep 24 bits on the wire.
    const std::array<uint32_t, CHANNELS>& Counts() const { return m_counts; }
    void RaiseCounts(uint32_t value);

  private:
    void Model();
    void ApplyDrift();
    int DrawChannel();

    TExcitation m_excitation;
    TComposition m_sample;
    double m_current = 10;
    double m_area = 1;
    double m_alignment = 1;
    bool m_isShutterOpen = true;
    bool m_isHalfRange = false;
    double m_gain = 1;
    double m_offset = 0;

    bool m_isOn = false;
    double m_ramp = 0; // share of the voltage that is reached
    double m_realTime = 0;
    double m_liveTime = 0;
    std::array<uint32_t, CHANNELS> m_counts{};

    std::array<double, CHANNELS> m_sum{}; // of the modelled spectrum up to each channel
    std::mt19937 m_random;
};

} // namespace simulator
