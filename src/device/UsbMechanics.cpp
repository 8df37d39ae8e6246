#include "device/UsbDevice.h"

#include "device/InstrumentSettings.h"
#include "platform/Text.h"
#include "profile/ProfileAccess.h"

// The moving parts of a CUsbDevice, and the waits for them.

using namespace std::chrono_literals;
using std::chrono::milliseconds;

// The instrument counts its tasks the other way round.
bool CUsbDevice::SetTask(EDeviceTask task) {
    return Probe([&] { return m_library.SetTask(task == EDeviceTask::Main ? 1 : 0); }, BUSY);
}

CUsbDevice::TMoves CUsbDevice::SetFilterAndCollimator(int filter, int collimator) {
    const THardwareProfile profile = GetProfile();
    // A filtering changer moves both by the filter's command.
    const bool isShared = profile.clmSys == COLLIMATOR_FILTERING_CHANGER;
    const bool isCollimatorFirst = profile.clmSys == COLLIMATOR_SWITCH;
    TMoves moves{.hasFilterMoved = isShared || isCollimatorFirst || profile.fltChoose,
                 .hasCollimatorMoved = !isShared && IsCollimatorChangerSystem(profile.clmSys)};

    const auto sendCollimator = [&] {
        return !moves.hasCollimatorMoved || Probe([&] { return m_library.SetCollimator(collimator); }, BUSY);
    };
    if (isCollimatorFirst && !sendCollimator())
        moves.error = EDeviceError::CollimatorRefused;
    else if (moves.hasFilterMoved && !Probe([&] { return m_library.SetFilter(filter); }, BUSY))
        moves.error = EDeviceError::FilterRefused;
    else if (!isCollimatorFirst && !sendCollimator())
        moves.error = EDeviceError::CollimatorRefused;
    return moves;
}

EDeviceError CUsbDevice::SetFilterCollimator(int filter, int collimator, const std::stop_token& stop) {
    constexpr auto LIMIT = 5s;
    const TMoves moves = SetFilterAndCollimator(filter, collimator);
    EDeviceError error = moves.error;
    if (error == EDeviceError::None && moves.hasFilterMoved)
        error = WaitForStatusFlag(&TDeviceStatus::isFilterInPlace, LIMIT, EDeviceError::FilterLate, stop);
    if (error == EDeviceError::None && moves.hasCollimatorMoved)
        error = WaitForStatusFlag(&TDeviceStatus::isCollimatorInPlace, LIMIT, EDeviceError::CollimatorLate, stop);
    return error;
}

// The positions from before the trials, by collimator from 1. They are stored first, so that there is always a way
// back.
CSettings CUsbDevice::FormerDrives() const {
    return InstrumentSettings(m_settings, GetProfile().serial).Section("Drives before Trials");
}

std::optional<int> CUsbDevice::ReadDrivePosition(int collimator) {
    return Probe([&] { return m_library.GET_COLLIMATOR_DATA(collimator); }, BUSY);
}

bool CUsbDevice::SendDrivePosition(int collimator, int position) {
    return Probe([&] { return m_library.SET_COLLIMATOR_DATA(collimator, position); }, BUSY);
}

bool CUsbDevice::TryDrivePosition(int collimator, int position) {
    const auto line = m_library.LockLine();
    CSettings former = FormerDrives();
    const std::string name = std::to_string(collimator + 1);
    if (!former.HasValue("", name)) {
        const std::optional<int> present = ReadDrivePosition(collimator);
        if (!present || (*present != position && !former.SetInt("", name, *present)))
            return false;
    }
    return SendDrivePosition(collimator, position);
}

bool CUsbDevice::EndDriveTrials(EDriveTrials end) {
    const auto line = m_library.LockLine();
    CSettings former = FormerDrives();
    bool isDone = true;
    for (const std::string& name : former.ValueNames("")) {
        if (end == EDriveTrials::Keep || SendDrivePosition(ParseInt(name).value_or(0) - 1, former.GetInt("", name)))
            (void)former.DeleteValue("", name);
        else
            isDone = false;
    }
    return isDone;
}

EDeviceError CUsbDevice::SetShutter(bool isOpen, const std::stop_token& stop) {
    m_mayShutterBeOpen = true;
    if (!m_library.SetShutter(isOpen))
        return EDeviceError::ShutterRefused;
    const milliseconds limit(GetProfile().shutReadyTime);
    const EDeviceError error =
        limit > 0ms ? WaitForStatusFlag(&TDeviceStatus::isShutterInPlace, limit, EDeviceError::ShutterLate, stop)
                    : EDeviceError::None;
    m_mayShutterBeOpen = isOpen || error != EDeviceError::None;
    return error;
}

// Without the status command no instrument tells where its parts are.
EDeviceError CUsbDevice::WaitForStatusFlag(std::optional<bool> TDeviceStatus::*flag, milliseconds limit,
                                           EDeviceError late, const std::stop_token& stop) {
    constexpr auto PERIOD = 150ms;
    if (!Traits().hasStatusCommand)
        return EDeviceError::None;
    const CInstrumentPort::TTime start = Now();
    do {
        const std::optional<TDeviceStatus> status = ReadStatus();
        if (!status)
            return EDeviceError::ReadStatus;
        if (*status.*flag == true)
            break;
        if (Since(start) >= limit)
            return late;
    } while (Wait(PERIOD, stop));
    return EDeviceError::None;
}

namespace {

enum EChangerState { CHANGER_IN_PLACE = 1, CHANGER_FAULT = 2, CHANGER_THIRD_FAULT = 3, CHANGER_SECOND_FAULT = 4 };
enum ESpinnerState { SPINNER_RUNNING = 2, SPINNER_STOPPED = 3, SPINNER_FAULT = 4 };

// These tell the result of a wait; none while it goes on.
std::optional<EDeviceError> HasChangerArrived(const TSpraxChangerSpinnerStatus& status) {
    if (status.secondChanger == CHANGER_THIRD_FAULT)
        return EDeviceError::ChangerThirdFault;
    if (status.changer == CHANGER_SECOND_FAULT)
        return EDeviceError::ChangerSecondFault;
    if (status.changer == CHANGER_FAULT)
        return EDeviceError::ChangerFault;
    if (status.changer == CHANGER_IN_PLACE && status.secondChanger == CHANGER_IN_PLACE)
        return EDeviceError::None;
    return std::nullopt;
}

template<ESpinnerState WANTED>
std::optional<EDeviceError> IsSpinner(const TSpraxChangerSpinnerStatus& status) {
    if (status.spinner == SPINNER_FAULT)
        return EDeviceError::SpinnerFault;
    return status.spinner == WANTED ? std::optional(EDeviceError::None) : std::nullopt;
}

} // namespace

// Old instruments lack the command: they get the whole time, and no error.
EDeviceError CUsbDevice::WaitForChangerStatus(TChangerTest test, milliseconds limit, EDeviceError late,
                                              const std::stop_token& stop) {
    constexpr auto PERIOD = 250ms;
    const CInstrumentPort::TTime start = Now();
    bool hasAnswered = false;
    while (Wait(PERIOD, stop)) {
        if (Since(start) >= limit)
            return hasAnswered ? late : EDeviceError::None;
        const std::optional<TSpraxChangerSpinnerStatus> status = m_library.GetChangerSpinnerStatus();
        hasAnswered |= status.has_value();
        if (const std::optional<EDeviceError> result = status ? test(*status) : std::nullopt)
            return *result;
    }
    return EDeviceError::None;
}

EDeviceError CUsbDevice::SetChanger(int position, bool waitsForSpinner, const std::stop_token& stop) {
    const THardwareProfile profile = GetProfile();
    if (waitsForSpinner) {
        const EDeviceError error = WaitForChangerStatus(IsSpinner<SPINNER_STOPPED>, milliseconds(profile.spnReadyTime),
                                                        EDeviceError::SpinnerLate, stop);
        if (error != EDeviceError::None || stop.stop_requested())
            return error;
    }
    if (!m_library.SetChanger(ChangerUserToHardwarePosition(profile.chn, position + 1) - 1))
        return EDeviceError::ChangerRefused;
    return WaitForChangerStatus(HasChangerArrived, milliseconds(profile.chn.readyTime), EDeviceError::ChangerLate,
                                stop);
}

EDeviceError CUsbDevice::RaiseChangerDisk() {
    return m_library.RaiseChangerDisk() ? EDeviceError::None : EDeviceError::ChangerRefused;
}

EDeviceError CUsbDevice::SetSpinner(bool isOn, int speed, const std::stop_token& stop) {
    if (!m_library.SetSpinner(isOn, speed))
        return isOn ? EDeviceError::SpinnerOnRefused : EDeviceError::SpinnerOffRefused;
    return isOn ? WaitForChangerStatus(IsSpinner<SPINNER_RUNNING>, milliseconds(GetProfile().spnReadyTime),
                                       EDeviceError::SpinnerLate, stop)
                : EDeviceError::None;
}
