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
    if (!m_exposure || !m_exposure->data.isAccepted)
        return;
    if (HasInstrumentLostCounts()) {
        m_countsDocument = 0;
        m_abortErrors = {EDeviceError::TubeWentOff}; // it follows from this, and need not be told too
        return AbortSequence(TMessageText{IDS_COUNTS_LOST});
    }
    m_hasDeviceCounts = m_exposure->data.hasUnread = true;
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
    TIncomingData& data = m_exposure->data;
    if (std::exchange(data.isFirst, false))
        TakeSurroundings(document, device.ReadSnapshotExtras());
    data.rate.UpdateCountRate(device.ReadSpectrum(), device.ReadTimes().liveTime);
    TakeCounts(document, device);
    data.hasUnread = false;
    data.times = {.realTime = document.GetSpectrum().realTime, .liveTime = document.GetSpectrum().liveTime};
    m_countsDocument = document.GetDocumentNumber();
    // The first counts show at once, and later ones at most once in the product's period.
    if (const auto now = std::chrono::steady_clock::now(); now >= data.nextRedraw) {
        data.nextRedraw = now + std::chrono::seconds(ActiveSettings(m_services).GetInt(ESetting::AutoGetFrequency));
        document.RefreshViews();
    }
}

void CAcquisition::FetchLastData() {
    const TIncomingData& data = m_exposure->data;
    if (!data.hasUnread)
        return;
    if (!HasInstrumentLostCounts())
        return FetchData();
    // The document has the times of what was never read.
    CWyvDoc& document = m_exposure->document;
    document.Incoming().SetProgress(document.GetSpectrum().Counts(), data.times.liveTime, data.times.realTime);
}

void CAcquisition::DropCounts() {
    m_exposure->data = {};
    m_exposure->document.Incoming().Clear();
}

bool CAcquisition::CanClearDeviceSpectrum() const {
    return m_hasDeviceCounts && (IsIdle() || Phase() == EPhase::Measuring);
}

void CAcquisition::ClearDeviceSpectrum() {
    const std::shared_ptr<CThreadDevice> device = m_devices.GetDevice();
    if (Phase() == EPhase::Measuring) {
        Renew(ClearSequence());
    } else if (IsIdle() && device) {
        m_hasDeviceCounts = false;
        device->ClearErrorState();
        device->RequestClearBuffer();
    }
}

bool CAcquisition::CanReadDeviceSpectrum() const {
    if (Phase() == EPhase::Measuring)
        return m_hasDeviceCounts && !ActiveSettings(m_services).GetFlag(ESetting::AutoGet);
    return m_hasDeviceCounts && IsIdle();
}

void CAcquisition::ReadDeviceSpectrum() {
    if (Phase() == EPhase::Measuring) {
        if (m_exposure->data.hasUnread && !HasInstrumentLostCounts()) {
            m_exposure->data.nextRedraw = {};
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
    SetConnecting(true, IDS_STEP_READ_COUNTS);
    m_devices.GetDevice()->RequestReadSpectrum(Address(), GetChannelSettings(m_services.settings, channelCount));
    const std::optional<TDeviceNotification> answer = Await(EDeviceMessage::SpectrumRead);
    SetConnecting(false);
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
