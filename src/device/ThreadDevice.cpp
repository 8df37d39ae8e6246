#include "device/ThreadDevice.h"

#include <algorithm>
#include <system_error>

// The thread's life, its turns and the ways in which an exposure ends. The requests are in DeviceRequests.cpp.

using namespace std::chrono_literals;

constexpr auto POLLING_PAUSE = 100ms;

CThreadDevice::CThreadDevice(int index, TWindow manager, CPortOpener& ports, TAttachedInstrument attached,
                             CSettings settings, CTubeRecord& tubes)
    : m_index(index), m_manager(manager), m_ports(ports), m_settings(std::move(settings)), m_tubes(tubes),
      m_instrument(ports, std::move(attached), m_settings, tubes), m_notifyWindow(manager) {}

CThreadDevice::~CThreadDevice() {
    StopDeviceThread();
}

bool CThreadDevice::InitializeNow(const CThreadDevice* former) {
    if (former)
        m_formerInstrument = former->OwnInstrument();
    m_instrument.Initialize();
    m_attached = m_ports.FindInstruments();
    SwitchOffOthers();
    try {
        m_thread = std::thread(&CThreadDevice::Run, this);
        m_isRunning = true;
    } catch (const std::system_error&) {
        m_instrument.ClosePort(); // every request is answered with NoThread
    }
    return IsInstrumentThere();
}

void CThreadDevice::StopDeviceThread() {
    if (!m_isRunning.exchange(false))
        return;
    m_requests.Close();
    m_thread.join();
    m_isPolling = false;
    m_instrument.MakeSafe();
    if (m_maySpinnerRun)
        m_instrument.SetSpinner(false, 0, m_requests.Closing());
    m_instrument.ClosePort();
    m_instrument.MarkDisconnected();
}

void CThreadDevice::SetNotifyWindow(TWindow window) {
    m_notifyWindow = window != 0 ? window : m_manager;
}

std::string CThreadDevice::GetErrorText(EDeviceError error) const {
    const std::string problem = error == EDeviceError::NoConnection ? m_instrument.PortProblem() : std::string();
    return problem.empty() ? GetDeviceErrorText(error) : problem;
}

// The counts of the channels that are measured.
static std::span<const uint32_t> BetweenCuts(std::span<const uint32_t> counts, const TChannelSettings& channels) {
    const size_t end = std::min<size_t>(channels.highCut + size_t{1}, counts.size());
    const size_t begin = std::min<size_t>(channels.lowCut, end);
    return counts.subspan(begin, end - begin);
}

bool CThreadDevice::MatchesSpectrum(std::span<const uint32_t> counts) const {
    const TChannelSettings channels = m_channels.Get();
    const std::vector<uint32_t> spectrum = m_spectrum.Get();
    return std::ssize(counts) == channels.count &&
           std::ranges::equal(BetweenCuts(counts, channels), BetweenCuts(spectrum, channels));
}

void CThreadDevice::Run() {
    const std::stop_token closing = m_requests.Closing();
    for (;;) {
        const std::optional<TDeviceRequest> request = NextRequest();
        if (closing.stop_requested())
            return;
        Turn(request);
    }
}

bool CThreadDevice::IsInstrumentThere() const {
    return m_instrument.IsConnected() && m_instrument.IsInitialized();
}

// Nothing is measured, in doubt or missing.
bool CThreadDevice::IsAtRest() const {
    return !m_isPolling && !IsAnyMissing();
}

std::optional<TDeviceRequest> CThreadDevice::NextRequest() {
    constexpr auto PERIOD = 2s;
    if (IsAtRest())
        return m_requests.Take(PERIOD);
    if (!m_isPolling)
        m_ports.Wait(PERIOD, m_requests.Arrival());
    return m_requests.TryTake();
}

// A step of a start or stop: after an error those that still wait are dropped. The other requests lead out of the
// error, or only ask the instrument for something.
static bool IsSequenceStep(const TDeviceRequest& request) {
    return request.replyWindow == 0 && request.id != EDeviceRequest::CheckReady &&
           request.id != EDeviceRequest::Reinitialize && request.id != EDeviceRequest::CloseShutter &&
           request.id != EDeviceRequest::EndDriveTrials;
}

void CThreadDevice::Turn(const std::optional<TDeviceRequest>& request) {
    if (request && (request->IsSwitchOff() || request->id == EDeviceRequest::Receipt))
        return request->serve();
    // An instrument at rest is left in peace, but a pulled cable must show.
    if (!request && IsAtRest()) {
        if (IsInstrumentThere() && !m_instrument.IsAttached())
            Disconnect();
        return;
    }

    const std::optional<TDeviceStatus> status = m_instrument.ReadStatus();
    m_fault = CUsbDevice::FaultOf(status);
    if (status && status->isHighVoltageOn == true)
        m_tubeShowsBy.reset();
    // The tube was switched on, which not every product asks for, but the instrument says that it is off, and names no
    // fault. Somebody may have opened the lid and closed it since the last turn. A tube that was only just switched on
    // has until m_tubeShowsBy to show it; one that still does not has never started.
    if (m_isPolling && m_fault == EDeviceError::None && m_instrument.MayTubeBeOn() && status->isHighVoltageOn == false)
        m_fault = !m_tubeShowsBy                         ? EDeviceError::TubeWentOff
                  : m_instrument.Now() >= *m_tubeShowsBy ? EDeviceError::Start
                                                         : EDeviceError::None;
    if (!m_tubes.Doubts().empty())
        SwitchOffAgain();
    const bool isAborted = m_isPolling && m_fault != EDeviceError::None;
    if (m_isPolling)
        Watch(status);

    // The steps of a measurement do not wait for this. The questions of an open window do: they may come so often that
    // no turn is left without one.
    if (!request || request->replyWindow != 0)
        LookForInstruments();
    if (!request) {
        if (m_isPolling)
            Poll();
    } else if (!IsSequenceStep(*request)) {
        request->serve();
    } else if (!isAborted) {
        Dispatch(*request);
    }
}

// Early steps of a start. While parts move, the instrument is written into the file of tubes that may be on, so that
// the last step, which switches the tube on, need not wait for the disk.
static bool LeadsToExposure(EDeviceRequest id) {
    return id == EDeviceRequest::OpenShutter || id == EDeviceRequest::SetFilterCollimator ||
           id == EDeviceRequest::SetTubeVoltage;
}

void CThreadDevice::Dispatch(const TDeviceRequest& step) {
    if (m_isInErrorState)
        return;
    if (m_fault == EDeviceError::StatusUnreadable)
        return AbortWithError(EDeviceError::NoConnection);
    if (LeadsToExposure(step.id))
        m_instrument.PrepareExposure();
    step.serve();
}

// Ends the exposure after a fault and at its stop rule. Each turn does this before it serves a request, so that many
// requests cannot keep the tube on.
void CThreadDevice::Watch(const std::optional<TDeviceStatus>& status) {
    if (!status)
        return HandleDeviceLost();
    if (m_fault != EDeviceError::None) {
        EndExposure();
        if (m_instrument.MayTubeBeOn())
            return Notify(EDeviceMessage::Error, EDeviceError::TubeMayBeOn);
        // The fault is what the user needs to know; without a final reading the last one stays.
        ReadFinalData();
        return Notify(EDeviceMessage::Error, m_fault);
    }
    if (status->missedReadings >= TDeviceStatus::TOO_MANY_MISSED)
        return ReportError(EDeviceError::ReadStatus);
    const TStopRule rule = m_stopRule.Get();
    if (JudgeStopRule(rule, status->liveTime, status->realTime, m_spectrum.Get()).percent < 100)
        return;
    EndExposure();
    if (m_instrument.MayTubeBeOn())
        return ReportError(EDeviceError::TubeMayBeOn);
    Answer(EDeviceMessage::StopRuleReached, ReadFinalData(), static_cast<int>(rule.condition));
}

// The pause lets the next step of a start come before the first spectrum, which may take a second to read.
void CThreadDevice::BeginPolling(EReadings readings) {
    m_readings = readings;
    m_isPolling = true;
    Notify(EDeviceMessage::PollingStarted);
    m_instrument.Wait(POLLING_PAUSE, m_requests.Interruption());
}

void CThreadDevice::Poll() {
    if (m_readings == EReadings::Status)
        return PollStatus();
    const std::stop_token stop = m_requests.Interruption();
    const EDeviceError error = ReadData(TDeviceStatus::TOO_MANY_MISSED - 1, stop);
    if (stop.stop_requested())
        return;
    if (error == EDeviceError::None)
        m_instrument.Wait(POLLING_PAUSE, stop);
    else if (!m_instrument.ReadStatus())
        HandleDeviceLost(); // most of a turn is spent reading, so that is when cables are pulled
    else
        ReportError(error);
}

void CThreadDevice::PollStatus() {
    constexpr auto PERIOD = 333ms;
    // A slow instrument takes longer than that to answer. The pause leaves its line to the windows then, too.
    const std::chrono::milliseconds left = std::max(PERIOD - m_instrument.Since(m_lastReading), POLLING_PAUSE);
    if (!m_instrument.Wait(left, m_requests.Arrival()))
        return;
    m_lastReading = m_instrument.Now();
    // The next turn tells of a fault.
    const std::optional<TDeviceStatus> status = m_instrument.ReadStatus();
    if (CUsbDevice::FaultOf(status) == EDeviceError::None) {
        m_snapshot.Set({*status, {}});
        Notify(EDeviceMessage::NewStatus);
    }
}

EDeviceError CThreadDevice::ReadData(int toleratedMisses, const std::stop_token& stop) {
    const std::optional<TDeviceStatus> status = m_instrument.ReadStatus();
    if (!status || status->missedReadings > toleratedMisses)
        return EDeviceError::ReadStatus;
    const TSnapshotExtras extras = m_instrument.ReadAuxiliaryValues();
    std::optional<std::vector<uint32_t>> counts = m_instrument.ReadBuffer(stop);
    if (!counts)
        return EDeviceError::ReadSpectrum;
    // A clock that has gone back shows that the instrument was without power meanwhile. The times are from before that,
    // and the counts may be from after it.
    if (const auto after = m_instrument.ReadStatus(); after && after->realTime < status->realTime)
        return ReadData(toleratedMisses, stop);

    // No counter gets as far as its top bit: such a value was damaged on its way, and the channel keeps its count.
    constexpr uint32_t TOP_BIT = 1u << 31;
    const std::vector<uint32_t> former = m_spectrum.Get();
    for (size_t channel = 0; channel < counts->size(); ++channel)
        if ((*counts)[channel] & TOP_BIT)
            (*counts)[channel] = channel < former.size() ? former[channel] : 0;

    // Times without their counts would spoil every count rate.
    m_snapshot.Set({*status, extras});
    m_spectrum.Set(std::move(*counts));
    Notify(EDeviceMessage::NewStatus);
    Notify(EDeviceMessage::NewSpectrum);
    return EDeviceError::None;
}

// While the instrument counts, a spectrum is younger than its times by as long as it takes to read it. After the
// exposure the two agree.
EDeviceError CThreadDevice::ReadFinalData() {
    if (m_readings == EReadings::Status)
        return EDeviceError::None;
    const std::stop_token closing = m_requests.Closing();
    return ReadData(0, closing) == EDeviceError::None ? EDeviceError::None : ReadData(0, closing);
}

void CThreadDevice::ForgetData() {
    m_snapshot.Set({});
    m_spectrum.Set(std::vector<uint32_t>(m_channels.Get().count));
}

// Every exposure ends here. False: the instrument has not confirmed it; MayTubeBeOn tells whether that matters.
bool CThreadDevice::EndExposure() {
    m_isPolling = false;
    return m_instrument.SwitchOffHighVoltage();
}

// Takes one try, through the port that is open.
void CThreadDevice::SwitchOffAgain() {
    const bool isOff = m_instrument.IsTubeInDoubt() && m_instrument.SwitchOffHighVoltage(0s);
    if (!isOff && m_instrument.IsConnected() && m_fault == EDeviceError::StatusUnreadable)
        Disconnect();
}

void CThreadDevice::Disconnect() {
    m_instrument.MarkDisconnected();
    Send(m_manager, EDeviceMessage::ConnectionChanged);
}

// The one that this device, or else the one before it, was connected to last. Empty: none was.
std::string CThreadDevice::OwnInstrument() const {
    return IsProfileLoaded(m_instrument.GetProfile()) ? m_instrument.Bridge() : m_formerInstrument;
}

bool CThreadDevice::IsAnyMissing() const {
    return !m_tubes.Doubts().empty() || (!IsInstrumentThere() && !OwnInstrument().empty());
}

void CThreadDevice::LookForInstruments() {
    if (!IsAnyMissing())
        return;
    // To try one that does not answer takes seconds, in which nobody would watch a tube that is on. So during an
    // exposure it is tried only when another cable is plugged in than before.
    const bool isExposing = m_isPolling || (m_instrument.MayTubeBeOn() && !m_instrument.IsTubeInDoubt());
    const std::vector<TAttachedInstrument> former = std::exchange(m_attached, m_ports.FindInstruments());
    if (isExposing && m_attached == former)
        return;
    // While its tube may be on, SwitchOffAgain tries through the open port.
    if (!IsInstrumentThere() && !(m_instrument.IsTubeInDoubt() && m_instrument.IsAttached())) {
        m_instrument.ClosePort(); // it may come back where it was
        const auto own = std::ranges::find_if(m_attached, [this, own = OwnInstrument()](const auto& found) {
            return own.empty() ? m_tubes.Doubts().contains(found.bridge) : found.bridge == own;
        });
        if (own != m_attached.end())
            ConnectAgain(*own);
    }
    SwitchOffOthers();
}

// Those that were lost earlier.
void CThreadDevice::SwitchOffOthers() {
    const std::string own = OwnInstrument().empty() ? m_instrument.Bridge() : OwnInstrument();
    for (const TAttachedInstrument& found : m_attached)
        if (found.bridge != own && m_tubes.Doubts().contains(found.bridge))
            CUsbDevice(m_ports, found, m_settings, m_tubes).Initialize();
}

void CThreadDevice::ConnectAgain(const TAttachedInstrument& attached) {
    const bool wasLost = !m_instrument.IsConnected();
    m_instrument.MoveTo(attached);
    if (!m_instrument.Initialize()) {
        if (wasLost) // one that was never reached says why
            m_instrument.MarkDisconnected();
        return;
    }
    // A new connection undoes the first steps of a start. If that has not heard of the loss, it must not go on.
    const bool isStarting = !m_isInErrorState && m_notifyWindow != m_manager;
    m_isInErrorState = false;
    Send(m_manager, EDeviceMessage::ConnectionChanged);
    if (isStarting)
        ReportError(EDeviceError::NoConnection);
}

void CThreadDevice::ServeSwitchOff(EDeviceMessage answer) {
    const bool wasPolling = m_isPolling;
    const bool isConfirmed = EndExposure();
    if (m_instrument.MayTubeBeOn())
        return ReportError(EDeviceError::TubeMayBeOn);
    // An instrument that is not there, and whose tube is off, needs no stop.
    if (!isConfirmed && answer == EDeviceMessage::Stopped && m_instrument.ReadStatus())
        return ReportError(EDeviceError::Stop);
    Answer(answer, wasPolling ? ReadFinalData() : EDeviceError::None);
}

void CThreadDevice::Answer(EDeviceMessage message, EDeviceError error, int value) {
    if (error == EDeviceError::None)
        Notify(message, value);
    else
        ReportError(error);
}

void CThreadDevice::ReportError(EDeviceError error) {
    m_isInErrorState = true;
    AbortWithError(error);
}

void CThreadDevice::AbortWithError(EDeviceError error) {
    m_isPolling = false;
    if (error != EDeviceError::TubeMayBeOn && m_instrument.MayTubeBeOn())
        EndExposure();
    Notify(EDeviceMessage::Error, m_instrument.MayTubeBeOn() ? EDeviceError::TubeMayBeOn : error);
}

void CThreadDevice::HandleDeviceLost() {
    m_instrument.MarkDisconnected();
    ReportError(EDeviceError::NoConnection);
    Send(m_manager, EDeviceMessage::ConnectionChanged);
}
