#include "camera/CalibrationWorker.h"

#include "camera/GeometryRig.h"
#include "camera/Ids.h"
#include "device/DeviceManager.h"
#include "device/Ids.h"
#include "platform/Questions.h"
#include "platform/Resources.h"
#include "services/Notices.h"

#include <QEventLoop>

using namespace std::chrono_literals;
using std::chrono::milliseconds;

CCalibrationWorker::CCalibrationWorker(TGeometryRig& rig, const TCalibrationRegime& regime, const std::stop_token& stop)
    : m_rig(rig), m_device(rig.devices.IsDeviceConnected() ? rig.devices.GetDevice() : nullptr),
      m_profile(rig.devices.GetProfile()), m_regime(regime) {
    rig.services.notices.ShowActivity(LoadText(IDS_GEOMETRY_EXPOSES));
    connect(&rig.devices, &CDeviceManager::DeviceEnding, this, &CCalibrationWorker::LetGo);
    if (!m_device) {
        m_isSafe = true;
        End(GetDeviceErrorText(EDeviceError::NoConnection));
        return;
    }
    rig.hasCounted = true;
    m_device->SetNotifyWindow(Address());
    SwitchOn();
    m_onCallersStop.emplace(stop, [this] { End({}); });
}

CCalibrationWorker::~CCalibrationWorker() {
    Stop();
}

// After a step that fails the device drops the others.
void CCalibrationWorker::SwitchOn() {
    m_device->ClearErrorState();
    m_device->SetStopRule(NO_STOP_RULE);
    m_device->RequestCheckReady();
    m_device->RequestSetTask(m_regime.task, 0ms);
    SetCollimator(m_regime.collimator);
    m_device->RequestSetTubeVoltage(m_regime.voltage);
    SetCurrent(m_regime.current);
    m_device->RequestOpenShutter();
    m_device->RequestStart(m_device->Instrument().Traits().timings.tubeColdReady);
    m_device->RequestStartWatching();
}

void CCalibrationWorker::SetCurrent(double current) {
    if (!HasEnded())
        m_device->RequestSetTubeCurrent(current);
}

void CCalibrationWorker::SetCollimator(int collimator) {
    const int filter = RegimeForCollimator(m_profile, m_regime, collimator).filter;
    if (!HasEnded())
        m_device->RequestSetFilterCollimator(filter - 1, collimator - 1);
}

void CCalibrationWorker::SetCollimatorPosition(int collimator, int position) {
    if (HasEnded())
        return;
    m_hasMovedDrive = true;
    m_device->RequestTryDrivePosition(collimator - 1, position);
}

void CCalibrationWorker::Stabilize(const TStabilizationRequest& request) {
    TStabilizationRequest ownRequest = request;
    ownRequest.stabilizer = EStabilizer::Program;
    if (!HasEnded())
        m_device->RequestStabilize(ownRequest);
}

bool CCalibrationWorker::Wait(milliseconds time) {
    if (!HasEnded())
        RequestReceipt();
    if (!Await([this] { return m_receipt == m_lastReceipt; }) || time == 0ms)
        return !HasEnded();
    const CUsbDevice& instrument = m_device->Instrument();
    return Await([&, start = instrument.Now()] { return instrument.Since(start) >= time; });
}

bool CCalibrationWorker::IsXrayOn() {
    Wait(0ms);
    if (Await([this, former = m_readings] { return m_readings != former; }) && !m_isCounting) {
        End(LoadText(IDS_XRAYS_NOT_ON));
        Await({});
    }
    return !HasEnded();
}

bool CCalibrationWorker::KeepPosition() {
    if (HasEnded())
        return false;
    m_device->RequestEndDriveTrials(EDriveTrials::Keep);
    Wait(0ms);
    return !m_hasMovedDrive;
}

// Only what the exposure itself has changed is put back. The device has switched off before it reports an error, but
// asking again costs nothing.
void CCalibrationWorker::End(const std::string& failure) {
    if (std::exchange(m_hasEnded, true))
        return;
    m_failure = failure;
    if (!m_isSafe) {
        m_device->RequestHighVoltageOff();
        m_device->RequestCloseShutter();
        if (m_hasMovedDrive)
            m_device->RequestEndDriveTrials(EDriveTrials::TakeBack);
        m_endReceipt = RequestReceipt();
    }
    Q_EMIT Progressed();
    Q_EMIT Ended();
}

// No request is left that an error should drop.
void CCalibrationWorker::FinishEnd() {
    m_device->ClearErrorState();
    // Every measurement sets its own task; this only spares the helium.
    if (m_regime.task != EDeviceTask::Main && !std::exchange(m_isTaskReset, true)) {
        m_device->RequestResetTask();
        m_endReceipt = RequestReceipt();
        return;
    }
    m_device->SetNotifyWindow(0);
    m_isSafe = true;
}

// Whoever ends the device makes all safe, and warns when that fails.
void CCalibrationWorker::LetGo() {
    m_isSafe = true;
    End({});
}

int CCalibrationWorker::RequestReceipt() {
    m_device->RequestReceipt(Address(), ++m_lastReceipt);
    return m_lastReceipt;
}

void CCalibrationWorker::OnDeviceMessage(const TDeviceNotification& notification) {
    if (m_isSafe || notification.device != m_device->Index())
        return;
    if (notification.message == EDeviceMessage::NewStatus)
        TakeReading();
    else if (notification.message == EDeviceMessage::Receipt)
        OnReceipt(notification.value);
    else if (notification.message == EDeviceMessage::Error)
        OnError(notification.As<EDeviceError>());
    else if (notification.message == EDeviceMessage::DriveTrialsEnded)
        m_hasMovedDrive = false;
    else if (notification.message == EDeviceMessage::Stabilized &&
             notification.As<EStabilizationOutcome>() == EStabilizationOutcome::RateTooLow)
        End(LoadText(IDS_XRAYS_NOT_ON));
    Q_EMIT Progressed();
}

void CCalibrationWorker::OnReceipt(int receipt) {
    m_receipt = receipt;
    if (HasEnded() && receipt == m_endReceipt)
        FinishEnd();
}

void CCalibrationWorker::OnError(EDeviceError error) {
    if (HasEnded() || error == EDeviceError::TubeMayBeOn)
        m_errorsAtEnd.insert(error);
    const bool isSilent = error == EDeviceError::NotInitialized;
    if (error == EDeviceError::TubeMayBeOn)
        End({});
    else
        End(m_device->GetErrorText(isSilent ? EDeviceError::NoConnection : error));
}

void CCalibrationWorker::TakeReading() {
    const TDeviceStatus status = m_device->ReadTimes();
    const int rate = status.missedReadings == 0 ? status.countRate : 0;
    m_rates.Add(rate);
    ++m_readings;
    m_isCounting = status.isHighVoltageOn.value_or(rate > 0);
    if (status.isHighVoltageOn == false)
        End(LoadText(IDS_XRAYS_NOT_ON));
}

// False: the exposure has ended, and all is safe.
bool CCalibrationWorker::Await(const std::function<bool()>& condition) {
    HandleEventsUntil([&] { return HasEnded() ? m_isSafe : condition(); }, true);
    return !HasEnded();
}

void CCalibrationWorker::HandleEventsUntil(const std::function<bool()>& condition, bool takesInput) {
    QEventLoop loop;
    const auto look = [&] {
        if (condition())
            loop.quit();
    };
    connect(this, &CCalibrationWorker::Progressed, &loop, look, Qt::QueuedConnection);
    if (!condition())
        loop.exec(takesInput ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
    // The program ends, and no event loop runs any more.
    if (!condition()) {
        m_device->StopDeviceThread();
        LetGo();
    }
}

void CCalibrationWorker::Stop() {
    End({});
    HandleEventsUntil([this] { return m_isSafe; }, false);
    m_rig.services.notices.ShowActivity({});

    using enum EDeviceError;
    const std::set<EDeviceError> errors = std::exchange(m_errorsAtEnd, {});
    const auto hasFailed = [&](EDeviceError error) { return errors.contains(error); };
    CQuestions& questions = m_rig.services.questions;
    if (hasFailed(TubeMayBeOn))
        questions.Tell(m_rig.devices.DescribeError(TubeMayBeOn));
    else if (hasFailed(ShutterRefused) || hasFailed(ShutterLate) || hasFailed(ReadStatus))
        questions.Tell({IDS_DEVICE_SHUTTER_MAY_BE_OPEN, {}, EIcon::Stop});
    if (hasFailed(DriveRefused))
        questions.Tell(m_rig.devices.DescribeError(DriveRefused));
}
