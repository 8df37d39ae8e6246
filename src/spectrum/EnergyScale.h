#pragma once

#include <cmath>

// Energies are keV, channels real numbers: channel i of a spectrum is at i.

// The polynomial c0 + c1 x + c2 x2.
struct TDoubleTriple {
    double c0 = 0;
    double c1 = 0;
    double c2 = 0;
    bool operator==(const TDoubleTriple&) const = default;
};

struct TSpectrumCalibration {
    TDoubleTriple energy; // of a channel
    TDoubleTriple width;  // full width at half maximum of a peak, in keV, by its energy
    bool operator==(const TSpectrumCalibration&) const = default;
};

constexpr TSpectrumCalibration DefaultSpectrumCalibration{{-0.00807651, 0.0191819, 0}, {0.13688365, 0.00527771, 0}};

inline double EnergyFromChannel(double channel, const TDoubleTriple& scale) {
    return scale.c0 + scale.c1 * channel + scale.c2 * channel * channel;
}

inline double WidthFromEnergy(double energy, const TDoubleTriple& width) {
    return width.c0 + width.c1 * energy + width.c2 * energy * energy;
}

// In converting an energy to a channel, coefficients below a threshold count as 0. The Calib functions use the
// threshold for processing, the others the one for what is shown and edited.
constexpr double PROCESSING_THRESHOLD = 1e-9;
constexpr double DISPLAY_THRESHOLD = 1e-11;

// Beyond the turning point of a bent scale an energy has no channel: the result is then no number.
inline double ChannelFromEnergy(double energy, const TDoubleTriple& scale, double threshold = DISPLAY_THRESHOLD) {
    const double distance = energy - scale.c0;
    if (std::abs(scale.c2) >= threshold)
        return (-scale.c1 + std::sqrt(scale.c1 * scale.c1 + 4 * scale.c2 * distance)) / (2 * scale.c2);
    return std::abs(scale.c1) >= threshold ? distance / scale.c1 : 0;
}

inline double CalibChannelFromEnergy(double energy, const TDoubleTriple& scale) {
    return ChannelFromEnergy(energy, scale, PROCESSING_THRESHOLD);
}

// The width of a peak in channels, by its energy.
inline double PeakWidthInChannels(double energy, const TSpectrumCalibration& calibration,
                                  double threshold = DISPLAY_THRESHOLD) {
    const double width = WidthFromEnergy(energy, calibration.width);
    const double lower = energy - width / 2;
    return ChannelFromEnergy(lower + width, calibration.energy, threshold) -
           ChannelFromEnergy(lower, calibration.energy, threshold);
}

inline double CalibPeakWidthInChannels(double energy, const TSpectrumCalibration& calibration) {
    return PeakWidthInChannels(energy, calibration, PROCESSING_THRESHOLD);
}

// The same by its channel; 1e9 or -1e9 where the scale does not rise.
inline double PeakWidthAtChannel(double channel, const TSpectrumCalibration& calibration) {
    const double width = WidthFromEnergy(EnergyFromChannel(channel, calibration.energy), calibration.width);
    const double slope = calibration.energy.c1 + 2 * calibration.energy.c2 * channel;
    if (slope == 0)
        return width > 0 ? 1e9 : -1e9;
    return width / slope;
}

// The standard deviation of a normal distribution from its full width at half maximum.
constexpr double FwhmToSigma(double width) {
    return width * 0.42466090014400953;
}
