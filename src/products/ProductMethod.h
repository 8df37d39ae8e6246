#pragma once

#include "common/PropertyStore.h"
#include "products/EceRegression.h"
#include "products/StandardSample.h"
#include "products/TermMatrix.h"

#include <array>
#include <filesystem>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <vector>

using TElementNumbers = std::array<int32_t, ELEMENT_COUNT>;

// What a method divides an intensity by. The numbers are stored; the last three count in the normalisation window.
enum EMethodNorm : int32_t { NORM_LIVE_TIME = 0, NORM_BACKGROUND = 1, NORM_NET = 2, NORM_GROSS = 4 };
bool NormUsesEnergyWindow(int32_t norm);

// The regression of one analyte as it was fitted.
struct TAnalyteFit {
    int element = 0;
    std::vector<TEceCell> terms;
    double error = 0;
};

struct TFitStatistics {
    TElementValues ResidualRms{}; // deviation of the standard samples from the fit
    TElementValues TotalError{};
    double MeanFitError = 0;
    double MaxFitError = 0;
    int32_t MaxFitErrorElement = -1;
};

// One empirical calibration of a product. What stands for each element is found by element index. Energies are in keV.
class CProductMethod {
  public:
    // With the defaults that need no product; CProduct::MakeMethod gives the others too.
    explicit CProductMethod(std::string name = {});

    std::string Name;
    int32_t GetNumber() const; // 7 of "Method_7", 0 of other names

    // Where the intensity of an element comes from, and what it is divided by.
    TElementNumbers Inputs; // EEceIntensityKind
    TElementNumbers Norm{}; // EMethodNorm
    TElementValues NormWindowMin;
    TElementValues NormWindowMax{};
    TElementValues IntensityWindowMin{};
    TElementValues IntensityWindowMax{};

    // What the regression of an element may do.
    TElementFlags AutoTerms; // its terms follow from the product's elements; else it gets none by itself
    TElementNumbers MaxTerms{};
    TElementNumbers RegressionType{};
    TElementFlags UseWeightRegression;
    std::array<std::vector<std::string>, ELEMENT_COUNT> Exclusions; // names of standard samples that it leaves out
    bool IsExcluded(int element, const std::string& sample) const;
    void AddExclusion(int element, const std::string& sample);
    void RemoveExclusionEverywhere(const std::string& sample);

    bool NormalizeToTotal = false;
    double NormalizeTotal = 100; // above 0
    bool BaseModelOnFpaResults = false;
    int32_t FpaBasisMode = 1; // 0 to 2

    // Accuracy control: factors that bring today's intensities back to those of the calibration. 0 corrects nothing.
    TElementFlags ACUse;
    TElementValues ACCoeffs;

    int32_t SelectedAnalyte = -1; // in the method editor

    // The terms that each analyte may use. The analytes are the product's certified elements.
    std::map<int, CTermMatrix> TermMatrices;
    void BuildTermMatrices(std::span<const int> analytes, std::span<const int> inputs);
    void SetFullTermMatrices(std::span<const int> inputs);
    void RemoveTermInput(int element);
    // These discard the fit, which is one of all analytes together.
    void AddAnalyte(int element, std::span<const int> inputs);
    bool RemoveAnalyte(int element);

    // In the order of the product's certified elements; none: not calibrated.
    std::optional<std::vector<TAnalyteFit>> Fit;
    TFitStatistics FitStatistics;
    TElementNumbers FittedTermCounts{}; // of the last fit, also when it was discarded
    void SetFit(std::vector<TAnalyteFit> fit);
    bool IsCalibrated() const { return Fit || UsesEceRegression(); }

    // A model that was given instead of fitted. Setting one also settles whether the quantification is its basis.
    std::optional<TEceRegression> EceRegression;
    bool UsesEceRegression() const { return EceRegression && EceRegression->Input != EEceInput::None; }
    void SetEceRegression(TEceRegression regression);
    TElementValues ECEStdIntensities{}; // of the standard sample that came with the model
    std::string ECEStdSample;

    // The reference databases it was used with, the current one first. MethodDatabases.h changes the list.
    std::vector<std::filesystem::path> Databases;

    // What only other readers of product files use.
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
