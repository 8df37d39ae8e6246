#include "profile/DefaultInstrument.h"

#include "common/Paths.h"

THardwareProfile MakeDefaultInstrument() {
    THardwareProfile profile = MakeBuiltInDefaultProfile();
    profile.serial = "Default";
    profile.filters = {TProfileFilter{.maAt = 13, .maTh = 800}, TProfileFilter{}};
    profile.geo.in = 45;
    profile.geo.out = 45;
    profile.det.detAt = 14;
    return profile;
}

THardwareProfile LoadDefaultProfile() {
    static constexpr const char* folder = "DefaultProfile";
    (void)ProvideInstalledFolder(folder); // without it there is the default instrument
    for (const std::filesystem::path& path : ListFiles(DataRoot() / folder, "*.spraxprofile"))
        if (const TResult<THardwareProfile> profile = LoadHardwareProfileFile(path))
            return *profile;
    return MakeDefaultInstrument();
}
