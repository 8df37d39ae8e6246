#pragma once

#include "common/PropertyStore.h"
#include "products/EceRegression.h"
#include "products/StandardSample.h"
#include "products/TermMatrix.h"

#include <filesystem>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

// What a method divides an intensity by. The numbers are stored; the last three count in the normalisation window.
enum EMethodNorm : int32_t { NORM_LIVE_TIME = 0, NORM_BACKGROUND = 1, NORM_NET = 2, NORM_GROSS = 4 };
bool NormUsesEnergyWindow(EMethodNorm norm);

// How the regression chooses the terms of an analyte. The numbers are stored.
enum class ERegressionType : int32_t {
    OwnTermFirst = 0, // the analyte's own intensity comes first, and every further term contains it
    FreeChoice = 1,   // any of the allowed terms
};

// Which elements the quantification looks for when a model is based on its results. The numbers are stored.
enum class EFpaBasis : int32_t {
    AllElements = 0, // the automatic selection together with the product's elements
    ProductElements = 1,
    MarkedElements = 2, // those marked in the spectrum
};

// The regression of one analyte as it was fitted.
struct TAnalyteFit {
    TElementIndex element;
    std::vector<TEceCell> terms;
    double error = 0;
};

struct TFitStatistics {
    TElementValues ResidualRms{}; // deviation of the standard samples from the fit
    TElementValues TotalError{};
    double MeanFitError = 0;
    double MaxFitError = 0;
    std::optional<TElementIndex> MaxFitErrorElement;
};

// One empirical calibration of a product. Energies are in keV.
class CProductMethod {
  public:
    // With the defaults that need no product; CProduct::MakeMethod gives the others too.
    explicit CProductMethod(std::string name = {});

    std::string Name;
    int32_t GetNumber() const; // 7 of "Method_7", 0 of other names

    // Where the intensity of an element comes from, and what it is divided by.
    TPerElement<EEceIntensityKind> Inputs;
    TPerElement<EMethodNorm> Norm;
    TElementValues NormWindowMin;
    TElementValues NormWindowMax{};
    TElementValues IntensityWindowMin{};
    TElementValues IntensityWindowMax{};

    // What the regression of an element may do.
    TElementFlags AutoTerms; // its terms follow from the product's elements; else it gets none by itself
    TElementNumbers MaxTerms{};
    TPerElement<ERegressionType> RegressionType;
    TElementFlags UseWeightRegression;
    TPerElement<std::vector<std::string>> Exclusions; // names of standard samples that it leaves out
    bool IsExcluded(TElementIndex element, const std::string& sample) const;
    void AddExclusion(TElementIndex element, const std::string& sample);
    void RemoveExclusionEverywhere(const std::string& sample);

    bool NormalizeToTotal = false;
    double NormalizeTotal = 100; // above 0
    bool BaseModelOnFpaResults = false;
    EFpaBasis FpaBasisMode = EFpaBasis::ProductElements;

    // Accuracy control: factors that bring today's intensities back to those of the calibration. 0 corrects nothing.
    TElementFlags ACUse;
    TElementValues ACCoeffs;
    std::array<TMeasuringConditions, 2> ACConditions;  // when they were found, by ECondition
    void ResetACCoeffs();                              // an imported model keeps those that came with it
    double AccuracyFactor(int32_t atomicNumber) const; // by which an intensity is multiplied; 1 without a correction
    bool HasACCoeffsToReset() const;

    // The method takes something else from the spectra than before, which its fit and these factors rest on.
    void OnInputsChanged();

    std::optional<TElementIndex> SelectedAnalyte; // in the method editor

    // The terms that each analyte may use. The analytes are the product's certified elements.
    std::map<TElementIndex, CTermMatrix> TermMatrices;
    void SetFullTermMatrices(std::span<const TElementIndex> inputs);
    void RemoveTermInput(TElementIndex element);
    // These discard the fit, because it is made for all analytes together.
    void AddAnalyte(TElementIndex element, std::span<const TElementIndex> inputs);
    bool RemoveAnalyte(TElementIndex element);

    // In the order of the product's certified elements; none: not calibrated.
    std::optional<std::vector<TAnalyteFit>> Fit;
    TFitStatistics FitStatistics;
    TElementNumbers FittedTermCounts{}; // of the last fit, also when it was discarded, until the user gives it up
    void SetFit(std::vector<TAnalyteFit> fit);
    bool IsCalibrated() const { return Fit || UsesEceRegression(); }

    // A model that was imported instead of fitted. Setting it also sets BaseModelOnFpaResults to match its input.
    std::optional<TEceRegression> EceRegression;
    bool UsesEceRegression() const { return EceRegression && EceRegression->Input != EEceInput::None; }
    void SetEceRegression(TEceRegression regression);
    TElementValues ECEStdIntensities{}; // of the standard sample that came with the model
    std::string ECEStdSample;

    // The reference databases it was used with, the current one first. MethodDatabases.h changes the list.
    std::vector<std::filesystem::path> Databases;

    // Values that this program does not use but keeps for other readers of product files.
    struct TKept {
        bool LegacyFlag = true;
        bool LegacyNetWindow = true;
        TElementFlags UseCustomWindow;
        TElementNumbers NormWindowWidths{};
        CPropertyStore Settings; // with what newer programs have added
    } Kept;
};

// Whether every factor that is not 0 lies within 0.2 to 5.
bool ACCoeffsInRange(const TElementValues& factors);
