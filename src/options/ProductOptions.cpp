#include "options/ProductOptions.h"

#include "common/Numbers.h"
#include "document/Ids.h"
#include "options/AdvancedOptions.h"
#include "options/Ids.h"
#include "periodic/Ids.h"
#include "products/ProcessingEdit.h"
#include "products/ProductSession.h"
#include "products/SampleQueries.h"
#include "products/TaskConditions.h"
#include "services/Changes.h"
#include "spectrum/SpectrumFile.h"

#include <cmath>
#include <functional>

// kV
static constexpr double VOLTAGE_STEP = 0.01; // in which products store it
static constexpr double SAME_VOLTAGE = 1e-6;
static constexpr double SAME_BACKGROUND_VOLTAGE = 1e-8;

static bool NearlyEqual(double a, double b, double tolerance) {
    return !(std::abs(a - b) > tolerance);
}

CProductOptions::CProductOptions(CProduct& product)
    : xray(ReadXRayOptions(product.Settings())), acquisition(ReadSettings<TAcquisitionSettings>(product.Settings())),
      processing(ReadProcessingOptions(product.Settings())), advanced(BuildAdvPeakSearchItems(product.Settings())),
      alloys(LoadAlloyRecognitionSettings(product.Settings().Store())), m_product(product) {
    if (const THardwareProfile* own = product.Settings().GetOwnProfile())
        m_ownProfile = *own;
}

bool CProductOptions::IsMakersMode() const {
    return m_product.Settings().Workplace().GetLaunchMode() == ELaunchMode::Home;
}

const THardwareProfile& CProductOptions::GetPagesProfile() const {
    return m_ownProfile ? *m_ownProfile : m_product.Settings().Workplace().GetCurrentProfile();
}

CProductSettings CProductOptions::MakeDefaults() const {
    CProductSettings defaults(m_product.Settings().Workplace());
    defaults.SetOwnProfile(GetOwnProfile());
    return defaults;
}

void CProductOptions::SetProfile(const THardwareProfile* profile) {
    m_ownProfile = profile ? std::optional(*profile) : std::nullopt;
    m_hasOtherProfile = true;
    m_firstCorrection = CorrectForProfile(xray, GetPagesProfile());
    TPropertyItems defaults = BuildAdvPeakSearchItems(MakeDefaults());
    for (const int id : GetDefaultRefreshSettingIds())
        if (TPropertyItem* item = FindPropertyItem(advanced, id))
            *item = *FindPropertyItem(defaults, id);
    Q_EMIT ProfileChanged();
    Q_EMIT TaskTypeChanged();
}

void CProductOptions::CorrectXRay() {
    m_firstCorrection = CorrectForProfile(xray, GetPagesProfile());
    if (m_firstCorrection)
        Q_EMIT TaskTypeChanged();
}

void CProductOptions::SetTaskType(ETaskType task) {
    xray.task = task;
    Q_EMIT TaskTypeChanged();
}

void CProductOptions::SetAdjustCalibration(bool adjust) {
    processing.adjustCalibration = adjust;
    *FindPropertyItem(advanced, IDS_ROW_ADJUST_CALIBRATION)->value.As<bool>() = adjust;
    Q_EMIT AdjustCalibrationChanged();
}

double CProductOptions::GetVoltage(ECondition condition) const {
    const double voltage = xray.tube[condition].voltage;
    const bool isStored = voltage == m_product.Settings().GetReal(ESetting::Voltage, condition);
    return isStored ? voltage : RoundToStep(voltage, VOLTAGE_STEP);
}

std::optional<TMessageText> CProductOptions::LoadCustomBackground(ECondition condition,
                                                                  const std::filesystem::path& path) {
    const TResult<TStoredSpectrum> file = LoadSpectrumFile(path);
    if (!file)
        return TMessageText{IDS_COMPARE_FILE_NOT_READ, {path.string()}};
    const double measured = file->spectrum.voltage;
    if (!NearlyEqual(measured, GetVoltage(condition), SAME_BACKGROUND_VOLTAGE))
        return TMessageText{condition == ECondition::Main ? IDS_BACKGROUND_OTHER_VOLTAGE
                                                          : IDS_LIGHT_BACKGROUND_OTHER_VOLTAGE,
                            {FormatDoubleTrimmed(GetVoltage(condition), 2)}};
    processing.corrections[condition].custom = {std::make_shared<TSpectrum>(file->spectrum), path.stem().string()};
    return std::nullopt;
}

void CProductOptions::ClearCustomBackground(ECondition condition) {
    processing.corrections[condition].custom = {};
}

bool CProductOptions::HasOtherTask() const {
    return xray.task != m_product.Settings().GetEnum<ETaskType>(ESetting::TaskType);
}

// Whether a spectrum that was measured at this voltage stays useful. Old spectra may not know theirs.
bool CProductOptions::Suits(double voltage, ECondition condition) const {
    return voltage <= 0 || NearlyEqual(voltage, GetVoltage(condition), SAME_VOLTAGE);
}

bool CProductOptions::LosesSamples() const {
    const auto differs = [this](ECondition condition) {
        const std::optional<double> voltage = GetCommonVoltage(m_product, condition);
        return voltage && !Suits(*voltage, condition);
    };
    return !m_product.Samples().empty() && (HasOtherTask() || std::ranges::any_of(BOTH_CONDITIONS, differs));
}

bool CProductOptions::LosesReference() const {
    const std::optional<CStandardSample>& reference = m_product.GetACReferenceSample();
    const auto differs = [&](ECondition condition) {
        const CSampleSpectrum* measured = reference->GetSpectrum(condition);
        return measured && !Suits(measured->Voltage(), condition);
    };
    return reference && (HasOtherTask() || std::ranges::any_of(BOTH_CONDITIONS, differs));
}

bool CProductOptions::LosesBackground(ECondition condition) const {
    const TSpectrum* background = processing.corrections[condition].custom.spectrum.get();
    return background && !Suits(background->voltage, condition);
}

bool CProductOptions::ConfirmRemovals(CQuestions& questions) const {
    const bool losesSample = LosesSamples() || LosesReference();
    if (!losesSample && !LosesBackground(ECondition::Main) && !LosesBackground(ECondition::Light))
        return true;
    const int text = losesSample && HasOtherTask() ? IDS_ASK_REMOVE_FOR_TASK : IDS_ASK_REMOVE_FOR_VOLTAGE;
    return questions.Ask({text}, EButtons::OkCancel) == EAnswer::Ok;
}

bool CProductOptions::ConfirmLossOfFits(CQuestions& questions) const {
    return LosesSamples() ||
           ConfirmProcessingEdit(m_product, std::bind_front(&CProductOptions::StoreProcessing, this), questions);
}

std::optional<ECondition> CProductOptions::FindMissingBackground() const {
    for (const ECondition condition : BOTH_CONDITIONS) {
        const TCorrectionOptions& corrections = processing.corrections[condition];
        if (TaskUsesCondition(xray.task, condition) && corrections.method == EBgSubtract::Stored &&
            (!corrections.custom.spectrum || LosesBackground(condition)))
            return condition;
    }
    return std::nullopt;
}

void CProductOptions::RemoveUnsuitable() {
    if (LosesSamples())
        m_product.RemoveAllSamples(true);
    if (LosesReference())
        m_product.ClearACReference();
    for (const ECondition condition : BOTH_CONDITIONS) {
        if (LosesBackground(condition))
            ClearCustomBackground(condition);
        // The controls of a condition that is not in use are grey, so the user cannot be asked for another method.
        TCorrectionOptions& corrections = processing.corrections[condition];
        const bool wasSoBefore =
            corrections.custom.isStored &&
            m_product.Settings().GetEnum<EBgSubtract>(ESetting::BgSubtract, condition) == corrections.method;
        if (corrections.method == EBgSubtract::Stored && !corrections.custom.spectrum && !wasSoBefore)
            corrections.method = EBgSubtract::Detected;
    }
}

void CProductOptions::StoreProcessing(CProductSettings& settings) const {
    // The profile comes first, because values that are not stored follow it.
    if (m_hasOtherProfile) {
        settings.SetOwnProfile(m_product.IsDefaultProduct() ? nullptr : GetOwnProfile());
        settings.EnableFullArtefactsAndPreciseComputing();
    }
    StoreProcessingOptions(settings, processing);
    ApplyAdvPeakSearchItems(settings, advanced);
}

void CProductOptions::Store() {
    RemoveUnsuitable();
    m_product.EditProcessing(std::bind_front(&CProductOptions::StoreProcessing, this));
    CProductSettings& settings = m_product.Settings();
    StoreXRayOptions(settings, xray);
    WriteSettings(settings, acquisition);
    settings.Update(ESetting::ProcessAfterAcq, processing.processAfterAcquisition);
    const TAlloyRecognitionSettings stored = LoadAlloyRecognitionSettings(settings.Store());
    if (alloys.enabled != stored.enabled || alloys.skippedDatabases != stored.skippedDatabases)
        SaveAlloyRecognitionSettings(alloys, settings.Store());
}

void CProductOptions::Apply(const TServices& services) {
    Store();
    CProductSession& products = services.products;
    products.Folder().SaveProduct(m_product, products.Registry());
    const double separation = products.Registry().ActiveSettings().GetReal(ESetting::SeparationEnergy);
    if (const TStatus limits = products.Database().SetSeparationEnergy(separation); !limits)
        services.questions.Tell({IDS_REFERENCE_DATABASE_ERROR, {limits.Error().text}});
    Q_EMIT services.changes.Processing();
    Q_EMIT services.changes.Acquisition();
    Q_EMIT services.changes.Products();
}
