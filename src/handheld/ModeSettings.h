#pragma once

#include "analysis/ProcessingSettings.h"
#include "common/KeyedText.h"
#include "products/EceRegression.h"
#include "results/ImageData.h"
#include "results/OutputSettings.h"
#include "xraydata/GrossFormula.h"
#include "xraydata/XRayDataSet.h"

struct THandheldKey;

// A measurement mode of the handheld analyser in memory. The import reads this record from the handheld and writes it
// into a product; the export collects it from a product and writes it as files. Positions count from 1, times are in
// seconds.

// Below these count rates the handheld takes the sample to be missing.
struct TLowCountRates {
    double rate = 0;
    bool collimatorSpecific = false;
    std::array<double, PROFILE_SLOTS> byCollimator{}; // not above 0: none
};

constexpr double DEFAULT_STABILISATION_TIME = 5;

struct TModeStabilisation {
    bool on = false;
    double minimum = 0; // counts/s
    double maximum = 0;
    double maxDuration = DEFAULT_STABILISATION_TIME;
};

// The X-ray conditions of a pass.
struct TModePassRegime {
    int slot = 0; // of the pulse processor's settings
    int task = 0;
    int filter = 0;
    double voltage = 0; // kV
    double current = 0; // µA
    TLowCountRates lowCountRates;
    TModeStabilisation stabilisation;
    double duration = 0;
    std::string calibrRegime; // the handheld's calibration for them; an import also has its values:
    TSpectrumCalibration calibration;
    double dppTemperature = 0;
};

struct TModePass {
    ECondition condition = ECondition::Main; // which of the processing settings are this pass's
    TModePassRegime regime;
    TXRayDataSet dataSet; // with the adjusted coefficients of its elements
    TElementList elements;
    TElementList linkElements;
    std::vector<TElementAssociation> extraElements;
    TCustomBgNorm backgroundNorm;
    std::shared_ptr<const TSpectrum> background;
    std::string backgroundName;
};

// The reference sample of the accuracy control.
struct TModeWorkStd {
    std::string sampleName;
    std::vector<TElementValuePair> elements; // intensity and multiplier
};

struct TModeSettings {
    std::string title;
    CImageData picture;
    THardwareProfile profile;
    TProcessingSettings processing;
    int collimator = 0;                       // 0: none
    TReportOutputSettings output;             // its unit is the mode's
    std::optional<double> lightBalanceAtomic; // the mean atomic number of "LE"; none: the mode does not report it
    std::vector<TModePass> passes;            // one or two
    std::vector<TKeyedText> substitutes;      // what is printed in place of an element
    std::optional<TEceRegression> regression;
    TModeWorkStd workStd;
    TUserFields userFields;
};

// A value that is read and written in the same way, and the member that holds it. Its default is the handheld's, which
// is not always the desktop's.
template<class TRecord, class TValue>
struct TModeKey {
    const char* name;
    TValue TRecord::*member;
    TValue otherwise;
};

// All tables are in the order in which their values are written.
constexpr TModeKey<TPeakSearchParams, double> PEAK_SEARCH_KEYS[] = {
    {"FPA.PeakMaxUnfit", &TPeakSearchParams::maxPeakUnfit, 0.5},
    {"FPA.PeakBetaRemove", &TPeakSearchParams::peakBetaRemove, 0.001},
    {"FPA.PeakMinToBg", &TPeakSearchParams::peakVsBackground, 1},
    {"FPA.PeakMinLink", &TPeakSearchParams::minLinkIntensity, 0.0033},
};

constexpr TModeKey<TAltBackground, double> ALT_BACKGROUND_KEYS[] = {
    {"FPA.AltBg.Start", &TAltBackground::Start, 0},
    {"FPA.AltBg.End", &TAltBackground::End, 0},
    {"FPA.AltBg.Param", &TAltBackground::Param, 0},
};

constexpr TModeKey<TGoldPlatingSettings, double> PLATING_KEYS[] = {
    {"AuPlating.MinIntensity", &TGoldPlatingSettings::minInt, 25000},
    {"AuPlating.PossThreshold", &TGoldPlatingSettings::possible, 0.06},
    {"AuPlating.VeryThreshold", &TGoldPlatingSettings::veryPossible, 0.1},
    {"AuPlating.PossIfConcAbove", &TGoldPlatingSettings::minConcForDirectPossible, 0.01},
    {"AuPlating.PossIfConcBelow", &TGoldPlatingSettings::maxConcForDirectPossible, 0.08},
};

constexpr TModeKey<TReportOutputSettings, bool> PRECISION_KEYS[] = {
    {"Print.SmartDecimals", &TReportOutputSettings::smartDecimals, true},
    {"Print.HideUncertainty", &TReportOutputSettings::hideUncertainty, false},
    {"Print.HideBelowUncertainty", &TReportOutputSettings::hideBelowUncertainty, false},
};

constexpr TModeKey<TReportOutputSettings, bool> FIXED_ELEMENT_KEYS[] = {
    {"Print.SortFixed", &TReportOutputSettings::sortFixed, false},
    {"Print.ShowOtherFound", &TReportOutputSettings::showOtherFound, false},
};

// The position that the "Filter" of an X-ray regime names: by its number, by its description, or as "auto" by the
// description that stands in the regime's name. A number is not checked against the profile.
std::optional<int> ResolveFilterText(const THardwareProfile& profile, std::string_view text, std::string_view regime);

// `required` gives the number of a value that the regime must have.
TLowCountRates ReadLowCountRates(const THandheldKey& regime, const THardwareProfile& profile,
                                 const std::function<double(const std::string& name)>& required);

// The energy of the line by which an element is analysed, in keV; none when the data set lacks it.
std::optional<double> GetMainLineEnergy(const TXRayDataSet& dataSet, int32_t element);
