#include "default-product/DefaultProduct.h"

CProduct MakeDefaultProduct(const CWorkplace& workplace) {
    CProduct product(DEFAULT_PRODUCT, workplace);
    product.AddMethod(CProductMethod(DEFAULT_METHOD));
    CProductSettings& settings = product.Settings();
    // Whoever measures for the first time sees what the sample is made of, and no element that may as well be noise.
    settings.SetFlag(ESetting::ProcessAfterAcq, true);
    settings.SetReal(ESetting::PeakVsBackground, 4.5); // peaks of three standard deviations
    settings.SetFlag(ESetting::HideBelowUncertainty, true);
    settings.SetFlag(ESetting::ScaleOtherAfterHide, true);
    return product;
}
