#pragma once

#include "device/ErrorIds.h"

#include <string>

// For the user. CThreadDevice::GetErrorText adds what a device knows about its port.
std::string GetDeviceErrorText(EDeviceError error);
