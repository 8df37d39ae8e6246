#pragma once

#include "products/Product.h"

#include <optional>
#include <string>
#include <vector>

// What the regression calibration asks of a product's standard samples and of its current method. Lists of samples are
// in the product's order.

enum class ERegressionData { Ready = 0, NoMethod = 1, NoSamples = 2, NoIntensities = 3, BadSum = 7, ErrorsMissing = 8 };

struct TRegressionCheck {
    ERegressionData result = ERegressionData::Ready;
    std::string sample; // whose certified contents exceed the whole
    TElementFlags certifiedWithoutErrors;
};
// Weighting needs an error for every certified content: without them the current method stops weighting.
TRegressionCheck CheckRegressionData(CProduct& product, bool checkSums);

// The smallest error of a certified content, 0 without any; none when one of them cannot weight.
constexpr double SMALLEST_CERTIFIED_ERROR = 1e-5;
std::optional<double> GetSmallestCertifiedError(const CProduct& product);
// Where weighting is not possible, the methods that use it lose their fit and go without. Gives whether it is.
bool CheckWeightedRegression(CProduct& product);

// The mean certified content of each element, 0 where there is none.
TElementValues AverageCertifiedConcentrations(const CProduct& product);

struct TCertifiedCount {
    TElementIndex element;
    int samples = 0;
};
// How many samples certify each analyte.
std::vector<TCertifiedCount> GetCertifiedElementCounts(const CProduct& product);

// How many terms a regression over so many samples may have.
int DefaultMaxTermCount(const CProduct& product, int certifiedSamples);
// Gives the analytes of the current method that number: all, or those whose own does not fit their samples.
void SetDefaultTermCounts(CProduct& product, bool all);
// One term for each analyte, none for other elements.
void SetAllCertifiedMaxTermsToOne(CProduct& product);

// A summary of a method, taken from its imported model if it has one, else from its settings for the product's
// elements. A kind is missing when the elements differ in it.
struct TMethodSummary {
    std::optional<EEceIntensityKind> inputKind = EEceIntensityKind::None;
    std::optional<EMethodNorm> normKind = NORM_LIVE_TIME;
    int fewestTerms = 0; // of an analyte
    int mostTerms = 0;
};
TMethodSummary SummarizeMethod(const CProduct& product, const CProductMethod& method);
