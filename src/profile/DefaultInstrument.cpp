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
    static constexpr const char* FOLDER = "DefaultProfile";
    (void)ProvideInstalledFolder(FOLDER); // without it there is the default instrument
    for (const std::filesystem::path& path : ListFiles(DataRoot() / FOLDER, "*.spraxprofile"))
        if (const TResult<THardwareProfile> profile = LoadHardwareProfileFile(path))
            return *profile;
    return MakeDefaultInstrument();
}
