#include "quantification/Artefacts.h"

#include "spectrum/SpectrumOperations.h"
#include "spectrum/Statistics.h"

#include <algorithm>
#include <cmath>

// Lines below the K edge of silicon cause no escape peak, and escape peaks below the least energy are ignored. Both are
// in keV.
constexpr double SILICON_K_EDGE = 1.839;
constexpr double LEAST_ESCAPE_ENERGY = 0.5;

// Peaks that would drown in the noise of the background at their place are left out.
static bool IsVisible(const TFpaRun& run, const TFpaWork& work, double energy, double height) {
    return height > NoiseAroundPeak(work.Background, energy, run.Settings) * run.Settings.ArtefactNoiseFactor;
}

// Peaks with fewer counts than this are skipped. Thousands of pairs of weak lines would otherwise cost time and add
// nothing.
constexpr double LEAST_AREA = 1e-4;

static void AddPeak(const TFpaRun& run, TFpaWork& work, double energy, double area) {
    if (area > LEAST_AREA)
        run.Profile.Add(PlaceOfPeak(energy, work.Background.calibration), area, work.Artefacts);
}

static void AddEscapePeaks(const TFpaRun& run, TFpaWork& work, const TFpaLineGroup& group) {
    const TEscapeSumParams& params = work.Source->EscapeSum;
    const auto escapeEnergy = [&params](const TFpaLineEntry& line) {
        return line.Record->Energy - ESCAPE_ENERGY + params.escapeOffset;
    };
    const auto area = [&](const TFpaLineEntry& line) {
        const bool escapes = line.Record->Energy >= SILICON_K_EDGE && escapeEnergy(line) >= LEAST_ESCAPE_ENERGY;
        return escapes ? params.escapeFactor * line.Record->EscapeIntensity * group.Amplitude * line.RelativeHeight : 0;
    };

    const double mainArea = area(group.Main());
    if (mainArea == 0 || !IsVisible(run, work, escapeEnergy(group.Main()), 1.7 * mainArea))
        return;
    for (const TFpaLineEntry& line : group.Lines)
        if (const double lineArea = area(line); lineArea >= mainArea * run.Settings.EscapeMinRatio)
            AddPeak(run, work, escapeEnergy(line), lineArea);
}

// Adds the sum peaks of two photons that arrive together, from the lines of two groups or of one.
static void AddSumPeaks(const TFpaRun& run, TFpaWork& work, const TFpaLineGroup& first, const TFpaLineGroup& second) {
    const TEscapeSumParams& params = work.Source->EscapeSum;
    const double rate = params.sumTime * first.Amplitude * second.Amplitude / work.Background.liveTime;
    const auto energy = [&params](const TFpaLineEntry& a, const TFpaLineEntry& b) {
        return a.Record->Energy + b.Record->Energy + params.sumOffset;
    };
    // Two different lines can arrive in either order, so their sum peak counts twice.
    const double mainArea =
        (&first == &second ? 1 : 2) * rate * first.Main().RelativeHeight * second.Main().RelativeHeight;
    const double mainEnergy = energy(first.Main(), second.Main());
    if (mainEnergy > work.Voltage || !IsVisible(run, work, mainEnergy, 2.5 * mainArea))
        return;

    for (size_t i = 0; i < first.Lines.size(); ++i) {
        for (size_t j = &first == &second ? i : 0; j < second.Lines.size(); ++j) {
            const TFpaLineEntry& a = first.Lines[i];
            const TFpaLineEntry& b = second.Lines[j];
            const double area = (&a == &b ? 1 : 2) * rate * a.RelativeHeight * b.RelativeHeight;
            if (energy(a, b) <= work.Voltage && area >= mainArea * run.Settings.SumMinRatio)
                AddPeak(run, work, energy(a, b), area);
        }
    }
}

// The measured region is not modelled by lines, so its escape peaks are computed channel by channel.
static void SetRegionEscape(TFpaWork& work) {
    const TFpaRegion& region = work.Source->MeasuredRegion;
    const TEscapeSumParams& params = work.Source->EscapeSum;
    const TSpectrum& net = work.Net;
    const TDoubleTriple& scale = net.calibration.energy;
    const double shift = ESCAPE_ENERGY - params.escapeOffset;
    const double below = EnergyFromChannel(std::floor(CalibChannelFromEnergy(region.Low, scale)) - 1, scale);
    const TChannelRange range = EnergyRangeToChannels(region.Low - shift, std::min(region.High - shift, below), scale,
                                                      static_cast<int>(work.Artefacts.size()));
    for (int channel = range.from; channel < range.to; ++channel) {
        const double source = EnergyFromChannel(channel, scale) + shift;
        const double escaped = SafeDivide(1, work.DataSet().GetNonEscapeEffect(source)) - 1;
        work.Artefacts[channel] =
            escaped * params.escapeFactor * InterpolateCounts(net, CalibChannelFromEnergy(source, scale));
    }
}

void UpdateArtefacts(const TFpaRun& run, TFpaWork& work) {
    const TEscapeSumParams& params = work.Source->EscapeSum;
    std::fill(work.Artefacts.begin(), work.Artefacts.end(), 0);
    std::vector<const TFpaLineGroup*> found;
    for (const TFpaLineGroup& group : work.Groups)
        if (group.Amplitude > 0)
            found.push_back(&group);

    if (params.escapeFactor != 0)
        for (const TFpaLineGroup* group : found)
            AddEscapePeaks(run, work, *group);
    if (params.sumTime != 0 && work.Background.liveTime > 0)
        for (size_t i = 0; i < found.size(); ++i)
            for (size_t j = i; j < found.size(); ++j)
                AddSumPeaks(run, work, *found[i], *found[j]);
    if (params.escapeFactor != 0 && work.Source->MeasuredRegion.High != 0)
        SetRegionEscape(work);
}
