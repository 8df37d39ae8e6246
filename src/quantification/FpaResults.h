#pragma once

#include "quantification/FpaJob.h"

#include <cstdint>
#include <vector>

// What a quantification gives back; units as in FpaJob.h. What the run mode does not compute stays 0.

// How badly a line group fits: shares of counts that the model has too many or too few, and the larger of both
// against its limit. -1: not computed.
struct TFpaMisfit {
    double Excess = -1;
    double Deficit = -1;
    double Ratio = -1;
};

struct TFpaElementResult {
    TFpaElement Element;                  // as in the job
    const TCharacterLine* Line = nullptr; // the main analytical line in the job's data set; none: not found
    double Intensity = 0;
    double IntensityUncertainty = 0;
    double IntensityBackground = 0; // counting noise of the background below the line
    double ModelIntensity = 0;      // that the concentration would give
    double Concentration = 0;
    double ConcentrationUncertainty = 0;
    double DetectionLimit = 0; // concentration that IntensityBackground stands for
    double Sensitivity = 0;
    double CalibrationRatio = 0; // corrected intensity per unit of excitation; mode Sensitivities
    TFpaMisfit Misfit;
};

struct TFpaAssociationResult {
    TElementAssociation Association; // as in the job
    double Concentration = 0;
    double Uncertainty = 0;
};

struct TFpaBalanceResult {
    double EffectiveAtomicNumber = 0;
    double Concentration = 0;
    double Uncertainty = 0;
    double Intensity = 0; // scattered counts
    double Coefficient = 0;
    double Estimate = 0; // the concentration, also where too little is scattered for it to count
};

// Modes LineWeights and TheoreticalLines.
struct TFpaLineResult {
    const TCharacterLine* Line = nullptr;
    double Weight = 0; // share of its edge's emission
    double Ratio = 0;  // height against the main line of the series
    double PrimaryExcitation = 0;
};

struct TFpaWindowSums {
    double Raw = 0;
    double Background = 0;
    double Net = 0;
    double Model = 0;
    double Excess = 0;          // model above net
    double Deficit = 0;         // net above model
    double ExcessFraction = 0;  // of the model
    double DeficitFraction = 0; // of the net counts
};

// The fit of one spectrum, each part with the calibration and times of the measured one.
struct TFpaFitRecord {
    TSpectrum Fit;       // background and full model
    TFpaWindowSums Sums; // of all useful channels
    TSpectrum Background;
    TSpectrum Net;
    TSpectrum Artefacts; // escape and sum peaks
    TSpectrum Lines;     // as fitted, also in the measured region
};

struct TFpaResults {
    std::vector<TFpaElementResult> Elements;         // in the order of the job
    std::vector<TFpaAssociationResult> Associations; // in the order of the job
    TFpaBalanceResult Balance;
    std::vector<TFpaLineResult> Lines;
    std::vector<TFpaFitRecord> FitRecords; // one for each spectrum, when asked for
    bool SpectrumDropped = false;          // one of two spectra could not be linked: its results do not count
};
