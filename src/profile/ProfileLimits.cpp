#include "profile/ProfileLimits.h"

#include "common/TextSearch.h"
#include "profile/ProfileAccess.h"
#include "profile/ProfileTexts.h"

#include <algorithm>
#include <cmath>

static constexpr int ALUMINIUM = 13;
static constexpr int LEAD = 82;

static double OptimalCountRate(const THardwareProfile& profile, int taskNumber) {
    const TProfileTask* task = GetProfileTask(profile, taskNumber);
    return task ? task->optCR : 15000;
}

static double LightReadyTime(const THardwareProfile& profile) {
    const TProfileTask* task = GetProfileTask(profile, 2);
    return task && task->readyTime != 0 ? task->readyTime / 1000.0 : 5;
}

// The seconds for two million counts, in round numbers.
static double AcquisitionTime(const THardwareProfile& profile) {
    const TProfileTask* task = GetProfileTask(profile, 1);
    if (!task || task->optCR == 0)
        return 100;
    const int seconds = 2000000 / task->optCR;
    if (seconds <= 10)
        return 10;
    const int step = seconds <= 50 ? 5 : 10;
    return (seconds + step - 1) / step * step;
}

// Unlike std::clamp, this allows a lower bound that lies above the upper one.
static double Clamp(double value, double lowest, double highest) {
    return value < lowest ? lowest : std::min(value, highest);
}

double GetProfileLimit(const THardwareProfile& profile, EProfileLimit limit, bool home) {
    const TProfileTube& tube = profile.tub;
    switch (limit) {
    case EProfileLimit::MaxCountRate:
        return OptimalCountRate(profile, 1) * 1.1;
    case EProfileLimit::MinCountRate:
        return OptimalCountRate(profile, 1) * 0.9;
    case EProfileLimit::LightMaxCountRate:
        return OptimalCountRate(profile, 2) * 1.1;
    case EProfileLimit::LightMinCountRate:
        return OptimalCountRate(profile, 2) * 0.9;
    case EProfileLimit::LightReadyTime:
        return LightReadyTime(profile);
    case EProfileLimit::LiveTime:
    case EProfileLimit::RealTime:
        return AcquisitionTime(profile);
    case EProfileLimit::LowestCurrent:
        return home ? std::min(tube.minI, 0.1) : tube.minI;
    case EProfileLimit::HighestCurrent:
        return tube.maxI;
    case EProfileLimit::Current:
        return Clamp(10, tube.minI, tube.maxI);
    case EProfileLimit::LightCurrent:
        return Clamp(25, tube.minI, tube.maxI);
    case EProfileLimit::LowestVoltage:
        return tube.minU;
    case EProfileLimit::HighestVoltage:
        return tube.maxU;
    case EProfileLimit::Voltage:
        return Clamp(std::round(tube.maxU - 5), tube.minU, tube.maxU);
    case EProfileLimit::LightVoltage:
        return Clamp(10, tube.minU, tube.maxU);
    case EProfileLimit::BeamAngles:
        return profile.geo.in + profile.geo.out;
    case EProfileLimit::IncidenceAngle:
        return profile.geo.in;
    case EProfileLimit::Filter:
    case EProfileLimit::LightFilter:
        return DefaultFilterIndex(profile, limit == EProfileLimit::LightFilter);
    case EProfileLimit::Collimator:
    case EProfileLimit::LightCollimator:
        return LargestSpotCollimatorIndex(profile);
    }
    return 0;
}

int DefaultFilterIndex(const THardwareProfile& profile, bool light) {
    const auto find = [&](auto suits) {
        const auto filter = std::find_if(profile.filters.begin(), profile.filters.end(),
                                         [&](const auto& candidate) { return candidate && suits(*candidate); });
        return filter == profile.filters.end() ? -1 : static_cast<int>(filter - profile.filters.begin());
    };
    if (light) {
        const int noFilter = find(IsProfileFilterEmpty);
        return noFilter >= 0 ? noFilter : profile.filters[1] ? 1 : 0;
    }
    const int aluminium = find([](const TProfileFilter& f) { return f.maAt == ALUMINIUM && f.seAt == 0; });
    if (aluminium >= 0)
        return aluminium;
    return std::max(0, find([](const TProfileFilter& f) { return !IsProfileFilterEmpty(f) && f.maAt != LEAD; }));
}

int LargestSpotCollimatorIndex(const THardwareProfile& profile) {
    int largest = -1;
    for (int i = 0; i < PROFILE_SLOTS; i++) {
        const std::optional<TProfileCollimator>& candidate = profile.collimators[i];
        if (candidate && (largest < 0 || CollimatorMinSpotDiameter(*candidate) >=
                                             CollimatorMinSpotDiameter(*profile.collimators[largest])))
            largest = i;
    }
    return largest;
}

bool IsTaskTypeSupported(const THardwareProfile& profile, ETaskType taskType) {
    const bool withLightElements = taskType == TASK_LIGHT || taskType == TASK_BOTH;
    return !withLightElements || profile.tasks[1] || profile.fltChoose;
}

bool AreFilterIndicesPresent(const THardwareProfile& profile, std::span<const int> indices) {
    return std::all_of(indices.begin(), indices.end(),
                       [&](int index) { return 0 <= index && index < PROFILE_SLOTS && profile.filters[index]; });
}

bool AreVoltagesInTubeRange(const THardwareProfile& profile, double lowest, double highest) {
    return profile.tub.minU <= lowest && highest <= profile.tub.maxU;
}

struct TThreshold {
    std::string_view filter; // empty: any other
    double value;
};

static double FindThreshold(std::span<const TThreshold> thresholds, std::string_view filter) {
    return std::find_if(thresholds.begin(), thresholds.end(),
                        [&](const TThreshold& row) { return row.filter.empty() || row.filter == filter; })
        ->value;
}

double DefaultBalanceThreshold(const THardwareProfile& profile, int filterSlot) {
    static constexpr TThreshold FAST_DETECTOR[] = {{"Ni100", 0.14}, {"Ni300+Al300", 0.2}, {"", 0.18}};
    static constexpr TThreshold FAST_DETECTOR_TRAILVEX_3[] = {{"Ni100", 0.115}, {"Ni300+Al300", 0.25}, {"", 0.125}};
    static constexpr TThreshold SLOW_DETECTOR[] = {{"Ti400", 0.15}, {"", 0.22}};

    if (GetProfileDspVersion(profile) == DSP_BOARD_B)
        return 0.25;
    const TProfileFilter* filter = GetProfileFilter(profile, filterSlot);
    const std::string filterText = filter ? FormatFilterDescription(*filter, false) : "";
    const auto detectorIs = [&](const char* type) { return FindNoCase(profile.det.type, type) != std::string::npos; };
    if (detectorIs("Fast SDD") || detectorIs("Cube SDD"))
        return FindThreshold(FindNoCase(profile.model, "Trailvex 3") == 0 ? FAST_DETECTOR_TRAILVEX_3 : FAST_DETECTOR,
                             filterText);
    return detectorIs("SDD") ? 0.16 : FindThreshold(SLOW_DETECTOR, filterText);
}
