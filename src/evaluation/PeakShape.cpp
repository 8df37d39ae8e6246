#include "evaluation/PeakShape.h"

#include "spectrum/SpectrumOperations.h"

#include <algorithm>

TPeakSettings ReadPeakSettings(const CProductSettings& settings, ECondition condition) {
    return {.stripFactor = settings.GetReal(ESetting::BackgroundDetectionParam, condition),
            .minimalAmplitude = settings.GetReal(ESetting::MinimalPeakAmplitude),
            .peakVsBackground = settings.GetReal(ESetting::PeakVsBackground)};
}

TPeakArrays PreparePeakArrays(const TSpectrum& spectrum, double stripFactor, double lowestNet) {
    const auto [background, net] = ComputeBackground(spectrum, {0, spectrum.ChannelCount()}, stripFactor);
    TPeakArrays arrays{{background.Counts().begin(), background.Counts().end()},
                       {net.Counts().begin(), net.Counts().end()}};
    for (double& count : arrays.net)
        count = std::max(count, lowestNet);
    return arrays;
}

int FindMaxInRange(std::span<const double> values, TChannelRange range) {
    return static_cast<int>(std::max_element(values.begin() + range.from, values.begin() + range.to) - values.begin());
}
