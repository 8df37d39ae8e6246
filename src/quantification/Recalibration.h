#pragma once

#include "spectrum/EnergyScale.h"

#include <cstdint>

// Corrects the energy and width scales of a spectrum by the lines that a model found in it.

// Shifts are in channels; a width deviation is |measured / modelled width - 1| of one line. Two values stand for tube
// voltages above 15 kV, and up to 15 kV.
struct TRecalibrationLimits {
    double minIntensity = 0.02; // of a line, against the strongest one
    double windowWidth = 6;     // around a line, in its standard deviations
    double minSpread = 0.2;     // of the lines, as a share of the tube voltage in keV, for a slope of the widths
    double finalStep = 0.02;    // of the search for a shift
    double maxResidual = 0.175; // relative, of a line
    double maxShift = 9;        // from here on a line is left out
    double largeShift = 3;      // above: the correction is large
    double normalShift = 0.05;  // up to here: insignificant

    struct TByVoltage {
        double high = 0;
        double low = 0;
        double At(double voltage) const { return voltage > 15 ? high : low; }
    };
    TByVoltage maxWidthDeviation;   // from here on a line is left out; 0: widths are not looked at
    TByVoltage largeWidthDeviation; // above: the correction is large
    double normalWidthDeviation = 0;
    double maxShiftForWidths = 9; // of any line; above, widths are not corrected
};

// The limits that also correct widths.
TRecalibrationLimits RecalibrationLimitsWithWidths();

// A line at model channel c is measured at c + shiftOffset + shiftSlope·c, with the model's width times
// widthScale + widthSlope·E.
struct TRecalibrationCorrection {
    double shiftOffset = 0;
    double shiftSlope = 0;
    double shiftSum = 0; // of all lines, without signs
    double widthScale = 1;
    double widthSlope = 0;
    double widthDeviationSum = 0;
};

enum class ERecalibrationClass : int32_t {
    NoFit = -3,
    NoPeaks = -2,
    Unknown = 0,
    Normal = 1,
    Large = 2,
    Insignificant = 3,
};

// The worse of two.
ERecalibrationClass CombineRecalibrationClass(ERecalibrationClass current, ERecalibrationClass next);

void ApplyCalibrationCorrection(TSpectrumCalibration& calibration, const TRecalibrationCorrection& correction);
