#include "acquisition/Acquisition.h"

#include "acquisition/CountsOrigin.h"
#include "acquisition/Ids.h"
#include "common/UserSettings.h"
#include "device/DeviceManager.h"
#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "products/ProductSession.h"
#include "products/SettingRecords.h"
#include "services/Notices.h"

#include <algorithm>
#include <utility>

// How the instrument's counts get into documents.

static const CProductSettings& ActiveSettings(const TServices& services) {
    return services.products.Registry().ActiveSettings();
}

static void TakeSurroundings(CWyvDoc& document, TSnapshotExtras extras) {
    if (const auto baro = ReadSettings<TBaroCorrection>(ActiveSettings(document.Services()));
        baro.Apply && baro.Pressure) {
        extras.atmosphere.flags |= ATMOSPHERE_PRESSURE;
        extras.atmosphere.pressure = *baro.Pressure;
    }
    document.Incoming().SetSurroundings(extras.detectorTemperature, extras.processorTemperature, extras.atmosphere);
}

static void TakeCounts(CWyvDoc& document, const CThreadDevice& device) {
    const TDeviceStatus times = device.ReadTimes();
    document.Incoming().SetCounts(device.ReadSpectrum(), times.liveTime, times.realTime);
}

bool CAcquisition::HoldsCountsOf(const CWyvDoc& document) const {
    const std::shared_ptr<CThreadDevice> device = m_devices.GetDevice();
    return IsAcquiring(document) ||
           (device && document.HasSpectrum() && device->MatchesSpectrum(document.GetSpectrum().Counts()));
}

void CAcquisition::OnNewSpectrum() {
    if (!m_acceptsData)
        return;
    if (HasInstrumentLostCounts()) {
        m_acceptsData = m_hasUnreadData = false;
        m_countsDocument = 0;
        m_abortErrors = {EDeviceError::TubeWentOff}; // it follows from this, and need not be told too
        return AbortSequence(TMessageText{IDS_COUNTS_LOST});
    }
    m_hasDeviceCounts = m_hasUnreadData = true;
    if (ActiveSettings(m_services).GetFlag(ESetting::AutoGet))
        return FetchData();
    const CThreadDevice& device = *m_exposure->device;
    const TDeviceStatus times = device.ReadTimes();
    m_exposure->document.Incoming().SetProgress(device.ReadSpectrum(), times.liveTime, times.realTime);
}

// The instrument's clock shows less time than the document holds already. So it has begun anew, as after a moment
// without power, and its counts would replace the whole measurement by a part of it.
bool CAcquisition::HasInstrumentLostCounts() const {
    return m_exposure->device->ReadTimes().realTime < m_exposure->document.GetSpectrum().realTime;
}

void CAcquisition::FetchData() {
    CWyvDoc& document = m_exposure->document;
    const CThreadDevice& device = *m_exposure->device;
    if (std::exchange(m_isFirstData, false))
        TakeSurroundings(document, device.ReadSnapshotExtras());
    m_countRate.UpdateCountRate(device.ReadSpectrum(), device.ReadTimes().liveTime);
    TakeCounts(document, device);
    m_hasUnreadData = false;
    m_countsDocument = document.GetDocumentNumber();
    m_isRedrawDue = true;
    if (!m_redrawTimer.isActive())
        Redraw();
}

void CAcquisition::FetchLastData() {
    if (m_hasUnreadData && !HasInstrumentLostCounts())
        FetchData();
    m_acceptsData = m_hasUnreadData = m_isFirstData = m_isRedrawDue = false;
    m_redrawTimer.stop();
}

void CAcquisition::DropCounts() {
    m_acceptsData = m_hasUnreadData = false;
    m_isFirstData = true;
    m_countRate.ResetCountRate();
    m_redrawTimer.stop();
    m_exposure->document.Incoming().Clear();
}

// The first counts show at once, and later ones at most once in the product's period.
void CAcquisition::Redraw() {
    static constexpr int LONGEST_PERIOD = 24 * 3600; // s
    if (!std::exchange(m_isRedrawDue, false))
        return;
    m_exposure->document.RefreshViews();
    if (const int period = ActiveSettings(m_services).GetInt(ESetting::AutoGetFrequency); period > 0)
        m_redrawTimer.start(std::chrono::seconds(std::min(period, LONGEST_PERIOD)));
}

bool CAcquisition::CanClearDeviceSpectrum() const {
    return m_hasDeviceCounts && (IsIdle() || m_phase == EPhase::Measuring);
}

void CAcquisition::ClearDeviceSpectrum() {
    const std::shared_ptr<CThreadDevice> device = m_devices.GetDevice();
    if (m_phase == EPhase::Measuring) {
        Renew(ClearSequence());
    } else if (IsIdle() && device) {
        m_hasDeviceCounts = false;
        device->ClearErrorState();
        device->RequestClearBuffer();
    }
}

bool CAcquisition::CanReadDeviceSpectrum() const {
    if (m_phase == EPhase::Measuring)
        return m_hasDeviceCounts && !ActiveSettings(m_services).GetFlag(ESetting::AutoGet);
    return m_hasDeviceCounts && IsIdle();
}

void CAcquisition::ReadDeviceSpectrum() {
    if (m_phase == EPhase::Measuring) {
        if (m_hasUnreadData && !HasInstrumentLostCounts()) {
            m_redrawTimer.stop();
            FetchData();
        }
        return;
    }
    if (!Connect(EPurpose::SetUp))
        return;
    const CWyvDoc* owner = FindOwnerOfCounts();
    if (!AskForCounts(owner ? static_cast<int>(owner->GetSpectrum().ChannelCount())
                            : Get(m_services.settings, CHANNEL_COUNT)))
        return m_services.questions.Tell(m_devices.DescribeError(EDeviceError::ReadSpectrum));
    const std::shared_ptr<CThreadDevice> device = m_devices.GetDevice();
    if (!(device->ReadTimes().realTime > 0))
        return m_services.questions.Tell({IDS_NO_COUNTS_TO_READ, {}, EIcon::Information});
    if (CWyvDoc* document = DocumentForReading()) {
        if (!document->HasSpectrum())
            TakeSurroundings(*document, device->ReadSnapshotExtras());
        TakeCounts(*document, *device);
        m_countsDocument = document->GetDocumentNumber();
        document->RefreshViews();
        Q_EMIT CountsTaken(m_countsDocument);
    }
}

// False when the instrument has not given them.
bool CAcquisition::AskForCounts(int channelCount) {
    SetPhase(EPhase::Connecting, IDS_STEP_READ_COUNTS);
    m_devices.GetDevice()->RequestReadSpectrum(Address(), GetChannelSettings(m_services.settings, channelCount));
    const std::optional<TDeviceNotification> answer = Await(EDeviceMessage::SpectrumRead);
    SetPhase(EPhase::Idle, 0);
    return answer && answer->message == EDeviceMessage::SpectrumRead && answer->As<EReading>() == EReading::Valid &&
           m_devices.GetDevice();
}

// The active document, if the instrument's counts belong to it.
CWyvDoc* CAcquisition::FindOwnerOfCounts() const {
    CWyvDoc* document = m_spectra.Active();
    const bool isOwner = document && document->GetDocumentNumber() == m_countsDocument &&
                         document->GetProperties().deviceSerial == m_devices.GetProfile().serial;
    return isOwner ? document : nullptr;
}

// Never one that holds another measurement.
CWyvDoc* CAcquisition::DocumentForReading() {
    CWyvDoc* document = m_spectra.Active();
    // A shorter time than its own means that the instrument has lost its counts, and holds others by now.
    if (FindOwnerOfCounts() && m_devices.GetDevice()->ReadTimes().realTime >= document->GetSpectrum().realTime)
        return document;
    // What the user has typed into an empty one concerns a measurement to come.
    if (!document || document->HasSpectrum() || document->GetTwin() ||
        document->GetProperties().OfSample() != TDocumentProperties())
        document = m_spectra.New();
    else
        document->ResetForAcquisition(); // a measurement of another sample may have begun in it
    if (document) {
        const TCountsOrigin origin = LoadCountsOrigin(m_devices.InstrumentSettings());
        document->SetLight(origin.isLight);
        CIncomingSpectrum& incoming = document->Incoming();
        incoming.SetVoltage(origin.conditions.voltage);
        incoming.SetCurrent(origin.conditions.current);
        incoming.SetFilterAndCollimator(origin.conditions.filter, origin.conditions.collimator);
        document->EditProperties([&](TDocumentProperties& properties) {
            DescribeInstrument(m_devices.GetProfile(), properties);
            properties.sampleName = origin.sampleName;
        });
    }
    return document;
}
