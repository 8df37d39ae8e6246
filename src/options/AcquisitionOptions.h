#pragma once

#include "products/ProductSettings.h"

// When a product's measurements end and how they are shown meanwhile. ESetting explains the values.
struct TAcquisitionOptions {
    bool autoStop = true;
    EStopCondition stopCondition = EStopCondition::LiveTime;
    int32_t liveTime = 0;
    int32_t realTime = 0;
    int32_t maxCount = 0;
    int32_t windowCounts = 0;
    double windowFrom = 0;
    double windowTo = 0;
    double lightPercentage = 0;
    double heliumWait = 0;
    int32_t refreshPeriod = 0;
    int32_t basePort = 0;
    std::string boardVersion;
};

TAcquisitionOptions ReadAcquisitionOptions(const CProductSettings& settings);
void StoreAcquisitionOptions(CProductSettings& settings, const TAcquisitionOptions& options);
