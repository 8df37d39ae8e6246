#include "device/ThreadDevice.h"

#include <algorithm>

// The requests of CThreadDevice. Each is posted as the work that the device thread will do for it.

using namespace std::chrono_literals;
using std::chrono::milliseconds;

static EDeviceError Unless(bool isDone, EDeviceError failure) {
    return isDone ? EDeviceError::None : failure;
}

void CThreadDevice::Post(EDeviceRequest id, std::function<void()> serve, TWindow replyWindow) {
    if (m_isRunning)
        m_requests.Post({id, std::move(serve), replyWindow});
    else
        Send(replyWindow != 0 ? replyWindow : m_notifyWindow.load(), EDeviceMessage::Error, EDeviceError::NoThread);
}

// For work that is answered by a message, or fails with an error.
void CThreadDevice::Post(EDeviceRequest id, EDeviceMessage answer, std::function<EDeviceError()> work) {
    Post(id, [this, answer, work = std::move(work)] { Answer(answer, work()); });
}

// The same for work that a switch-off makes needless, before it begins or while it waits.
void CThreadDevice::PostInterruptible(EDeviceRequest id, EDeviceMessage answer,
                                      std::function<EDeviceError(const std::stop_token&)> work) {
    Post(id, [this, answer, work = std::move(work)] {
        const std::stop_token stop = m_requests.Interruption();
        const EDeviceError error = stop.stop_requested() ? EDeviceError::None : work(stop);
        if (!stop.stop_requested())
            Answer(answer, error);
    });
}

void CThreadDevice::RequestCheckReady() {
    Post(EDeviceRequest::CheckReady, [this] {
        if (m_fault != EDeviceError::StatusUnreadable)
            return Answer(EDeviceMessage::Ready, m_fault);
        // Not the end yet: the initialisation that follows switches off, or fails and warns.
        m_isInErrorState = true;
        Notify(EDeviceMessage::Error, EDeviceError::NotInitialized);
    });
}

void CThreadDevice::RequestReinitialize() {
    Post(EDeviceRequest::Reinitialize, [this] {
        if (!m_instrument.Initialize())
            return HandleDeviceLost();
        m_isInErrorState = false;
        Send(m_manager, EDeviceMessage::ConnectionChanged);
        Notify(EDeviceMessage::Reinitialized);
    });
}

void CThreadDevice::RequestOpenShutter() {
    if (!m_instrument.Traits().hasShutter)
        return Notify(EDeviceMessage::ShutterOpened);
    PostInterruptible(EDeviceRequest::OpenShutter, EDeviceMessage::ShutterOpened,
                      [this](const std::stop_token& stop) { return m_instrument.SetShutter(true, stop); });
}

void CThreadDevice::RequestCloseShutter() {
    if (!m_instrument.Traits().hasShutter)
        return Notify(EDeviceMessage::ShutterClosed);
    Post(EDeviceRequest::CloseShutter, EDeviceMessage::ShutterClosed, [this] {
        const EDeviceError error = m_instrument.SetShutter(false, m_requests.Closing());
        return error == EDeviceError::None ? error : CauseOf(error);
    });
}

// The changer moves with the tube off, and must arrive before its disk is raised: a switch-off waits for it.
void CThreadDevice::RequestSetChanger(int position, bool waitsForSpinner) {
    Post(EDeviceRequest::SetChanger, EDeviceMessage::ChangerMoved,
         [=, this] { return m_instrument.SetChanger(position, waitsForSpinner, m_requests.Closing()); });
}

void CThreadDevice::RequestRaiseChangerDisk() {
    Post(EDeviceRequest::RaiseChangerDisk, EDeviceMessage::ChangerDiskRaised,
         [this] { return m_instrument.RaiseChangerDisk(); });
}

void CThreadDevice::RequestSpinnerOn(int speed) {
    PostInterruptible(EDeviceRequest::SpinnerOn, EDeviceMessage::SpinnerOn, [=, this](const std::stop_token& stop) {
        m_maySpinnerRun = true;
        return m_instrument.SetSpinner(true, speed, stop);
    });
}

void CThreadDevice::RequestSpinnerOff() {
    Post(EDeviceRequest::SpinnerOff, EDeviceMessage::SpinnerOff, [this] {
        const EDeviceError error = m_maySpinnerRun ? m_instrument.SetSpinner(false, 0, {}) : EDeviceError::None;
        m_maySpinnerRun = error != EDeviceError::None;
        return error;
    });
}

void CThreadDevice::RequestSetActiveDppSlot(int slot) {
    Post(EDeviceRequest::SetActiveDppSlot, [=, this] {
        if (m_instrument.HasSettingsSlot(slot) && !m_instrument.SelectSettingsSlot(slot))
            ReportError(EDeviceError::SelectSlot);
    });
}

void CThreadDevice::RequestSetFilterCollimator(int filter, int collimator) {
    PostInterruptible(
        EDeviceRequest::SetFilterCollimator, EDeviceMessage::FilterCollimatorMoved,
        [=, this](const std::stop_token& stop) { return m_instrument.SetFilterCollimator(filter, collimator, stop); });
}

void CThreadDevice::RequestTryDrivePosition(int collimator, int position) {
    Post(EDeviceRequest::TryDrivePosition, EDeviceMessage::DriveMoved,
         [=, this] { return Unless(m_instrument.TryDrivePosition(collimator, position), EDeviceError::DriveRefused); });
}

void CThreadDevice::RequestEndDriveTrials(EDriveTrials end) {
    Post(EDeviceRequest::EndDriveTrials, EDeviceMessage::DriveTrialsEnded,
         [=, this] { return Unless(m_instrument.EndDriveTrials(end), EDeviceError::DriveRefused); });
}

void CThreadDevice::RequestSetTubeVoltage(double voltage) {
    Post(EDeviceRequest::SetTubeVoltage, EDeviceMessage::TubeVoltageSet,
         [=, this] { return Unless(m_instrument.SetTubeVoltage(voltage), EDeviceError::SetTubeVoltage); });
}

void CThreadDevice::RequestSetTubeCurrent(double current) {
    Post(EDeviceRequest::SetTubeCurrent, EDeviceMessage::TubeCurrentSet,
         [=, this] { return Unless(m_instrument.SetTubeCurrent(current), EDeviceError::SetTubeCurrent); });
}

bool CThreadDevice::SetChannels(const TChannelSettings& channels) {
    if (!m_instrument.SetChannels(channels))
        return false;
    if (channels.count != m_channels.Get().count)
        m_spectrum.Set(std::vector<uint32_t>(channels.count));
    m_channels.Set(channels);
    return true;
}

void CThreadDevice::RequestSetChannels(const TChannelSettings& channels) {
    Post(EDeviceRequest::SetChannels, EDeviceMessage::ChannelsSet,
         [=, this] { return Unless(SetChannels(channels), EDeviceError::SetChannels); });
}

void CThreadDevice::RequestReadSpectrum(TWindow window, const TChannelSettings& channels) {
    const auto serve = [=, this] {
        const bool isRead = m_fault != EDeviceError::StatusUnreadable && SetChannels(channels) &&
                            ReadData(0, m_requests.Closing()) == EDeviceError::None;
        Send(window, EDeviceMessage::SpectrumRead, isRead ? EReading::Valid : EReading::Invalid);
    };
    Post(EDeviceRequest::ReadSpectrum, serve, window);
}

void CThreadDevice::RequestSetTask(EDeviceTask task, milliseconds delay) {
    PostInterruptible(EDeviceRequest::SetTask, EDeviceMessage::TaskSet, [=, this](const std::stop_token& stop) {
        if (delay > 0ms && !m_instrument.Wait(delay, stop))
            return EDeviceError::None;
        m_task = task;
        return Unless(m_instrument.SetTask(task), EDeviceError::SetTask);
    });
}

void CThreadDevice::RequestResetTask() {
    Post(EDeviceRequest::ResetTask, EDeviceMessage::TaskReset, [this] {
        m_task = EDeviceTask::Main;
        return Unless(m_instrument.SetTask(m_task), EDeviceError::ResetTask);
    });
}

void CThreadDevice::RequestStart(milliseconds heliumWait) {
    Post(EDeviceRequest::Start, [=, this] {
        ServeStart(m_task == EDeviceTask::LightElements ? heliumWait : m_instrument.Traits().timings.tubeColdReady);
    });
}

void CThreadDevice::ServeStart(milliseconds warmUp) {
    constexpr auto PAUSE_BEFORE_SECOND_TRY = 125ms;
    if (m_fault != EDeviceError::None)
        return AbortWithError(m_fault);
    if (m_instrument.IsTubeInDoubt())
        return ReportError(EDeviceError::TubeMayBeOn);
    if (const EDeviceError battery = m_instrument.CheckBattery(); battery != EDeviceError::None)
        return ReportError(battery);

    const std::stop_token stop = m_requests.Interruption();
    TStartResult result = TryToStart(warmUp, stop);
    if (result.deservesSecondTry && m_instrument.Wait(PAUSE_BEFORE_SECOND_TRY, stop))
        result = TryToStart(warmUp, stop);
    if (stop.stop_requested())
        return;
    if (result.error == EDeviceError::None || result.error == EDeviceError::Start)
        Answer(EDeviceMessage::Started, result.error);
    else
        AbortWithError(result.error);
}

CThreadDevice::TStartResult CThreadDevice::TryToStart(milliseconds warmUp, const std::stop_token& stop) {
    constexpr auto MARGIN = 10s;
    if (stop.stop_requested() || !m_instrument.StartAcquisition(stop))
        return {EDeviceError::Start, true};
    if (const EDeviceError fault = WaitReady(warmUp, stop); fault != EDeviceError::None)
        return {fault, fault == EDeviceError::StatusUnreadable};
    const std::optional<TDeviceStatus> status = m_instrument.ReadStatus();
    if (!status)
        return {EDeviceError::StatusUnreadable, true};
    m_tubeShowsBy = m_instrument.Now() + m_instrument.Traits().timings.tubeColdReady + MARGIN;
    // Without a single pulse the tube may not have started; it may as well be an empty sample chamber.
    return {EDeviceError::None, status->countRate == 0};
}

EDeviceError CThreadDevice::WaitReady(milliseconds time, const std::stop_token& stop) {
    constexpr auto CHECK_PERIOD = 100ms;
    constexpr auto CLOSE_ENOUGH = 10ms;
    const CInstrumentPort::TTime start = m_instrument.Now();
    for (;;) {
        const EDeviceError fault = m_instrument.CheckFaults();
        const milliseconds left = time - m_instrument.Since(start);
        if (fault != EDeviceError::None || left <= CLOSE_ENOUGH ||
            !m_instrument.Wait(std::min(left, CHECK_PERIOD), stop))
            return fault;
    }
}

void CThreadDevice::RequestClearBuffer() {
    Post(EDeviceRequest::ClearBuffer, EDeviceMessage::BufferCleared, [this] {
        if (!m_instrument.ClearBuffer())
            return EDeviceError::ClearBuffer;
        ForgetData();
        return EDeviceError::None;
    });
}

void CThreadDevice::RequestStartPolling() {
    Post(EDeviceRequest::StartPolling, [this] {
        ForgetData();
        BeginPolling(EReadings::Spectrum);
    });
}

void CThreadDevice::RequestStartWatching() {
    Post(EDeviceRequest::StartWatching, [this] { BeginPolling(EReadings::Status); });
}

void CThreadDevice::RequestResumePolling() {
    Post(EDeviceRequest::ResumePolling, [this] { BeginPolling(EReadings::Spectrum); });
}

void CThreadDevice::RequestStabilize(const TStabilizationRequest& request) {
    Post(EDeviceRequest::Stabilize, [=, this] {
        const std::stop_token stop = m_requests.Interruption();
        const TStabilizationResult result = StabilizeCountRate(m_instrument, request, stop);
        if (stop.stop_requested())
            return;
        // An open lid is a better reason than the counts that it has cost.
        if (const EDeviceError fault = m_instrument.CheckFaults(); fault != EDeviceError::None)
            return AbortWithError(fault);
        Answer(EDeviceMessage::Stabilized, Unless(result.isCompleted, EDeviceError::Stabilization),
               static_cast<int>(result.outcome));
    });
}

void CThreadDevice::RequestHighVoltageOff() {
    Post(EDeviceRequest::HighVoltageOff, [this] { ServeSwitchOff(EDeviceMessage::HighVoltageOff); });
}

void CThreadDevice::RequestStop() {
    Post(EDeviceRequest::Stop, [this] { ServeSwitchOff(EDeviceMessage::Stopped); });
}

void CThreadDevice::RequestEndExposure(EDeviceError reason) {
    Post(EDeviceRequest::EndExposure, [this, reason] {
        if (m_notifyWindow != m_manager || m_instrument.MayTubeBeOn())
            ReportError(reason);
    });
}

EDeviceError CThreadDevice::CauseOf(EDeviceError failure) const {
    return m_fault == EDeviceError::StatusUnreadable ? EDeviceError::NoConnection : failure;
}

template<class TValue>
static EReading Keep(CLockedValue<TValue>& kept, const std::optional<TValue>& reading) {
    kept.Set(reading.value_or(TValue()));
    return reading ? EReading::Valid : EReading::Invalid;
}

void CThreadDevice::RequestTestValues(TWindow window) {
    const auto serve = [=, this] {
        const bool isThere = m_fault != EDeviceError::StatusUnreadable;
        Send(window, EDeviceMessage::TestValuesRead,
             Keep(m_testValues, isThere ? m_instrument.ReadTestValues() : std::nullopt));
    };
    Post(EDeviceRequest::TestValues, serve, window);
}

void CThreadDevice::RequestTubeStats(TWindow window) {
    const auto serve = [=, this] {
        const bool isThere = m_fault != EDeviceError::StatusUnreadable;
        Send(window, EDeviceMessage::TubeStatsRead,
             Keep(m_tubeStats, isThere ? m_instrument.ReadTubeStatistics() : std::nullopt));
    };
    Post(EDeviceRequest::TubeStats, serve, window);
}

void CThreadDevice::RequestReadDppSlot(TWindow window, int slot) {
    const auto serve = [=, this] {
        const std::optional<TDppSettingsBlock> block = m_instrument.ReadSettingsSlot(slot);
        if (!block)
            return Send(window, EDeviceMessage::Error, CauseOf(EDeviceError::ReadSlot));
        m_dppSlot.Set(*block);
        Send(window, EDeviceMessage::DppSlotRead);
    };
    Post(EDeviceRequest::ReadDppSlot, serve, window);
}

void CThreadDevice::AnswerSlotChange(TWindow window, EDeviceError error) {
    if (error == EDeviceError::None)
        Send(m_manager, EDeviceMessage::DppSettingsChanged);
    else
        Send(window, EDeviceMessage::Error, CauseOf(error));
}

void CThreadDevice::RequestWriteDppSlot(TWindow window, const TDppSettingsBlock& block) {
    const auto serve = [=, this] {
        AnswerSlotChange(window, Unless(m_instrument.WriteSettingsSlot(block), EDeviceError::WriteSlot));
    };
    Post(EDeviceRequest::WriteDppSlot, serve, window);
}

void CThreadDevice::RequestSetActiveDppSlot(TWindow window, int slot) {
    const auto serve = [=, this] {
        AnswerSlotChange(window, Unless(m_instrument.SelectSettingsSlot(slot), EDeviceError::SelectSlot));
    };
    Post(EDeviceRequest::SetActiveDppSlot, serve, window);
}

void CThreadDevice::RequestReceipt(TWindow window, int number) {
    const auto serve = [=, this] { Send(window, EDeviceMessage::Receipt, number); };
    Post(EDeviceRequest::Receipt, serve, window);
}
