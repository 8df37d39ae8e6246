#pragma once

#include "device/DeviceRecords.h"
#include "device/Stabilization.h"
#include "document/XrayConditions.h"
#include "platform/Questions.h"

// From the settings of product and user to what the instrument is asked for.

TChannelSettings GetChannelSettings(const CSettings& settings, int channelCount);

// µA, within the tube's range and, at this voltage, its power.
double LimitTubeCurrent(const CWorkplace& workplace, double voltage, double current);

// None when the product wants no stabilisation.
std::optional<TStabilizationRequest> BuildStabilizationRequest(const CProductSettings& product, ECondition condition,
                                                               double voltage);
// For a balloon; none when there is nothing that this user needs to know.
std::optional<TMessageText> DescribeStabilization(EStabilizationOutcome outcome, double current, ELaunchMode mode);

// Why the current instrument cannot measure as the product says, or go on with this spectrum; none when it can.
std::optional<TMessageText> FindStartObstacle(const CProductSettings& product);
std::optional<TMessageText> FindContinueObstacle(const THardwareProfile& profile, const TSpectrum& spectrum);
