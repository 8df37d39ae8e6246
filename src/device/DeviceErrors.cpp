#include "device/DeviceErrors.h"

#include "device/Ids.h"
#include "platform/Resources.h"

constexpr std::pair<EDeviceError, int> TEXTS[] = {
    {EDeviceError::NoConnection, IDS_DEVICE_ERROR_NO_CONNECTION},
    {EDeviceError::LidOpen, IDS_DEVICE_ERROR_LID_OPEN},
    {EDeviceError::InterlockOpen, IDS_DEVICE_ERROR_INTERLOCK_OPEN},
    {EDeviceError::NoThread, IDS_DEVICE_ERROR_NO_THREAD},
    {EDeviceError::StatusUnreadable, IDS_DEVICE_ERROR_STATUS_UNREADABLE},
    {EDeviceError::SetTubeCurrent, IDS_DEVICE_ERROR_SET_TUBE_CURRENT},
    {EDeviceError::SetTubeVoltage, IDS_DEVICE_ERROR_SET_TUBE_VOLTAGE},
    {EDeviceError::TubeMayBeOn, IDS_DEVICE_ERROR_TUBE_MAY_BE_ON},
    {EDeviceError::ClearBuffer, IDS_DEVICE_ERROR_CLEAR_BUFFER},
    {EDeviceError::Start, IDS_DEVICE_ERROR_START},
    {EDeviceError::Stop, IDS_DEVICE_ERROR_STOP},
    {EDeviceError::SetChannels, IDS_DEVICE_ERROR_SET_CHANNELS},
    {EDeviceError::ResetTask, IDS_DEVICE_ERROR_RESET_TASK},
    {EDeviceError::ReadStatus, IDS_DEVICE_ERROR_READ_STATUS},
    {EDeviceError::ReadSpectrum, IDS_DEVICE_ERROR_READ_SPECTRUM},
    {EDeviceError::SetTask, IDS_DEVICE_ERROR_SET_TASK},
    {EDeviceError::ChangerRefused, IDS_DEVICE_ERROR_CHANGER_REFUSED},
    {EDeviceError::ChangerLate, IDS_DEVICE_ERROR_CHANGER_LATE},
    {EDeviceError::ChangerFault, IDS_DEVICE_ERROR_CHANGER_FAULT},
    {EDeviceError::ChangerSecondFault, IDS_DEVICE_ERROR_CHANGER_SECOND_FAULT},
    {EDeviceError::ChangerThirdFault, IDS_DEVICE_ERROR_CHANGER_THIRD_FAULT},
    {EDeviceError::FilterRefused, IDS_DEVICE_ERROR_FILTER_REFUSED},
    {EDeviceError::FilterLate, IDS_DEVICE_ERROR_FILTER_LATE},
    {EDeviceError::CollimatorRefused, IDS_DEVICE_ERROR_COLLIMATOR_REFUSED},
    {EDeviceError::CollimatorLate, IDS_DEVICE_ERROR_COLLIMATOR_LATE},
    {EDeviceError::ShutterRefused, IDS_DEVICE_ERROR_SHUTTER_REFUSED},
    {EDeviceError::ShutterLate, IDS_DEVICE_ERROR_SHUTTER_LATE},
    {EDeviceError::ReadSlot, IDS_DEVICE_ERROR_READ_SLOT},
    {EDeviceError::WriteSlot, IDS_DEVICE_ERROR_WRITE_SLOT},
    {EDeviceError::SelectSlot, IDS_DEVICE_ERROR_SELECT_SLOT},
    {EDeviceError::Stabilization, IDS_DEVICE_ERROR_STABILIZATION},
    {EDeviceError::SpinnerOnRefused, IDS_DEVICE_ERROR_SPINNER_ON_REFUSED},
    {EDeviceError::SpinnerOffRefused, IDS_DEVICE_ERROR_SPINNER_OFF_REFUSED},
    {EDeviceError::SpinnerLate, IDS_DEVICE_ERROR_SPINNER_LATE},
    {EDeviceError::SpinnerFault, IDS_DEVICE_ERROR_SPINNER_FAULT},
    {EDeviceError::NotClosed, IDS_DEVICE_ERROR_NOT_CLOSED},
    {EDeviceError::TemperaturesNotReady, IDS_DEVICE_ERROR_TEMPERATURES_NOT_READY},
    {EDeviceError::LidBit, IDS_DEVICE_ERROR_LID_BIT},
    {EDeviceError::Battery, IDS_DEVICE_ERROR_BATTERY},
    {EDeviceError::ComputerSleeps, IDS_DEVICE_ERROR_COMPUTER_SLEEPS},
    {EDeviceError::DriveRefused, IDS_DEVICE_ERROR_DRIVE_REFUSED},
};

std::string GetDeviceErrorText(EDeviceError error) {
    if (error == EDeviceError::NotInitialized)
        return {};
    for (const auto& [known, text] : TEXTS) {
        if (known == error)
            return LoadText(text);
    }
    return LoadText(IDS_DEVICE_ERROR_OTHER);
}
