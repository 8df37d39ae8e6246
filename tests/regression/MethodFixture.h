#pragma once

#include "support/Elements.h"
#include "support/TestServices.h"

#include "products/ProductSession.h"
#include "regression/MethodSolver.h"

#include <cmath>
#include <fstream>

// An active product with five elements and 24 standard samples that have intensities but no spectra. Its methods are
// "Default" and the current "Method_1", both not yet calibrated.
//
//     Cu = 2 i(Cu) + i(Cu) i(Zn), but for the sample OUTLIER, which is certified 3 % too high
//     Zn = 5 i(Zn)
//     Ni = 4 i(Ni), certified by the first four samples only
//
// Cr and Fe are not certified.
class CMethodFixture : public testing::Test {
  protected:
    static constexpr int SAMPLES = 24;
    static constexpr const char* OUTLIER = "S7";

    CMethodFixture() {
        product.ChangeElements({CR, FE, NI, CU, ZN});
        for (const char* name : {DEFAULT_METHOD, "Method_1"})
            AddMethod(product, name);
        for (int i = 0; i < SAMPLES; i++) {
            TElementValues intensities;
            for (const TElementIndex element : product.GetElements())
                intensities[element] = 3 + 2 * std::sin((i + 1) * (i + element.AtomicNumber()));
            CStandardSample sample("S" + std::to_string(i));
            sample.Certified[CU] = intensities[CU] * (2 + intensities[ZN]) + (sample.Name == OUTLIER ? 3 : 0);
            sample.Certified[ZN] = 5 * intensities[ZN];
            sample.Certified[NI] = i < 4 ? 4 * intensities[NI] : NOT_CERTIFIED;
            sample.CertifiedErrors.fill(0.5);
            for (const CProductMethod& method : product.Methods())
                product.SetIntensities(sample.Name, method.Name, intensities);
            product.AddSample(std::move(sample));
        }
        Stored().MaxTerms[CU] = 2;
        Stored().MaxTerms[ZN] = Stored().MaxTerms[NI] = 1;
        Stored().SelectedAnalyte = CU;
        EXPECT_TRUE(session.ActivateProduct(product.GetName()));
    }

    void AddMethod(CProduct& to, const char* name) {
        to.AddMethod(to.MakeMethod(name));
        to.CurrentMethod()->Databases = {DefaultDatabase()};
    }

    CProductMethod& Stored() { return *product.CurrentMethod(); }
    std::filesystem::path DefaultDatabase() { return session.Folder().Paths().defaultDatabase; }
    std::filesystem::path CopyDatabase(const char* name) {
        std::filesystem::copy_file(DefaultDatabase(), app.Folder() / name);
        return app.Folder() / name;
    }

    // The numbers of the messages since the last call.
    std::vector<int> Told() {
        std::vector<int> texts;
        for (const auto& message : std::exchange(app.Questions().told, {}))
            texts.push_back(message.text);
        return texts;
    }

    CTestServices app;
    CProductSession& session = app.Services().products;
    CProduct& product = session.Registry().Add(CProduct("Brass", app.Services().workplace));
    CMethodSolver solver{app.Services(), [](const std::string&) { return false; }};
};
