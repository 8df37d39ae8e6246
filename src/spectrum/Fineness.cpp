#include "spectrum/Fineness.h"

#include "spectrum/Statistics.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

// The carats whose mass fraction has more than four decimals. Results are rounded to four, so such a carat is reached
// at its fraction cut after the fourth decimal.
struct TCaratStep {
    double from;
    double below;
    int carats;
};

} // namespace

static constexpr TCaratStep StepAt(int carats) {
    return {carats * 10000 / 24 / 10000.0, carats / 24.0, carats};
}

static constexpr TCaratStep CARAT_STEPS[] = {
    StepAt(1),  StepAt(2),  StepAt(4),  StepAt(5),  StepAt(7),  StepAt(8),  StepAt(10), StepAt(11),         StepAt(13),
    StepAt(14), StepAt(16), StepAt(17), StepAt(19), StepAt(20), StepAt(22), StepAt(23), {0.9995, 1e256, 24}};

static double HalfOfDecimal(int digit) {
    return 0.5 / std::pow(10.0, digit);
}

static double CutDecimals(double value, int digits) {
    const double scale = std::pow(10.0, digits);
    return std::floor(value * scale) / scale;
}

double CaratsFromFraction(double fraction, int roundingDigits, int digits) {
    const double rounded = fraction + HalfOfDecimal(roundingDigits);
    const auto step = std::ranges::upper_bound(CARAT_STEPS, fraction, {}, &TCaratStep::below);
    if (step != std::end(CARAT_STEPS) && rounded >= step->from)
        return step->carats;
    return CutDecimals(rounded * 24, digits);
}

double MillesimalFromFraction(double fraction, int roundingDigits, int digits) {
    return CutDecimals((fraction + HalfOfDecimal(roundingDigits)) * 1000, digits);
}

double FirstStandardNotAbove(std::span<const double> standards, double value) {
    const auto standard = std::ranges::find_if(standards, [=](double standard) { return standard <= value; });
    return standard != standards.end() ? *standard : 0;
}

// The share of counts that the model has too many of, less the share that it lacks, in the middle of a line. None when
// the line lies outside the spectrum.
static std::optional<double> LineMisfit(double energy, const TSpectrum& net, const TSpectrum& artefacts,
                                        const TSpectrum& lines) {
    const double centre = CalibChannelFromEnergy(energy, net.calibration.energy);
    const double half = FwhmToSigma(CalibPeakWidthInChannels(energy, net.calibration)) / 2;
    const TChannelRange window = ChannelWindowAround(centre, half, half, net.ChannelCount());
    if (window.IsEmpty())
        return std::nullopt;
    double excess = 0, lack = 0, modelled = 0, measured = 0;
    for (int channel = window.from; channel < window.to; ++channel) {
        const double data = static_cast<double>(net.counts[channel]) - artefacts.counts[channel];
        const double model = lines.counts[channel];
        (model > data ? excess : lack) += std::abs(model - data);
        modelled += model;
        measured += data;
    }
    return SafeDivide(excess, modelled) - SafeDivide(lack, measured);
}

TPlatingResult PlatingTest(int32_t element, double concentration, double intensity, const TSpectrum& net,
                           const TSpectrum& artefacts, const TSpectrum& lines, const TGoldPlatingSettings& settings) {
    static constexpr struct {
        int32_t element;
        double alpha; // keV
        double beta;
    } Metals[] = {{79, 9.705, 11.485}, {78, 9.434, 11.117}};
    const auto metal = std::ranges::find(Metals, element, [](const auto& row) { return row.element; });
    if (metal == std::end(Metals))
        return {};
    if (concentration > settings.minConcForDirectPossible && concentration <= settings.maxConcForDirectPossible)
        return {-1, EPlating::Possible};
    if (intensity < settings.minInt)
        return {};
    const std::optional<double> alpha = LineMisfit(metal->alpha, net, artefacts, lines);
    const std::optional<double> beta = LineMisfit(metal->beta, net, artefacts, lines);
    if (!alpha || !beta)
        return {};
    const double estimate = std::abs(*alpha - *beta);
    return {estimate, estimate > settings.veryPossible ? EPlating::VeryPossible
                      : estimate > settings.possible   ? EPlating::Possible
                                                       : EPlating::Unlikely};
}
