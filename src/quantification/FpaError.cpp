#include "quantification/FpaError.h"

const char* EFpaErrorText(EFpaError code) {
    switch (code) {
    case EFpaError::None:
        return "No error";
    case EFpaError::NoElements:
        return "No elements are specified";
    case EFpaError::DuplicateElement:
        return "Some element is specified more than once";
    case EFpaError::BadLinks:
        return "Spectra are incorrectly linked";
    case EFpaError::TooManyElements:
        return "Too many elements are specified";
    case EFpaError::BadFixedConcentration:
        return "Concentration of fixed elements is invalid";
    case EFpaError::BadCalibration:
        return "Energy calibration is invalid";
    case EFpaError::NoDataSet:
        return "Necessary X-ray database is absent";
    case EFpaError::VoltagesDiffer:
        return "Inappropriate X-ray database (voltages differ)";
    case EFpaError::NothingToDivideBy:
        return "No counts to divide the intensities by";
    }
    return "Unknown error";
}
