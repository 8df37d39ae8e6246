#include "document/IncomingSpectrum.h"

#include "common/Numbers.h"
#include "document/Acquirer.h"
#include "document/FilterText.h"
#include "document/Ids.h"
#include "document/OpenSpectra.h"
#include "document/TimeTexts.h"
#include "document/WyvDoc.h"
#include "document/XrayConditions.h"
#include "platform/Resources.h"
#include "products/ProductSession.h"
#include "products/SettingRecords.h"
#include "products/TaskPlan.h"
#include "profile/ProfileAccess.h"
#include "profile/ProfileTexts.h"
#include "quantification/EnergyCalibration.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"
#include "spectrum/SpectrumOperations.h"

#include <algorithm>

static bool HoldsCountsOf(const CWyvDoc* document) {
    const CAcquirer* acquirer = document ? document->Spectra().Acquirer() : nullptr;
    return acquirer && acquirer->HoldsCountsOf(*document);
}

bool CIncomingSpectrum::IsPending() const {
    const CWyvDoc* twin = m_document.GetTwin();
    const bool takesPair = TakesPair(m_document.ProductSettings());
    if (HoldsCountsOf(&m_document))
        return !IsComplete() || (takesPair && !m_document.IsLight() && !twin);
    // A light-element pass without counts begins anew, whatever the instrument holds by now.
    return takesPair && m_document.IsLight() && twin && GetMaxCount(twin->GetSpectrum()) > 0 &&
           GetMaxCount(m_document.m_spectrum) == 0;
}

// Of the sample: until the main pass of a pair is over, the whole light-element pass is still to come.
static std::optional<int32_t> TimeLeft(const CWyvDoc& document, const CProductSettings& product) {
    const std::optional<int32_t> own = document.Incoming().Progress().remainingTime;
    const bool isOver = own == 0 && !document.IsAcquiring();
    if (!own || isOver || document.IsLight() || !TakesPair(product))
        return own;
    const TStopRule lightRule = BuildStopRule(product, ECondition::Light, document.GetSpectrum());
    const std::optional<int32_t> light = JudgeStopRule(lightRule, 0, 0, {}).remainingTime;
    return light ? std::optional(*own + *light) : std::nullopt;
}

TAcquisitionStatus CIncomingSpectrum::Status() const {
    const TSpectrum& spectrum = m_document.m_spectrum;
    const TDocumentProperties& properties = m_document.m_properties;
    const double real = spectrum.realTime;
    const double live = spectrum.liveTime;
    const std::optional<int32_t> timeLeft = TimeLeft(m_document, m_document.ProductSettings());
    return {.progress = RoundToLong(m_progress.percent),
            .isProgressValid = m_progress.isValid,
            .deadTime = real > 0 && real >= live ? RoundToLong((real - live) / real * 100) : 0,
            .remainingTime = timeLeft ? FormatDuration(*timeLeft) : "",
            .realTime = real >= 0 ? FormatDuration(real) : "",
            .liveTime = FormatDuration(live),
            .voltage = spectrum.voltage < 0 ? "" : SafeFormat(LoadText(IDS_TUBE_VOLTAGE_FORMAT), spectrum.voltage),
            .current = spectrum.current < 0 ? "" : SafeFormat(LoadText(IDS_TUBE_CURRENT_FORMAT), spectrum.current),
            .filter = FormatPosition(spectrum.filter, properties.filterDescription),
            .collimator = FormatPosition(spectrum.collimator, properties.collimatorDescription),
            .countRate = RoundToLong(GetCountRates(spectrum).perLiveTime)};
}

void CIncomingSpectrum::FillDefaults() {
    TSpectrum& spectrum = m_document.m_spectrum;
    const TXrayConditions wanted = ReadXrayConditions(m_document.ProductSettings(), m_document.GetCondition());
    if (spectrum.current == 0)
        spectrum.current = wanted.current;
    if (spectrum.voltage == 0)
        spectrum.voltage = wanted.voltage;
    EnsureCalibration();
    if (spectrum.filter == 0 || spectrum.collimator == 0 || spectrum.dppSlot == DPP_SLOT_NOT_RECORDED) {
        const auto [voltage, current, filter, collimator] = XrayConditionsOf(spectrum);
        SetFilterAndCollimator(filter < 0 ? wanted.filter : filter, collimator < 0 ? wanted.collimator : collimator);
    }
    UpdateProgress();
}

void CIncomingSpectrum::EnsureCalibration() {
    if (!(m_document.m_spectrum.calibration.energy.c1 > 0))
        LoadCalibration();
}

void CIncomingSpectrum::LoadCalibration() {
    TSpectrum& spectrum = m_document.m_spectrum;
    const CProductSettings& product = m_document.ProductSettings();
    const ECondition condition = m_document.GetCondition();
    const std::optional<TSpectrumCalibration> stored = ReadEnergyCalibration(product, condition);
    const bool isUsable = stored && CheckCalibration(*stored) == ECalibrationStatus::Succeeded;
    spectrum.calibration = isUsable ? *stored : DefaultSpectrumCalibration;
    ApplyTemperatureCorrection(spectrum.calibration, product.GetReal(ESetting::EnergyScaleTemperature, condition),
                               spectrum.dppTemperature, m_document.Services().workplace.GetCurrentProfile().dsp.E1tK);
    m_document.UpdateCurves();
}

void CIncomingSpectrum::SetVoltage(double kilovolts) {
    m_document.m_spectrum.voltage = kilovolts;
    Q_EMIT m_document.ProgressChanged();
}

void CIncomingSpectrum::SetCurrent(double microamperes) {
    m_document.m_spectrum.current = microamperes;
    Q_EMIT m_document.ProgressChanged();
}

// As the spectrum record holds it.
static uint8_t PositionOfIndex(int index) {
    return 0 <= index && index < UINT8_MAX ? static_cast<uint8_t>(index + 1) : 0;
}

void CIncomingSpectrum::SetFilterAndCollimator(int filter, int collimator) {
    const THardwareProfile& profile = m_document.Services().workplace.GetCurrentProfile();
    TSpectrum& spectrum = m_document.m_spectrum;
    spectrum.filter = PositionOfIndex(filter);
    spectrum.dppSlot = spectrum.filter == 0                  ? DPP_SLOT_NOT_RECORDED
                       : IsNoFilterPosition(profile, filter) ? DPP_SLOT_UNFILTERED
                                                             : DPP_SLOT_FILTERED;
    spectrum.collimator = PositionOfIndex(collimator);
    const TProfileCollimator* fitted = GetProfileCollimator(profile, spectrum.collimator);
    m_document.m_properties.filterDescription = FormatProfileFilterText(profile, spectrum.filter, false);
    m_document.m_properties.collimatorDescription = fitted ? FormatCollimatorDescription(*fitted, false) : "";
    Q_EMIT m_document.ProgressChanged();
}

void CIncomingSpectrum::SetSurroundings(double detector, double pulseProcessor, const TAtmosphere& atmosphere) {
    m_document.m_spectrum.detectorTemperature = detector;
    m_document.m_spectrum.dppTemperature = pulseProcessor;
    m_document.m_spectrum.atmosphere = atmosphere;
    LoadCalibration();
}

void CIncomingSpectrum::Begin() {
    m_document.m_hasSpectrum = true;
    m_document.m_shownResult.Clear();
    m_document.SetModified();
}

void CIncomingSpectrum::SetCounts(std::span<const uint32_t> counts, double liveTime, double realTime) {
    TSpectrum& spectrum = m_document.m_spectrum;
    counts = counts.first(std::min<size_t>(counts.size(), MAX_CHANNELS));
    const bool isNewSize = counts.size() != spectrum.channelCount;
    decltype(spectrum.counts) all{};
    std::ranges::copy(counts, all.begin());
    spectrum.counts = all;
    spectrum.channelCount = static_cast<uint32_t>(counts.size());
    spectrum.liveTime = liveTime;
    spectrum.realTime = realTime;
    m_document.m_hasSpectrum = true;
    m_document.m_hasHeldCounts |= GetMaxCount(spectrum) > 0;
    m_document.SetModifiedFlag();
    m_document.m_shownResult.Clear();
    for (CWyvDoc* each : m_document.WithTwin())
        each->ClearResult(); // it was that of fewer counts
    m_document.DeriveCurves();
    if (isNewSize)
        Q_EMIT m_document.Changed();
    UpdateProgress();
}

void CIncomingSpectrum::SetProgress(std::span<const uint32_t> counts, double liveTime, double realTime) {
    m_document.m_spectrum.liveTime = liveTime;
    m_document.m_spectrum.realTime = realTime;
    JudgeProgress(counts);
}

void CIncomingSpectrum::Clear() {
    m_document.m_hasSpectrum = false;
    m_document.m_spectrum.liveTime = m_document.m_spectrum.realTime = 0;
    m_document.m_spectrum.counts = {};
    m_document.m_shownResult.Clear();
    m_document.UpdateCurves();
    UpdateProgress();
}

void CIncomingSpectrum::UpdateProgress() {
    JudgeProgress(m_document.m_spectrum.Counts());
}

void CIncomingSpectrum::JudgeProgress(std::span<const uint32_t> counts) {
    const TSpectrum& spectrum = m_document.m_spectrum;
    m_progress = JudgeStopRule(BuildStopRule(m_document.ProductSettings(), m_document.GetCondition(), spectrum),
                               spectrum.liveTime, spectrum.realTime, counts);
    Q_EMIT m_document.ProgressChanged();
}
