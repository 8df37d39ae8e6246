#pragma once

#include "quantification/FpaJob.h"
#include "quantification/FpaSettings.h"
#include "spectrum/Spectrum.h"

#include <span>

// Where a peak lies in a spectrum, in channels.
struct TPeakPlace {
    double centre = 0;
    double sigma = 0;

    TChannelRange Window(double sigmas, int channelCount) const {
        return ChannelWindowAround(centre, sigmas * sigma, sigmas * sigma, channelCount);
    }
};
TPeakPlace PlaceOfPeak(double energy, const TSpectrumCalibration& calibration);

// Counting noise in the window of a peak.
double NoiseAroundPeak(const TSpectrum& spectrum, double energy, const TFpaSettings& settings);

// The shape of all peaks of a run.
class CLineProfile {
  public:
    CLineProfile(const TFpaSettings& settings, const TFpaLineShape& shape);

    // The channels that a peak reaches.
    TChannelRange Range(const TPeakPlace& peak, int channelCount) const;
    // Adds a peak of so many counts to channels of a model that begins with channel `from`.
    void Add(const TPeakPlace& peak, double area, std::span<double> model, int from = 0) const;

  private:
    double MeasuredShape(double x) const;

    const TFpaLineShape& m_shape;
    double m_left; // in standard deviations
    double m_right;
};
