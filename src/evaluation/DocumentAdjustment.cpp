#include "evaluation/DocumentAdjustment.h"

#include "analysis/StandardIntensities.h"
#include "document/WyvDoc.h"
#include "evaluation/ActiveTask.h"
#include "evaluation/Ids.h"
#include "platform/Resources.h"
#include "products/ProductSession.h"
#include "products/RegressionData.h"
#include "products/SettingRecords.h"
#include "services/Changes.h"
#include "services/CommandIds.h"
#include "services/ElementLabels.h"
#include "services/Notices.h"

void ApplyEnergyScale(CWyvDoc& document, const TAcceptedScale& accepted) {
    const TSpectrum& spectrum = document.GetSpectrum();
    TSpectrumCalibration calibration = accepted.calibration;
    if (accepted.keepWidth)
        calibration.width = spectrum.calibration.width;
    if (calibration != spectrum.calibration)
        document.SetCalibration(calibration);
    CProduct* product = document.Services().products.Registry().ActiveProduct();
    if (!accepted.storeInProduct || !product)
        return;
    WriteEnergyCalibration(product->Settings(), document.GetCondition(), calibration, spectrum.dppTemperature);
    SaveActiveProduct(document.Services());
}

bool CanAdjustACCoefficients(const CWyvDoc& document) {
    const CProduct* product = document.Services().products.Registry().ActiveProduct();
    return product && product->GetACReferenceSample() && document.ShownResult().CanShowResult(EResultKind::Calibration);
}

// The document's intensities without any factors. None after a failure, which the user was told.
static std::optional<TElementValues> MeasureUncorrected(CWyvDoc& document, CProductMethod& method) {
    const TElementValues factors = method.ACCoeffs;
    method.ACCoeffs.fill(1);
    CShownResult& shown = document.ShownResult();
    shown.Hide();
    const bool isProcessed = shown.ToggleResult(EResultKind::Calibration, false);
    method.ACCoeffs = factors;
    return isProcessed ? shown.RegressionIntensities() : std::nullopt;
}

static std::string ListCoefficients(const TServices& services, const CProductMethod& method) {
    std::string text = "\n";
    for (const TElementIndex element : ALL_ELEMENTS)
        if (method.ACUse[element] && method.ACCoeffs[element] != 0)
            text += SafeFormat("\n%2s:\t %5.3f", GetElementLabel(services, element.AtomicNumber()),
                               method.ACCoeffs[element]);
    return text;
}

bool AdjustACCoefficients(CWyvDoc& document) {
    if (!CanAdjustACCoefficients(document))
        return false;
    const TServices& services = document.Services();
    CProduct& product = *services.products.Registry().ActiveProduct();
    CProductMethod& method = *product.CurrentMethod();
    // They are there for the method alone with which the standard samples were last computed.
    if (!product.FindIntensities(AC_REFERENCE_NAME, method.Name) &&
        !CalculateStandardIntensities(product, services.products.Database(), services.questions))
        return false;
    const std::optional<TElementValues> measured = MeasureUncorrected(document, method);
    if (!measured)
        return false;
    const std::optional<TElementValues> factors = ComputeACCoefficients(product, *measured);
    const bool isAdjusted = factors && ACCoeffsInRange(*factors);
    if (isAdjusted) {
        method.ACCoeffs = *factors;
        for (const CWyvDoc* each : document.WithTwin())
            method.ACConditions[static_cast<size_t>(each->GetCondition())] = each->GetConditions();
    }
    const std::string report = LoadText(IDS_COEFFICIENTS_ADJUSTED) + ListCoefficients(services, method);

    // The document's result was made without factors. Its report must give what the method gives from now on.
    Q_EMIT services.changes.Calibration();
    document.ShownResult().ToggleResult(EResultKind::Calibration, false);
    if (!isAdjusted) {
        services.questions.Tell({IDS_COEFFICIENT_OUT_OF_RANGE});
        return false;
    }
    SaveActiveProduct(services);
    services.notices.ShowBalloon(ID_ADJUST_COEFFICIENTS, {.arguments = {report}, .icon = EIcon::Information});
    return true;
}
