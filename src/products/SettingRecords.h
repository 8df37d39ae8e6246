#pragma once

#include "products/ProductSettings.h"
#include "results/OutputSettings.h"
#include "spectrum/Fineness.h"
#include "spectrum/SpectrumCorrections.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

// Settings that belong together, read and written as one record. Energies are in keV.

struct TStabilisation {
    bool on = true;
    int32_t minCountRate = 0; // counts/s
    int32_t maxCountRate = 0;
    bool operator==(const TStabilisation&) const = default;
};

// When measurements end and how they are shown meanwhile. ESetting explains the values.
struct TAcquisitionSettings {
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
    bool operator==(const TAcquisitionSettings&) const = default;
};

struct TPeakSearchParams {
    double minPeakIntensity = 25;
    double peakVsBackground = 1;
    double maxPeakUnfit = 0.75;
    double peakBetaRemove = 0.001;
    double minLinkIntensity = 0.0033;
    bool fullArtefacts = true;
    bool preciseComputing = true;
    bool operator==(const TPeakSearchParams&) const = default;
};

struct TDirectEscapeZone {
    bool on = true;
    double start = 2.2;
    double end = 4.25;
    bool operator==(const TDirectEscapeZone&) const = default;
};

// The use of elements that are not measured but follow from others.
struct TAssocSettings {
    bool Involve = false;
    bool AddToMaster = false;
    TElementList AddToMasterExceptions;
    bool operator==(const TAssocSettings&) const = default;
};

// A part of the spectrum whose background is found with a parameter of its own.
struct TAltBackground {
    bool Use = false;
    double Start = 0;
    double End = 0;
    double Param = 0;
    bool operator==(const TAltBackground&) const = default;
};

struct TBaroCorrection {
    bool Apply = false;
    std::optional<double> Pressure; // Pa
    bool DontUploadPressure = false;
    bool operator==(const TBaroCorrection&) const = default;
};

// How measured contents of a metal become those below its etched surface. Limits are mass fractions.
struct TAcidEtchRange {
    struct TLimits {
        double Min = 0;
        double Max = 0;
        bool operator==(const TLimits&) const = default;
    };
    std::string Name;
    TLimits From;
    TLimits To;
    bool operator==(const TAcidEtchRange&) const = default;

    // None for a content that lies outside.
    std::optional<double> Map(double content) const;
};
struct TAcidEtchMetal {
    int32_t Element = 0; // atomic number
    bool Use = false;
    std::vector<TAcidEtchRange> Ranges; // up to the first without a name
    bool operator==(const TAcidEtchMetal&) const = default;

    // By the first range that has the content; none when there is no such range.
    std::optional<double> MapValue(double content) const;
};
constexpr size_t ACID_ETCH_METALS = 8;
constexpr size_t ACID_ETCH_RANGES = 12;
using TAcidEtchCorrections = std::vector<TAcidEtchMetal>;

// For all records above, and for TEscapeSumParams, TCustomBgNorm, TGoldPlatingSettings, TReportOutputSettings and
// TAcidEtchCorrections. What reads as in the record already keeps its stored form, see CProductSettings::Update.
template<class TRecord>
TRecord ReadSettings(const CProductSettings& settings, ECondition condition = ECondition::Main);
template<class TRecord>
void WriteSettings(CProductSettings& settings, const TRecord& record, ECondition condition = ECondition::Main);

// Intensities that the instrument itself adds, by atomic number; at most ELEMENT_LIST_LIMIT.
std::vector<TElementValue> ReadSpuriousIntensities(const CProductSettings& settings);
void WriteSpuriousIntensities(CProductSettings& settings, const std::vector<TElementValue>& intensities);

// The spectrum that is taken off as background; null when there is none.
std::unique_ptr<TSpectrum> ReadCustomBgSpectrum(const CProductSettings& settings, ECondition condition);
void WriteCustomBgSpectrum(CProductSettings& settings, ECondition condition, const TSpectrum* spectrum,
                           std::string_view name);

// The scale that new spectra of the product start with, and the pulse processor's temperature when it was found.
void WriteEnergyCalibration(CProductSettings& settings, ECondition condition, const TSpectrumCalibration& calibration,
                            double temperature);
// None when a coefficient is missing or no number.
std::optional<TSpectrumCalibration> ReadEnergyCalibration(const CProductSettings& settings, ECondition condition);

// What a user may enter. Offsets are shown in eV, the time in µs.
constexpr TEscapeSumParams EscapeSumParamsMinimum{0, -0.1, 0, -0.1};
constexpr TEscapeSumParams EscapeSumParamsMaximum{100, 0.1, 1e-4, 0.1};
TEscapeSumParams EscapeSumParamsToDisplayUnits(const TEscapeSumParams& params);
TEscapeSumParams EscapeSumParamsFromDisplayUnits(const TEscapeSumParams& params);

// The least share of light elements as a percentage; a negative one is automatic. None for a text that is neither.
std::string LeMinFractionToText(double fraction, std::string_view automaticText);
std::optional<double> LeMinFractionFromText(std::string_view text, std::string_view automaticText);
