#pragma once

#include "handheld/DataSet.h"
#include "handheld/ModeSettings.h"

// The regimes for which a handheld has been set up and calibrated, in its own order.
struct THandheldRegimeSet {
    struct TXRayRegime {
        std::string name;
        int filter = -1; // -1: not known
        double voltage = 0;
        TLowCountRates lowCountRates;
    };
    struct TCalibrRegime {
        std::string name;
        std::string xrayRegime;
    };

    THardwareProfile profile;
    std::vector<TXRayRegime> xrayRegimes;
    std::vector<TCalibrRegime> calibrRegimes;
};

// Values that cannot be read are 0. The error is a text for the user.
TResult<THandheldRegimeSet> ReadHandheldRegimeSet(const CRapiConnection& device, const THandheldDataSet& dataSet);

// Gives a regime the calibration and the low count rates of those that are closest to its filter and voltage.
void FindClosestRegimes(const THandheldRegimeSet& handheld, TModePassRegime& regime);
