#pragma once

#include "common/KeyedText.h"
#include "options/PerCondition.h"
#include "products/SettingRecords.h"

// A window of count rates as users see it.
struct TCountRateTarget {
    double centre = 0;    // counts/s
    double tolerance = 0; // per cent to each side
    bool operator==(const TCountRateTarget&) const = default;
};

// In round numbers: the centre in steps of 50, the tolerance in steps of 0.5.
TCountRateTarget GetCountRateTarget(const TStabilisation& stabilisation);

struct TTubeOptions {
    double voltage = 0; // kV
    double current = 0; // µA
    int32_t filter = 0; // positions from 0; one that the instrument does not offer is not stored
    int32_t collimator = 0;
    TStabilisation stabilisation; // its window holds while the target is the one that follows from it
    TCountRateTarget target;
};

// How a product drives the X-ray tube.
struct TXRayOptions {
    bool controlEnable = true;
    ETaskType task = TASK_MAIN;
    TPerCondition<TTubeOptions> tube;
};

TXRayOptions ReadXRayOptions(const CProductSettings& settings);
void StoreXRayOptions(CProductSettings& settings, const TXRayOptions& options);

// What an instrument offers for a condition: the positions from 0 with their descriptions.
bool IsLightConditionAvailable(const THardwareProfile& profile);
std::vector<TKeyedText> GetFilterChoices(const THardwareProfile& profile, ECondition condition);
std::vector<TKeyedText> GetCollimatorChoices(const THardwareProfile& profile, ECondition condition);

// Values that an instrument may not allow.
enum class EXRayValue { Task, Filter, LightFilter, Collimator, LightCollimator, Voltage, LightVoltage };

// Replaces those that this one does not allow by its defaults. Gives the first of them in the order above.
std::optional<EXRayValue> CorrectForProfile(TXRayOptions& options, const THardwareProfile& profile);
