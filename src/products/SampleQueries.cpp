#include "products/SampleQueries.h"

#include <algorithm>

static TStatus LoadSpectra(const CStandardSample& sample) {
    for (const ECondition condition : {ECondition::Main, ECondition::Light})
        if (const CSampleSpectrum* measured = sample.GetSpectrum(condition))
            if (const TResult<TSampleSpectrum> read = measured->Read(); !read)
                return read.Error();
    return {};
}

TStatus LoadSpectra(const CProduct& product) {
    for (const CStandardSample& sample : product.Samples())
        if (const TStatus loaded = LoadSpectra(sample); !loaded)
            return loaded;
    return product.GetACReferenceSample() ? LoadSpectra(*product.GetACReferenceSample()) : TStatus();
}

bool SamplesDifferInSpectra(const CProduct& product) {
    const auto classOf = [](const CStandardSample& sample) {
        return std::pair(sample.Main != nullptr, sample.Main && sample.Light);
    };
    return std::ranges::adjacent_find(product.Samples(), std::not_equal_to(), classOf) != product.Samples().end();
}

static std::optional<TSpectrumCalibration> GetFirstCalibration(const CProduct& product, ECondition condition) {
    for (const CStandardSample& sample : product.Samples())
        if (const CSampleSpectrum* measured = sample.GetSpectrum(condition))
            return measured->Calibration();
    return std::nullopt;
}

std::optional<TSpectrumCalibration> GetFirstMainCalibration(const CProduct& product) {
    return GetFirstCalibration(product, ECondition::Main);
}

std::optional<TSpectrumCalibration> GetFirstLightCalibration(const CProduct& product) {
    return GetFirstCalibration(product, ECondition::Light);
}

bool IsProductCalibrated(const CProduct& product) {
    return product.CurrentMethod() && product.CurrentMethod()->IsCalibrated();
}

bool HasFits(const CProduct& product) {
    return std::ranges::any_of(product.Methods(), [](const CProductMethod& method) { return method.Fit.has_value(); });
}
