#include "camera/CalibrationWorker.h"

#include "camera/CalibrationRig.h"
#include "camera/Ids.h"
#include "device/DeviceManager.h"
#include "platform/Questions.h"
#include "platform/Resources.h"
#include "services/Notices.h"

#include <QEventLoop>

using namespace std::chrono_literals;
using std::chrono::milliseconds;

constexpr auto POLL_PERIOD = 333ms;

static std::string TextOf(EDeviceError error) {
    return error != EDeviceError::None ? GetDeviceErrorText(error) : std::string();
}

static bool TryTwice(CUsbDevice& device, const std::function<bool()>& command) {
    if (command())
        return true;
    device.Pause(100ms);
    return command();
}

CCalibrationWorker::CCalibrationWorker(TCalibrationRig& rig, const TCalibrationRegime& regime,
                                       const std::stop_token& stop)
    : m_rig(rig), m_device(rig.devices.IsDeviceConnected() ? rig.devices.GetDevice() : nullptr),
      m_profile(rig.devices.GetProfile()), m_regime(regime), m_onCallersStop(stop, [this] { m_stop.request_stop(); }) {
    rig.services.notices.ShowActivity(LoadText(IDS_CALIBRATION_EXPOSES));
    rig.hasCounted |= m_device != nullptr;
    connect(&rig.devices, &CDeviceManager::DeviceEnding, this, &CCalibrationWorker::Join);
    Post([this] { return m_device ? SwitchOn() : TextOf(EDeviceError::NoConnection); });
    m_thread = std::thread(&CCalibrationWorker::Run, this);
}

CCalibrationWorker::~CCalibrationWorker() {
    Join();
    Stop();
}

void CCalibrationWorker::Post(TRequest request) {
    const std::lock_guard lock(m_lock);
    m_requests.push_back(std::move(request));
    ++m_unfinished;
    m_wake.request_stop();
}

void CCalibrationWorker::SetCurrent(double current) {
    Post([=, this] {
        CUsbDevice& device = m_device->Instrument();
        const bool isSet = TryTwice(device, [&] { return device.SetTubeCurrent(current); });
        return TextOf(isSet ? EDeviceError::None : EDeviceError::SetTubeCurrent);
    });
}

void CCalibrationWorker::SetCollimator(int collimator) {
    Post([=, this] { return Move(collimator); });
}

void CCalibrationWorker::SetCollimatorPosition(int collimator, int position) {
    Post([=, this] { return SendPosition({collimator, position}); });
}

void CCalibrationWorker::RestorePositionAtEnd(int collimator, int position) {
    Post([=, this] {
        m_formerDrive = {collimator, position};
        return std::string();
    });
}

bool CCalibrationWorker::KeepPosition() {
    const auto isKept = std::make_shared<std::atomic<bool>>(false);
    Post([=, this] {
        m_formerDrive.reset();
        *isKept = true;
        return std::string();
    });
    Wait(0ms);
    return *isKept;
}

void CCalibrationWorker::Stabilize(const TStabilizationRequest& request) {
    Post([=, this] {
        const TStabilizationResult result =
            StabilizeCountRate(m_device->Instrument(), EStabilizer::Program, request, m_stop.get_token());
        // An open lid is a better reason than the counts that it has cost.
        if (const std::string fault = Poll(); !fault.empty())
            return fault;
        if (result.outcome == EStabilizationOutcome::RateTooLow)
            return LoadText(IDS_XRAYS_NOT_ON);
        return TextOf(result.isCompleted ? EDeviceError::None : EDeviceError::Stabilization);
    });
}

bool CCalibrationWorker::Wait(milliseconds time) {
    Post([=, this] { return Watch(time); });
    HandleEventsUntil([this] { return m_isSafe || (m_unfinished == 0 && !HasEnded()); }, true);
    return !HasEnded();
}

bool CCalibrationWorker::IsXrayOn() {
    Post([this] {
        const std::string fault = Poll();
        return fault.empty() && !m_isCounting ? LoadText(IDS_XRAYS_NOT_ON) : fault;
    });
    return Wait(0ms);
}

int CCalibrationWorker::AverageCountRate() const {
    const std::lock_guard lock(m_lock);
    return m_rates.Average();
}

std::string CCalibrationWorker::Failure() const {
    const std::lock_guard lock(m_lock);
    return m_failure;
}

// The condition is asked under the lock.
void CCalibrationWorker::HandleEventsUntil(const std::function<bool()>& condition, bool takesInput) {
    const auto holds = [&] {
        const std::lock_guard lock(m_lock);
        return condition();
    };
    QEventLoop loop;
    connect(
        this, &CCalibrationWorker::Progressed, &loop,
        [&] {
            if (holds())
                loop.quit();
        },
        Qt::QueuedConnection);
    if (!holds())
        loop.exec(takesInput ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
    // The program ends, and no event loop runs any more.
    if (!holds())
        Join();
}

void CCalibrationWorker::Join() {
    m_stop.request_stop();
    if (m_thread.joinable())
        m_thread.join();
}

void CCalibrationWorker::Stop() {
    m_stop.request_stop();
    HandleEventsUntil([this] { return m_isSafe; }, false);
    Join();
    m_rig.services.notices.ShowActivity({});
    for (const std::string& warning : std::exchange(m_warnings, {}))
        m_rig.services.questions.Tell({0, {warning}, EIcon::Stop});
}

void CCalibrationWorker::Run() {
    const std::stop_callback wakeOnStop(m_stop.get_token(), [this] {
        const std::lock_guard lock(m_lock);
        m_wake.request_stop();
    });
    while (!HasEnded()) {
        // What a stop has cut short is no failure.
        if (const std::string failure = ServeNext(); !failure.empty() && !HasEnded()) {
            {
                const std::lock_guard lock(m_lock);
                m_failure = failure;
            }
            m_stop.request_stop();
        }
    }
    std::vector<std::string> warnings = m_device ? MakeSafe() : std::vector<std::string>();
    {
        const std::lock_guard lock(m_lock);
        m_warnings = std::move(warnings);
        m_isSafe = true;
    }
    Q_EMIT Progressed();
    Q_EMIT Ended();
}

std::string CCalibrationWorker::ServeNext() {
    std::unique_lock lock(m_lock);
    if (m_requests.empty()) {
        m_wake = {};
        const std::stop_token wake = m_wake.get_token();
        lock.unlock();
        if (!HasEnded())
            m_device->Instrument().Wait(POLL_PERIOD, wake);
        return HasEnded() || wake.stop_requested() ? std::string() : Poll();
    }
    const TRequest request = std::move(m_requests.front());
    m_requests.pop_front();
    lock.unlock();
    const std::string failure = request();
    if (failure.empty()) {
        lock.lock();
        --m_unfinished;
        lock.unlock();
        Q_EMIT Progressed();
    }
    return failure;
}

std::string CCalibrationWorker::SwitchOn() {
    CUsbDevice& device = m_device->Instrument();
    if (const EDeviceError fault = device.CheckFaults(); fault != EDeviceError::None)
        return TextOf(fault);
    if (!TryTwice(device, [&] { return device.SetTask(m_regime.task); }))
        return TextOf(EDeviceError::SetTask);
    if (const std::string failure = Move(m_regime.collimator); !failure.empty())
        return failure;
    if (!TryTwice(device, [&] { return device.SetTube(m_regime.voltage, m_regime.current); }))
        return TextOf(EDeviceError::SetTubeVoltage);
    if (device.Traits().hasShutter && !HasEnded()) {
        if (const EDeviceError error = device.SetShutter(true, m_stop.get_token()); error != EDeviceError::None)
            return TextOf(error);
    }
    if (!TryTwice(device, [&] { return HasEnded() || device.StartAcquisition(); }))
        return TextOf(EDeviceError::Start);
    const std::string fault = Watch(device.Traits().timings.tubeColdReady);
    m_isWarm = true;
    return fault;
}

std::string CCalibrationWorker::Move(int collimator) {
    CUsbDevice& device = m_device->Instrument();
    const int filter = RegimeForCollimator(m_profile, m_regime, collimator).filter;
    EDeviceError error = EDeviceError::None;
    // A part that is late has had its time; only a command that was refused is repeated.
    TryTwice(device, [&] {
        error = device.SetFilterCollimator(filter - 1, collimator - 1, m_stop.get_token());
        return error != EDeviceError::FilterRefused && error != EDeviceError::CollimatorRefused;
    });
    return TextOf(error);
}

std::string CCalibrationWorker::SendPosition(const TDrive& drive) {
    const TStatus sent = WriteDrivePosition(m_device->Instrument(), drive.collimator, drive.position);
    return sent ? std::string() : sent.Error().text;
}

std::string CCalibrationWorker::Watch(milliseconds time) {
    CUsbDevice& device = m_device->Instrument();
    const CInstrumentPort::TTime start = device.Now();
    for (milliseconds due = 0ms; due < time && !HasEnded();) {
        due = std::min(due + POLL_PERIOD, time);
        device.Wait(due - device.Since(start), m_stop.get_token());
        if (const std::string fault = HasEnded() ? std::string() : Poll(); !fault.empty())
            return fault;
    }
    return {};
}

std::string CCalibrationWorker::Poll() {
    const std::optional<TDeviceStatus> status = m_device->Instrument().ReadStatus();
    if (const EDeviceError fault = CUsbDevice::FaultOf(status); fault != EDeviceError::None)
        return TextOf(fault);
    const int rate = status->missedReadings == 0 ? status->countRate : 0;
    m_isCounting = status->isHighVoltageOn.value_or(rate > 0);
    const std::lock_guard lock(m_lock);
    m_rates.Add(rate);
    return m_isWarm && status->isHighVoltageOn == false ? LoadText(IDS_XRAYS_NOT_ON) : std::string();
}

// Only pauses here, no waits: the user-interface thread may be waiting for this one to end.
std::vector<std::string> CCalibrationWorker::MakeSafe() {
    CUsbDevice& device = m_device->Instrument();
    std::vector<std::string> warnings;
    if (!TryTwice(device, [&] { return device.MakeSafe(); }))
        warnings.push_back(TextOf(EDeviceError::TubeMayBeOn));
    else if (device.Traits().hasShutter && !IsShutterClosed())
        warnings.push_back(LoadText(IDS_SHUTTER_MAY_BE_OPEN));
    if (const std::string failure = m_formerDrive ? SendPosition(*m_formerDrive) : std::string(); !failure.empty())
        warnings.push_back(failure);
    // Every measurement sets its own task; this only spares the helium.
    if (m_regime.task != EDeviceTask::Main)
        device.SetTask(EDeviceTask::Main);
    return warnings;
}

bool CCalibrationWorker::IsShutterClosed() {
    CUsbDevice& device = m_device->Instrument();
    if (!device.Library().SetShutter(false))
        return false;
    const CInstrumentPort::TTime start = device.Now();
    for (; m_profile.shutReadyTime > 0; device.Pause(50ms)) {
        const std::optional<TDeviceStatus> status = device.ReadStatus();
        if (status && status->isShutterInPlace != false)
            break;
        if (device.Since(start) >= milliseconds(m_profile.shutReadyTime))
            return false;
    }
    return true;
}

std::optional<int> ReadDrivePosition(CUsbDevice& device, int collimator) {
    std::optional<int> position;
    TryTwice(device, [&] { return (position = device.Library().GET_COLLIMATOR_DATA(collimator - 1)).has_value(); });
    return position;
}

TStatus WriteDrivePosition(CUsbDevice& device, int collimator, int position) {
    if (TryTwice(device, [&] { return device.Library().SET_COLLIMATOR_DATA(collimator - 1, position); }))
        return {};
    return MakeError(IDS_DRIVE_POSITION_REFUSED, position);
}
