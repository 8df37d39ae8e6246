#pragma once

#include <chrono>
#include <stop_token>

class CUsbDevice;

enum class EStabilizer { InstrumentIfAble, Program };

// Asks for the tube current that brings the count rate into a window. Rates in counts per second, currents in µA.
struct TStabilizationRequest {
    double minimumRate = 0; // below it there is nothing to go by
    double lowerBound = 0;
    double upperBound = 0;
    double target = 0;
    double lowestCurrent = 0;
    double highestCurrent = 0;
    std::chrono::milliseconds timeLimit{0};
    EStabilizer stabilizer = EStabilizer::InstrumentIfAble;
};

enum class EStabilizationOutcome {
    None = 0, // a fault or a stop came first
    InWindow = 1,
    InvalidRequest = 2,
    RateTooLow = 3,
    AtHighestCurrent = 4,
    AtLowestCurrent = 5,
    TimeLimit = 6,
    FitFailed = 7,
};

struct TStabilizationResult {
    // False: the request was invalid, the instrument failed or a stop was requested. The tube may still be on.
    bool isCompleted = false;
    EStabilizationOutcome outcome = EStabilizationOutcome::None;
};

// Works on the calling thread, with the tube on, from the device's tube voltage and current. The current that it ends
// with is the device's afterwards.
TStabilizationResult StabilizeCountRate(CUsbDevice& device, const TStabilizationRequest& request,
                                        const std::stop_token& stop);
