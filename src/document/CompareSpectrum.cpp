#include "document/CompareSpectrum.h"

#include "common/Numbers.h"
#include "document/Ids.h"
#include "platform/Files.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "spectrum/SpectrumBlocks.h"
#include "spectrum/SpectrumOperations.h"

#include <algorithm>
#include <limits>

EDrawMode DrawModeFromNumber(int32_t number) {
    const auto mode = static_cast<EDrawMode>(number);
    return EDrawMode::Points <= mode && mode <= EDrawMode::Bars ? mode : EDrawMode::Line;
}

std::string TCompareSpectrum::DisplayName() const {
    const std::string name = InstanceNumber == 0 ? Name : SafeFormat("%s(%d)", Name, InstanceNumber);
    return Missing ? SafeFormat(LoadText(IDS_MISSING_SPECTRUM), name) : name;
}

double TCompareSpectrum::ValueAt(int channel) const {
    return 0 <= channel && channel < std::ssize(Values) ? Values[channel] : 0;
}

const TCompareTerm* TCompareSpectrum::FindTerm(EEntryId entry) const {
    const auto found = std::ranges::find(Terms, entry, &TCompareTerm::Entry);
    return found == Terms.end() ? nullptr : &*found;
}

TResult<TCompareSpectrum> ReadSpectrumCounts(const std::filesystem::path& path) {
    // The path may come from a file of somebody else; reading a pipe or a device would never end.
    if (std::error_code ignored; !std::filesystem::is_regular_file(path, ignored))
        return TError{ERROR_FILE_MISSING, FormatSystemError(ERROR_FILE_MISSING)};
    const TResult<std::string> image = ReadWholeFile(path);
    if (!image)
        return image.Error();
    auto spectrum = std::make_shared<TSpectrum>();
    CByteReader reader(*image);
    ReadSpectrumStart(reader, *spectrum);
    if (!reader.IsGood())
        return DamagedError();
    return TCompareSpectrum{.Name = path.filename().string(), .Path = path, .Source = std::move(spectrum)};
}

TCompareSpectrum MakeCompareSpectrum(std::string label, const TSpectrum& spectrum, int32_t colour) {
    return {.Name = label,
            .Path = label,
            .Colour = colour,
            .Source = std::make_shared<TSpectrum>(spectrum),
            .IsComputed = true};
}

std::vector<uint32_t> ResampleOverlay(const TSpectrum& source, const TDoubleTriple& scale, int channelCount) {
    static constexpr double SAME_ENERGY = 1e-12;
    static constexpr double HIGHEST_COUNT = std::numeric_limits<uint32_t>::max();
    const std::span<const uint32_t> counts = source.Counts();
    const TDoubleTriple& sourceScale = source.calibration.energy;
    const int size = source.ChannelCount();
    const auto countAt = [&](int channel) -> double { return 0 <= channel && channel < size ? counts[channel] : 0; };

    std::vector<uint32_t> resampled(channelCount);
    for (int channel = 0; channel < channelCount; ++channel) {
        const double energy = EnergyFromChannel(channel, scale);
        const double position = ChannelFromEnergy(energy, sourceScale);
        if (!(-1 < position && position < size))
            continue;
        const int lower = static_cast<int>(position);
        const double lowerEnergy = EnergyFromChannel(lower, sourceScale);
        const double step = EnergyFromChannel(lower + 1, sourceScale) - lowerEnergy;
        double count = countAt(lower);
        if (std::abs(step) >= SAME_ENERGY)
            count += (energy - lowerEnergy) * (countAt(lower + 1) - count) / step + 0.5;
        resampled[channel] = count > 0 ? static_cast<uint32_t>(std::min(count, HIGHEST_COUNT)) : 0;
    }
    return resampled;
}

// A mean that is next to nothing beside the highest count would blow the curve up; 0 then says that there is none.
static double RangeMean(const TCompareSpectrum& entry, const TDoubleTriple& scale, TScaleRange range,
                        const auto& valueAt) {
    static constexpr double LARGEST_RATIO = 1e6;
    const TChannelRange channels =
        ChannelsBetweenEnergies(range.from, range.to, scale, static_cast<int>(entry.Counts.size()));
    if (channels.IsEmpty())
        return 0;
    double sum = 0;
    for (int channel = channels.from; channel < channels.to; ++channel)
        sum += valueAt(channel);
    const double mean = sum / (channels.to - channels.from);
    return std::ranges::max(entry.Counts) > LARGEST_RATIO * mean ? 0 : mean;
}

static double MeasureForScaling(const TCompareSpectrum& entry, const TDoubleTriple& scale, const TCompareRules& rules) {
    const auto background = [&](int channel) -> double { return entry.Background[channel]; };
    const auto shownCount = [&](int channel) {
        return std::max(0.0, entry.Counts[channel] - (rules.subtractBackground ? background(channel) : 0));
    };
    switch (rules.scale.by) {
    case ERelativeScale::LiveTime:
        return CheckScalable(entry, rules.scale) ? entry.Source->liveTime : rules.presetLiveTime;
    case ERelativeScale::RealTime:
        return CheckScalable(entry, rules.scale) ? entry.Source->realTime : rules.presetRealTime;
    case ERelativeScale::RangeMean:
        return RangeMean(entry, scale, rules.scale.range, shownCount);
    case ERelativeScale::BackgroundRangeMean:
        return RangeMean(entry, scale, rules.scale.backgroundRange, background);
    case ERelativeScale::Maximum:
        break;
    }
    double maximum = 0;
    for (int channel = 0; channel < std::ssize(entry.Counts); ++channel)
        maximum = std::max(maximum, shownCount(channel));
    return maximum;
}

double GetCompareScaleFactor(const TCompareSpectrum& entry, const TDoubleTriple& scale, const TCompareRules& rules) {
    if (!rules.scale.on || !entry.HasOwnSpectrum())
        return 1;
    const double factor = MeasureForScaling(entry, scale, rules);
    return std::isfinite(factor) && factor > 0 ? factor : 1;
}

bool CheckScalable(const TCompareSpectrum& entry, const TScaleSettings& scale) {
    if (entry.HasOwnSpectrum() && scale.Is(ERelativeScale::LiveTime))
        return entry.Source->liveTime != 0;
    if (entry.HasOwnSpectrum() && scale.Is(ERelativeScale::RealTime))
        return entry.Source->realTime > 0;
    return true;
}
