#include "regression/ProductSamples.h"

#include "alloys/AlloyDbList.h"
#include "alloys/AlloysDB.h"
#include "products/Product.h"
#include "results/UnitTable.h"

using AlloysDBSpace::Alloy;
using AlloysDBSpace::AlloyElement;

static constexpr const char* PRODUCT_SAMPLES = "ProductSamples";

// The content and its error. `factor` turns a mass fraction into the product's unit.
static std::pair<double, double> CertifiedOf(const AlloyElement* limits, double factor) {
    if (!limits)
        return {NOT_CERTIFIED, NOT_CERTIFIED};
    const double low = limits->minConcentration;
    const double high = limits->maxConcentration;
    if (low == high)
        return {low * factor, NOT_CERTIFIED};
    if (low == 0)
        return {0, high * factor};
    return {(low + high) * factor / 2, (high - low) * factor / 2};
}

TStatus ImportProductSamples(CProduct& product, AlloyDbList& alloys) {
    AlloyDbDescriptor unlisted(AlloyDbPath(PRODUCT_SAMPLES)); // the file may be newer than the list
    AlloyDbDescriptor* listed = alloys.FindByPath(unlisted.Path());
    AlloyDbDescriptor& descriptor = listed ? *listed : unlisted;
    const bool wasLoaded = descriptor.Database() != nullptr;
    if (const TStatus loaded = wasLoaded ? TStatus() : descriptor.Load(); !loaded)
        return loaded;

    const double factor = GetUnitTable().GetConversionFactorOrOne("1", product.GetMeasurementUnit());
    for (const CStandardSample& sample : product.Samples())
        if (const Alloy* alloy = descriptor.Database()->alloys.FindByName(sample.AlloyName()))
            for (const TElementIndex element : product.GetElements()) {
                const auto [content, error] = CertifiedOf(alloy->FindElement(element.AtomicNumber()), factor);
                product.SetSampleConcentration(sample.Name, element, content);
                product.SetSampleCertifiedError(sample.Name, element, error);
            }
    if (!wasLoaded)
        descriptor.Unload();
    return {};
}

void EditProductSamplesDatabase(AlloyDbList& alloys) {
    alloys.EditAlloyDatabase(AlloyDbPath(PRODUCT_SAMPLES));
}
