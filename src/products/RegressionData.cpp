#include "products/RegressionData.h"

#include "results/UnitTable.h"

#include <algorithm>
#include <cmath>

TRegressionCheck CheckRegressionData(CProduct& product, bool checkSums) {
    TRegressionCheck check;
    const auto fail = [&](ERegressionData result) {
        check.result = result;
        return check;
    };
    CProductMethod* method = product.CurrentMethod();
    if (!method)
        return fail(ERegressionData::NoMethod);
    if (!GetSmallestCertifiedError(product))
        method->UseWeightRegression.fill(false);
    if (product.Samples().empty())
        return fail(ERegressionData::NoSamples);

    const double fullScale = GetUnitTable().FullScaleOf(product.GetMeasurementUnit());
    for (const CStandardSample& sample : product.Samples()) {
        if (!product.FindIntensities(sample.Name, method->Name))
            return fail(ERegressionData::NoIntensities);
        if (checkSums && !sample.CheckConcentrationSum(product.GetElements(), fullScale)) {
            check.sample = sample.Name;
            return fail(ERegressionData::BadSum);
        }
        sample.FlagCertifiedWithoutErrors(product.GetElements(), check.certifiedWithoutErrors);
    }
    return fail(check.certifiedWithoutErrors != TElementFlags() ? ERegressionData::ErrorsMissing
                                                                : ERegressionData::Ready);
}

std::optional<double> GetSmallestCertifiedError(const CProduct& product) {
    std::optional<double> smallest;
    for (const CStandardSample& sample : product.Samples())
        for (const TElementIndex element : product.GetElements())
            if (sample.IsCertified(element)) {
                const double error = sample.CertifiedErrors[element];
                if (!(error >= SMALLEST_CERTIFIED_ERROR))
                    return std::nullopt;
                smallest = std::min(smallest.value_or(error), error);
            }
    return smallest.value_or(0);
}

bool CheckWeightedRegression(CProduct& product) {
    if (GetSmallestCertifiedError(product))
        return true;
    for (CProductMethod& method : product.Methods())
        if (std::any_of(product.GetElements().begin(), product.GetElements().end(),
                        [&](TElementIndex element) { return method.UseWeightRegression[element]; })) {
            method.UseWeightRegression.fill(false);
            method.Fit.reset();
        }
    return false;
}

TElementValues AverageCertifiedConcentrations(const CProduct& product) {
    TElementValues means{};
    for (const auto& [element, samples] : GetCertifiedElementCounts(product)) {
        for (const CStandardSample& sample : product.Samples())
            means[element] += std::max(sample.Certified[element], 0.0);
        means[element] /= samples;
        if (means[element] < 1e-8)
            means[element] = 0;
    }
    return means;
}

std::vector<TCertifiedCount> GetCertifiedElementCounts(const CProduct& product) {
    std::vector<TCertifiedCount> counts;
    for (const TElementIndex element : product.GetCertifiedElements()) {
        const auto samples = std::count_if(product.Samples().begin(), product.Samples().end(),
                                           [&](const auto& sample) { return sample.IsCertified(element); });
        counts.push_back({element, static_cast<int>(samples)});
    }
    return counts;
}

int DefaultMaxTermCount(const CProduct& product, int certifiedSamples) {
    const auto elements = static_cast<int>(product.GetElements().size());
    const int quadraticTerms = (elements + 2) * (elements + 1) / 2;
    const double samples = certifiedSamples;
    if (certifiedSamples <= quadraticTerms)
        return static_cast<int>(std::sqrt(samples) + (certifiedSamples < 3 ? 0 : 0.5));
    // With more samples than terms, the count grows along the tangent of the square root.
    const double root = std::sqrt(quadraticTerms);
    return std::min(certifiedSamples, static_cast<int>(samples / (2 * root) + root / 2 + 0.5));
}

void SetDefaultTermCounts(CProduct& product, bool all) {
    if (CProductMethod* method = product.CurrentMethod())
        for (const auto& [element, samples] : GetCertifiedElementCounts(product)) {
            int32_t& terms = method->MaxTerms[element];
            if (all || terms <= 0 || terms > samples)
                terms = DefaultMaxTermCount(product, samples);
        }
}

void SetAllCertifiedMaxTermsToOne(CProduct& product) {
    if (CProductMethod* method = product.CurrentMethod()) {
        method->MaxTerms = {};
        for (const TElementIndex element : product.GetCertifiedElements())
            method->MaxTerms[element] = 1;
    }
}

static EMethodNorm NormOfModel(EEceNormalization normalization) {
    switch (normalization) {
    case EEceNormalization::Window:
        return NORM_GROSS;
    case EEceNormalization::NetWindow:
        return NORM_NET;
    case EEceNormalization::BgWindow:
        return NORM_BACKGROUND;
    default:
        return NORM_LIVE_TIME;
    }
}

TMethodSummary SummarizeMethod(const CProduct& product, const CProductMethod& method) {
    TMethodSummary summary;
    bool isFirst = true;
    const auto addKinds = [&](EEceIntensityKind input, EMethodNorm norm) {
        summary.inputKind = isFirst || summary.inputKind == input ? std::optional(input) : std::nullopt;
        summary.normKind = isFirst || summary.normKind == norm ? std::optional(norm) : std::nullopt;
        isFirst = false;
    };
    bool hasTerms = false;
    const auto addTerms = [&](int terms) {
        summary.fewestTerms = hasTerms ? std::min(summary.fewestTerms, terms) : terms;
        summary.mostTerms = std::max(summary.mostTerms, terms);
        hasTerms = true;
    };

    if (method.UsesEceRegression()) {
        for (const TEceAnalyte& analyte : method.EceRegression->Analytes) {
            addKinds(analyte.IntensityFrom, NormOfModel(analyte.NormalizeBy));
            if (!analyte.Cells.empty())
                addTerms(static_cast<int>(analyte.Cells.size()));
        }
        return summary;
    }
    for (const TElementIndex element : product.GetElements())
        addKinds(method.Inputs[element], method.Norm[element]);
    for (const TElementIndex element : product.GetCertifiedElements())
        addTerms(method.FittedTermCounts[element]);
    return summary;
}
