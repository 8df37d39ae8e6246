#include "Bench.h"

#include "regression/Steels.h"
#include "support/TestServices.h"

#include "regression/RegressionTermSearch.h"

namespace {

struct TManyElements {
    TManyElements() {
        product.ChangeElements({ALL_ELEMENTS.begin() + 20, ALL_ELEMENTS.begin() + 50});
        product.AddMethod(CProductMethod("Method"));
        product.CurrentMethod()->RegressionType.fill(ERegressionType::FreeChoice);
        product.CurrentMethod()->MaxTerms.fill(10);
        std::mt19937 random(1);
        std::uniform_real_distribution<double> share(0.5, 1.5);
        for (int number = 0; number < 100; number++) {
            CStandardSample sample(std::to_string(number));
            TElementValues intensities{};
            for (const TElementIndex element : product.GetElements()) {
                sample.Certified[element] = 3 * share(random);
                intensities[element] = 100 * sample.Certified[element] + 20 * share(random);
            }
            product.SetIntensities(sample.Name, "Method", intensities);
            product.AddSample(std::move(sample));
        }
    }

    CPlainWorkplace workplace;
    CProduct product{"Product", workplace};
};

struct TManyStandards {
    TManyStandards() { MakeSteelProduct(editor, app.Folder().Path(), 50); }

    CTestServices app;
    CProductEditor editor{app, {}};
};

} // namespace

static CBenchRow search(
    "regression: term search with 30 elements, 100 samples, 10 free terms", [] { Shared<TManyElements>(); },
    [] { Need(CRegressionTermSearch(Shared<TManyElements>().product).FitRegressionTerms() == ETermSearch::Fitted); });

static CBenchRow intensities(
    "regression: intensities of 50 standard samples", [] { Shared<TManyStandards>(); },
    [] { Need(Shared<TManyStandards>().editor.Solver().RecalculateIntensities()); });
