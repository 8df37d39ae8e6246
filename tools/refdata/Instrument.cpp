#include "refdata/Instrument.h"

#include "profile/ProfileAccess.h"
#include "profile/ProfileLimits.h"

static TTubeSetting TubeSetting(EProfileLimit voltage, bool isLight) {
    const THardwareProfile profile = MakeDefaultInstrument();
    const TProfileFilter* filter = GetProfileFilter(profile, DefaultFilterIndex(profile, isLight) + 1);
    TTubeSetting setting{GetProfileLimit(profile, voltage), {}};
    if (filter && !IsProfileFilterEmpty(*filter))
        setting.filter.push_back({filter->maAt, filter->maTh});
    return setting;
}

TTubeSetting UsualTubeSetting() {
    return TubeSetting(EProfileLimit::Voltage, false);
}

TTubeSetting LightTubeSetting() {
    return TubeSetting(EProfileLimit::LightVoltage, true);
}
