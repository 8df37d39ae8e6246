#include "device/DeviceErrors.h"

#include "platform/Resources.h"

std::string GetDeviceErrorText(EDeviceError error) {
    return error == EDeviceError::NotInitialized ? std::string() : LoadText(TextOf(error));
}
