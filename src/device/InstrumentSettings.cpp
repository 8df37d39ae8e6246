#include "device/InstrumentSettings.h"

#include "common/Paths.h"
#include "profile/HardwareProfile.h"

// The serial number comes from outside and must not lead into another section.
CSettings InstrumentSettings(const CSettings& settings, std::string_view serial) {
    return settings.Root(DEVICES_REGISTRY_PATH)
        .Section(ReplaceInvalidFileNameChars(serial.empty() ? "Default" : serial));
}
