#include "quantification/Recalibration.h"

TRecalibrationLimits RecalibrationLimitsWithWidths() {
    TRecalibrationLimits limits;
    limits.maxWidthDeviation = {0.06, 0.12};
    limits.largeWidthDeviation = {0.06, 0.12};
    limits.normalWidthDeviation = 0.005;
    return limits;
}

static int Severity(ERecalibrationClass kind) {
    switch (kind) {
    case ERecalibrationClass::Unknown:
        return 0;
    case ERecalibrationClass::NoPeaks:
        return 1;
    case ERecalibrationClass::Insignificant:
        return 2;
    case ERecalibrationClass::Normal:
        return 3;
    case ERecalibrationClass::Large:
        return 4;
    case ERecalibrationClass::NoFit:
        return 5;
    }
    return 0;
}

ERecalibrationClass CombineRecalibrationClass(ERecalibrationClass current, ERecalibrationClass next) {
    return Severity(next) > Severity(current) ? next : current;
}

// What the model has at channel c is measured at u = c + a + b·c. The new scale gives the old energy there:
// E'(u) = E((u - a) / (1 + b)).
void ApplyCalibrationCorrection(TSpectrumCalibration& calibration, const TRecalibrationCorrection& correction) {
    const double a = correction.shiftOffset;
    const double stretch = 1 + correction.shiftSlope;
    TDoubleTriple& energy = calibration.energy;
    energy.c2 = energy.c2 / (stretch * stretch);
    energy.c1 = energy.c1 / stretch - 2 * energy.c2 * a;
    energy.c0 = energy.c0 - (a * a * energy.c2 + energy.c1 * a);

    TDoubleTriple& width = calibration.width;
    width.c1 = width.c1 * correction.widthScale + width.c0 * correction.widthSlope;
    width.c0 = width.c0 * correction.widthScale;
}
