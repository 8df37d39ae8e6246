#include "Bench.h"

#include "support/TestServices.h"

#include "products/ProductSession.h"
#include "regression/MethodSolver.h"
#include "regression/ui/RegressionMethodDlg.h"

#include <QApplication>

#include <cmath>

namespace {

// A calibrated product with all elements up to uranium and 20 standard samples.
struct TLargeMethod {
    TLargeMethod() {
        CProductSession& session = app.Services().products;
        CProduct& product = session.Registry().Add(CProduct("Large", app.Services().workplace));
        product.ChangeElements({ALL_ELEMENTS.begin(), ALL_ELEMENTS.begin() + 92});
        product.AddMethod(product.MakeMethod("Method_1"));
        product.CurrentMethod()->Databases = {session.Folder().Paths().defaultDatabase};
        for (int i = 1; i <= 20; i++) {
            CStandardSample sample(std::to_string(i));
            TElementValues intensities;
            for (const TElementIndex element : product.GetElements()) {
                sample.Certified[element] = 0.5 + 0.4 * std::sin(i * element.AtomicNumber());
                intensities[element] = 100 * sample.Certified[element] + i;
            }
            product.SetIntensities(sample.Name, "Method_1", intensities);
            product.AddSample(std::move(sample));
        }
        Need(session.ActivateProduct(product.GetName()) && solver.Solve());
        Need(app.Settings().SetInt("Regression", "Show Coefficients", 1).IsOk());
    }

    CTestServices app;
    CMethodSolver solver{app.Services(), [](const std::string&) { return false; }};
};

} // namespace

static CBenchRow opened(
    "regression: method window with 92 elements opened and drawn", [] { Shared<TLargeMethod>(); },
    [] {
        TLargeMethod& large = Shared<TLargeMethod>();
        CRegressionMethodDlg dialog(nullptr, large.app, large.solver, false);
        dialog.show();
        QApplication::processEvents();
    });
