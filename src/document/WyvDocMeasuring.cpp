#include "common/UserSettings.h"
#include "document/Acquirer.h"
#include "document/FilterText.h"
#include "document/Ids.h"
#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "platform/Resources.h"
#include "products/ProductSession.h"
#include "products/SettingRecords.h"
#include "profile/ProfileAccess.h"
#include "profile/ProfileTexts.h"
#include "quantification/EnergyCalibration.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"

// How a document becomes ready for a measurement, and takes what the instrument gives.

static ETaskType GetTaskType(const CProductSettings& settings) {
    return settings.GetEnum<ETaskType>(ESetting::TaskType);
}

bool CWyvDoc::OnNewDocument() {
    StartUntitled(GetTaskType(ProductSettings()) == TASK_LIGHT, m_spectra.NextUntitledNumber(0));
    return true;
}

void CWyvDoc::StartUntitled(bool isLight, int untitledNumber) {
    m_untitledNumber = untitledNumber;
    const TDocumentProperties typed = m_hasHeldCounts ? TDocumentProperties() : m_properties.OfSample();
    DropMeasurement();
    m_properties = typed;
    if (std::exchange(m_hasHeldCounts, false))
        ResetComparison();
    SetTitle(LoadText(IDS_UNTITLED_SPECTRUM) + std::to_string(untitledNumber) + SpectrumExtension(isLight));
    m_spectrum.task = isLight ? SPECTRUM_TASK_LIGHT : SPECTRUM_TASK_MAIN;
    m_spectrum.channelCount = isLight && m_twin ? m_twin->m_spectrum.channelCount
                                                : std::min<int>(Get(m_services.settings, CHANNEL_COUNT), MAX_CHANNELS);
    m_spectrum.calibration = {};
    TakeInitialElements();
    FillAcquisitionDefaults();
}

// Kind, channels and calibration stay.
void CWyvDoc::DropMeasurement() {
    SetPathName({}, false);
    m_comparison.SetOwnFile({});
    m_fileTime.reset();
    m_spectrum = {
        .task = m_spectrum.task, .calibration = m_spectrum.calibration, .channelCount = m_spectrum.channelCount};
    m_properties = {};
    m_store.Clear();
    m_back = 0;
    m_measurementNumber = 0;
    m_unscalableNames.clear();
    m_result.reset();
    m_shownResult.Clear();
}

void CWyvDoc::BecomeLightTwinOf(CWyvDoc& main) {
    LinkTwins(main);
    StartUntitled(true, main.m_untitledNumber);
    m_properties = main.m_properties.OfSample();
    if (main.GetPathName().empty())
        SetTitle(main.GetTitle());
    else
        SetPathName(main.GetPathName(), false);
    SetLight(true);
}

void CWyvDoc::ResetForAcquisition() {
    const ETaskType task = GetTaskType(ProductSettings());
    const bool leavesTwin = m_twin && task != TASK_BOTH; // which keeps their common number
    if (leavesTwin)
        UnlinkTwin();
    if (m_twin)
        m_hasHeldCounts = m_twin->m_hasHeldCounts = m_hasHeldCounts || m_twin->m_hasHeldCounts;
    Reset(task == TASK_LIGHT, m_spectra.NextUntitledNumber(leavesTwin ? 0 : m_untitledNumber));
    if (m_twin) {
        m_twin->m_hasSpectrum = true;
        m_twin->Reset(true, m_untitledNumber);
        m_spectra.Tile(*this, *m_twin);
    }
}

void CWyvDoc::Reset(bool isLight, int untitledNumber) {
    m_documentNumber = m_spectra.NextDocumentNumber();
    SetModifiedFlag();
    StartUntitled(isLight, untitledNumber);
    if (m_spectra.Active() == this)
        CopyElementsToApp();
}

void CWyvDoc::ClearToUntitled() {
    UnlinkTwin();
    m_documentNumber = m_spectra.NextDocumentNumber(); // a report of what it held must not write into it any more
    DropMeasurement();
    ClearSpectrum();
}

void CWyvDoc::ClearSpectrum() {
    m_hasSpectrum = false;
    m_spectrum.counts = {};
    m_shownResult.Clear();
    UpdateCurves();
    CheckStopCondition();
}

void CWyvDoc::MarkAcquisitionBegun() {
    m_hasSpectrum = true;
    m_shownResult.Clear();
    Q_EMIT Changed();
}

void CWyvDoc::SetCounts(std::span<const uint32_t> counts, double liveTime, double realTime) {
    counts = counts.first(std::min<size_t>(counts.size(), MAX_CHANNELS));
    const bool isNewSize = counts.size() != m_spectrum.channelCount;
    decltype(m_spectrum.counts) all{};
    std::ranges::copy(counts, all.begin());
    m_spectrum.counts = all;
    m_spectrum.channelCount = static_cast<uint32_t>(counts.size());
    m_spectrum.liveTime = liveTime;
    m_spectrum.realTime = realTime;
    m_hasSpectrum = true;
    m_hasHeldCounts |= GetMaxCount() > 0;
    SetModifiedFlag();
    m_shownResult.Clear();
    DeriveCurves();
    if (isNewSize)
        Q_EMIT Changed();
    CheckStopCondition();
}

void CWyvDoc::SetSpectrum(const TSpectrum& spectrum) {
    const uint8_t task = m_spectrum.task;
    m_spectrum = spectrum;
    m_spectrum.task = task;
    SetCounts(spectrum.Counts(), spectrum.liveTime, spectrum.realTime);
    Q_EMIT Changed();
}

void CWyvDoc::SetProgress(double percent, double liveTime, double realTime) {
    m_spectrum.liveTime = liveTime;
    m_spectrum.realTime = realTime;
    percent = std::min(percent, 100.0);
    m_progress = {.percent = percent,
                  .remainingTime =
                      EstimateRemainingTime(liveTime, realTime, percent, GetCondition(), ProductSettings())};
    Q_EMIT ProgressChanged();
}

void CWyvDoc::CheckStopCondition() {
    m_progress = EvaluateStopRule(m_spectrum, m_hasSpectrum, GetCondition(), ProductSettings());
    Q_EMIT ProgressChanged();
}

bool CWyvDoc::IsAcquiring() const {
    return m_spectra.Acquirer() && m_spectra.Acquirer()->IsAcquiring(*this);
}

bool CWyvDoc::IsBeingAcquired() const {
    return m_spectra.Acquirer() && m_spectra.Acquirer()->HoldsCountsOf(*this);
}

bool CWyvDoc::IsMeasurementPending() const {
    static constexpr double NOT_BEGUN = 1e-9; // per cent
    const bool isDual = GetTaskType(ProductSettings()) == TASK_BOTH;
    if (IsBeingAcquired())
        return !IsProgressComplete() || (isDual && !IsLight() && !m_twin);
    return isDual && IsLight() && m_twin && m_twin->IsBeingAcquired() && m_progress.percent < NOT_BEGUN;
}

void CWyvDoc::StopAcquisition() {
    if (IsAcquiring())
        m_spectra.Acquirer()->Stop();
}

void CWyvDoc::FillAcquisitionDefaults() {
    const CProductSettings& product = ProductSettings();
    if (m_spectrum.current == 0)
        m_spectrum.current = product.GetReal(ESetting::Current, GetCondition());
    if (m_spectrum.voltage == 0)
        m_spectrum.voltage = product.GetReal(ESetting::Voltage, GetCondition());
    EnsureCalibration();
    if (GetFilterIndex() < 0 || GetDppSlotIndex() < 0)
        SetFilter(GetFilterIndex() < 0 ? product.GetInt(ESetting::Filter, GetCondition()) : GetFilterIndex());
    if (GetCollimatorIndex() < 0)
        SetCollimator(product.GetInt(ESetting::Collimator, GetCondition()));
    CheckStopCondition();
}

void CWyvDoc::SetTubeVoltage(double kilovolts) {
    m_spectrum.voltage = kilovolts;
    Q_EMIT ProgressChanged();
}

void CWyvDoc::SetTubeCurrent(double microamperes) {
    m_spectrum.current = microamperes;
    Q_EMIT ProgressChanged();
}

// As the spectrum record holds it.
static uint8_t PositionOfIndex(int index) {
    return 0 <= index && index < UINT8_MAX ? static_cast<uint8_t>(index + 1) : 0;
}

void CWyvDoc::SetFilter(int index) {
    const THardwareProfile& profile = m_services.workplace.GetCurrentProfile();
    const bool isEmpty = IsNoFilterPosition(profile, index);
    m_spectrum.filter = PositionOfIndex(index);
    m_spectrum.dppSlot = m_spectrum.filter == 0 ? DPP_SLOT_NOT_RECORDED
                         : isEmpty              ? DPP_SLOT_UNFILTERED
                                                : DPP_SLOT_FILTERED;
    m_properties.filterDescription = FormatProfileFilterText(profile, m_spectrum.filter, false);
    Q_EMIT ProgressChanged();
}

void CWyvDoc::SetCollimator(int index) {
    m_spectrum.collimator = PositionOfIndex(index);
    const TProfileCollimator* collimator =
        GetProfileCollimator(m_services.workplace.GetCurrentProfile(), m_spectrum.collimator);
    m_properties.collimatorDescription = collimator ? FormatCollimatorDescription(*collimator, false) : "";
    Q_EMIT ProgressChanged();
}

void CWyvDoc::SetTemperatures(double detector, double pulseProcessor) {
    m_spectrum.detectorTemperature = detector;
    m_spectrum.dppTemperature = pulseProcessor;
}

void CWyvDoc::SetAtmosphere(const TAtmosphere& atmosphere) {
    m_spectrum.atmosphere = atmosphere;
}

// A result holds for the scale that it was found with, and in the report of a pair for both scales.
void CWyvDoc::SetCalibration(const TSpectrumCalibration& calibration) {
    if (calibration != m_spectrum.calibration) {
        m_shownResult.Hide();
        for (CWyvDoc* document : {this, GetTwin()})
            if (document)
                document->ClearResult();
    }
    m_spectrum.calibration = calibration;
    SetModifiedFlag();
    UpdateCurves();
    CheckStopCondition();
}

void CWyvDoc::MarkCalibrationAdjusted() {
    SetProperty(&TDocumentProperties::calibrationAdjusted, true);
}

void CWyvDoc::LoadCalibrationFromProduct() {
    const CProductSettings& product = ProductSettings();
    const std::optional<TSpectrumCalibration> stored = ReadEnergyCalibration(product, GetCondition());
    const bool isUsable = stored && CheckCalibration(*stored) == ECalibrationStatus::Succeeded;
    m_spectrum.calibration = isUsable ? *stored : DefaultSpectrumCalibration;
    ApplyTemperatureCorrection(m_spectrum.calibration,
                               product.GetReal(ESetting::CalibrationTemperature, GetCondition()),
                               m_spectrum.dppTemperature, m_services.workplace.GetCurrentProfile().dsp.E1tK);
    UpdateCurves();
}

void CWyvDoc::EnsureCalibration() {
    if (!(m_spectrum.calibration.energy.c1 > 0))
        LoadCalibrationFromProduct();
}

bool CWyvDoc::StoreCalibrationToProduct() const {
    CProduct* product = m_services.products.Registry().ActiveProduct();
    if (product)
        WriteEnergyCalibration(product->Settings(), GetCondition(), m_spectrum.calibration, m_spectrum.dppTemperature);
    return product != nullptr;
}
