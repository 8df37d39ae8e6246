#pragma once

#include "products/ProductSession.h"
#include "services/Services.h"
#include "spectrum/Spectrum.h"

#include <gtest/gtest.h>

// A flat spectrum, for tests to which only its voltage matters.
inline TSpectrum SpectrumAtVoltage(double voltage) {
    TSpectrum spectrum;
    spectrum.channelCount = 2048;
    spectrum.liveTime = spectrum.realTime = 60;
    spectrum.voltage = voltage;
    spectrum.current = 10;
    return spectrum;
}

// Adds and activates the product "Brass", measured at 40 kV, which has all that a product can lose: standard samples, a
// reference sample, their intensities and a fit. The numbers in them mean nothing.
inline CProduct& AddCalibratedProduct(const TServices& services, int samples = 3) {
    const TElementIndex copper = *TElementIndex::FromAtomicNumber(29);
    CProductRegistry& registry = services.products.Registry();
    CProduct& product = registry.Add(CProduct("Brass", registry.ActiveSettings().Workplace()));
    product.ChangeElements({copper});
    product.AddMethod(product.MakeMethod(DEFAULT_METHOD));
    for (int number = 1; number <= samples; number++) {
        CStandardSample sample("Standard " + std::to_string(number));
        sample.Certified[copper] = 50 + number / 2.0;
        sample.Main = std::make_shared<CSampleSpectrum>(TSampleSpectrum{sample.Name, "", SpectrumAtVoltage(40)});
        product.AddSample(sample);
    }
    product.SetACReferenceSample(product.Samples().front());
    for (const CStandardSample& sample : product.Samples())
        product.SetIntensities(sample.Name, DEFAULT_METHOD, {});
    product.CurrentMethod()->SetFit({{copper, {}, 0.1}});
    product.CurrentMethod()->Databases = {services.products.Database().GetPath()};
    EXPECT_TRUE(services.products.ActivateProduct(product.GetName()));
    return product;
}

inline bool HasFitAndIntensities(const CProduct& product) {
    return product.CurrentMethod()->Fit && product.FindIntensities("Standard 1", DEFAULT_METHOD);
}
