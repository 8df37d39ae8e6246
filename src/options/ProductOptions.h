#pragma once

#include "alloys/AlloyDbList.h"
#include "options/ProcessingOptions.h"
#include "options/PropertyValue.h"
#include "options/XRayOptions.h"
#include "platform/Questions.h"
#include "products/Product.h"
#include "services/Services.h"

#include <QObject>

// The working copy of a product's options, which all pages of the dialog share. The product is untouched until Store.
// Pages edit the records themselves, but for the values that other pages depend on: those have operations and signals.
class CProductOptions : public QObject {
    Q_OBJECT

  public:
    explicit CProductOptions(CProduct& product);

    TXRayOptions xray;
    TAcquisitionSettings acquisition;
    TProcessingOptions processing;
    TPropertyItems advanced;
    TAlloyRecognitionSettings alloys;

    const CProduct& Product() const { return m_product; }
    bool IsMakersMode() const;

    // The instrument from which limits and defaults come: the product's own profile, else the connected one's.
    const THardwareProfile& GetPagesProfile() const;
    const THardwareProfile* GetOwnProfile() const { return m_ownProfile ? &*m_ownProfile : nullptr; }
    // Replaces the X-ray options that this instrument does not allow. For the page that shows them: what the user has
    // not seen stays as it is stored.
    void CorrectXRay();
    // What had to be replaced there or at the last SetProfile.
    std::optional<EXRayValue> GetFirstCorrection() const { return m_firstCorrection; }
    // Settings without any stored value, for that instrument.
    CProductSettings MakeDefaults() const;

    void SetProfile(const THardwareProfile* profile);
    void SetTaskType(ETaskType task);
    void SetAdjustCalibration(bool adjust); // it is both a processing option and an advanced one

    // As it will be stored, in kV.
    double GetVoltage(ECondition condition) const;
    // Gives the message for a file that is no spectrum or was measured at another voltage; nothing has changed then.
    std::optional<TMessageText> LoadCustomBackground(ECondition condition, const std::filesystem::path& path);
    void ClearCustomBackground(ECondition condition);

    // True when Store would remove no standard sample, reference sample or background, or the user agrees to it.
    bool ConfirmRemovals(CQuestions& questions) const;
    // The same for fits that would go although the standard samples stay.
    bool ConfirmLossOfFits(CQuestions& questions) const;
    // A condition in use that wants a background spectrum and would have none after Store.
    std::optional<ECondition> FindMissingBackground() const;

    // Changes the product. It loses what does not suit the new conditions, and its intensities and fits when spectra
    // are processed differently from now on.
    void Store();
    // Store; then the product is saved and the program is told. So is the user, of a failure.
    void Apply(const TServices& services);

  Q_SIGNALS:
    void ProfileChanged(); // the X-ray options and the rows of GetDefaultRefreshSettingIds may have changed with it
    void TaskTypeChanged();
    void AdjustCalibrationChanged();

  private:
    bool HasOtherTask() const;
    bool Suits(double voltage, ECondition condition) const;
    bool LosesSamples() const;
    bool LosesReference() const;
    bool LosesBackground(ECondition condition) const;
    void RemoveUnsuitable();
    void StoreProcessing(CProductSettings& settings) const;

    CProduct& m_product;
    std::optional<THardwareProfile> m_ownProfile;
    bool m_hasOtherProfile = false;
    std::optional<EXRayValue> m_firstCorrection;
};
