#include "profile/DefaultInstrument.h"

THardwareProfile MakeDefaultInstrument() {
    THardwareProfile profile = MakeBuiltInDefaultProfile();
    profile.serial = "Default";
    profile.filters = {TProfileFilter{.maAt = 13, .maTh = 800}, TProfileFilter{}};
    profile.geo.in = 45;
    profile.geo.out = 45;
    profile.det.detAt = 14;
    return profile;
}
