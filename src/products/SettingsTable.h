#pragma once

#include "profile/ProfileLimits.h"

#include <limits>
#include <optional>

// Every setting of a product by name. SettingsTable.cpp says how each is stored, what stands for a missing one and
// which values it takes. Energies are in keV.
enum class ESetting {
    // X-ray tube and its surroundings
    ControlEnable, // the program sets tube and filters
    TaskType,      // ETaskType
    Voltage,       // kV
    Current,       // µA
    Filter,        // indices from 0
    Collimator,
    Stabilisation, // the count rate is held between the next two, counts/s
    MinCountRate,
    MaxCountRate,

    // Measurement
    AutoStop,
    StopCondition, // 0 live time, 1 real time, 2 highest channel, 3 counts between two energies
    Timer1,        // live time, s
    Timer2,        // real time, s
    MaxCount,
    WindowCounts,
    WindowFrom,
    WindowTo,
    LightPercentage,  // of these limits in a light-element measurement
    HeliumWait,       // s
    AutoGet,          // the spectrum is shown while it grows
    AutoGetFrequency, // every so many seconds
    BasePort,
    BoardVersion,

    // Processing
    ProcessAfterAcq,
    AdjustCalibration,
    SeparationEnergy, // between light and other elements
    MinimalPeakAmplitude,
    MinimalPeakIntensity,
    PeakVsBackground,
    MaximalPeakUnfit,
    PeakBetaRemove,
    MinLinkIntensity,
    FullArtefacts,
    PreciseComputing,
    DirectEscapeZone,
    DirectEscapeZoneStart,
    DirectEscapeZoneEnd,
    EscapeCoeff,
    EscapeOffset,
    SumTau, // s
    SumOffset,
    CalAdjSel, // elements that may adjust the calibration
    AutoFpaSelection,
    SpuriousIntensities,
    LeMinFraction, // of light elements; below 0: automatic
    AssocInvolve,
    AssocAddToMaster,
    AssocAddToMasterExceptions,
    BaroApply,
    BaroPressure,
    BaroDontUploadPressure,

    // Background
    BgSubtract, // 0 none, 1 found in the spectrum, 2 the stored one
    BackgroundDetectionParam,
    CustomBgSpectrum,
    CustomBgSpName,
    CustomBgNormBy,
    CustomBgNormMinEnergy,
    CustomBgNormMaxEnergy,
    AltBgUse,
    AltBgStart,
    AltBgEnd,
    AltBgParam,

    // Calibration for new spectra
    En0,
    En1,
    En2,
    W0,
    W1,
    W2,
    CalibrationTemperature,

    // Results
    MeasurementUnit,
    ReportPrecision,
    SmartDecimals,
    HideUncertainty,
    HideBelowUncertainty,
    SettingsUnit,
    HideBelow,
    ScaleOtherAfterHide,
    FixedElements,
    SortFixed,
    ShowOtherFound,
    HideElements,
    PrintDetectionLimits,

    // Plated gold
    PlatingDetect,
    PlatingMinInt,
    PlatingVeryPossible,
    PlatingPossible,
    PlatingMinConcForDirectPossible,
    PlatingMaxConcForDirectPossible,

    Count,
};

enum class ESettingKind { Flag, Integer, Real, Text, Elements, Binary };

// How the key of the light-element condition follows from the usual one.
enum class ELightKey { Same, Suffix, Prefix, Letter }; // "Key", "Key Light", "LightKey", "KeyL"

struct TSetting {
    ESetting setting;
    const char* section;
    const char* key;
    ELightKey lightKey;
    ESettingKind kind;

    // A missing value and one outside the limits take the default.
    double defaultNumber = 0;
    std::optional<EProfileLimit> defaultOfInstrument; // instead; the light-element condition takes `defaultOfLight`
    std::optional<EProfileLimit> defaultOfLight;
    const char* defaultText = "";
    double lowest = std::numeric_limits<double>::lowest();
    double highest = std::numeric_limits<double>::max();

    const char* format = nullptr; // of a real; none: without trailing zeros, at most so many `decimals`
    int decimals = 6;
    bool wholeText = true; // a real with something behind it takes the default; else what stands in front counts
};

const TSetting& GetSettingRow(ESetting setting);
