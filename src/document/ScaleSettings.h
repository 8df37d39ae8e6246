#pragma once

#include "platform/Settings.h"

// How the curves of a plot are made comparable: each is divided by a figure of its own.

enum class ERelativeScale : int32_t { LiveTime, RealTime, Maximum, RangeMean, BackgroundRangeMean };

// keV, from 0 to SCALE_ENERGY_LIMIT.
struct TScaleRange {
    static constexpr double SCALE_ENERGY_LIMIT = 50;
    double from = 0;
    double to = SCALE_ENERGY_LIMIT;
    bool operator==(const TScaleRange&) const = default;
};

struct TScaleSettings {
    bool on = false;
    ERelativeScale by = ERelativeScale::Maximum;
    TScaleRange range;
    TScaleRange backgroundRange;
    bool operator==(const TScaleSettings&) const = default;

    bool Is(ERelativeScale scale) const { return on && by == scale; }
};

TScaleSettings ReadScaleSettings(const CSettings& settings);
// The caller emits CChanges::Scale.
TStatus WriteScaleSettings(CSettings& settings, const TScaleSettings& scale);
