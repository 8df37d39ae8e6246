#include "products/ProductVersions.h"

#include "common/ProgramVersion.h"

static constexpr const char* KEYS[] = {"VerMajor", "VerMinor", "VerSmallest"};
static constexpr int SHIFTS[] = {16, 8, 0};

static const char* SectionOf(EProductVersion which) {
    return which == EProductVersion::Created ? "Created" : "Modified";
}

int32_t GetProductVersion(const CProductSettings& settings, EProductVersion which) {
    uint32_t version = 0;
    for (int i = 0; i < 3; i++)
        version |= static_cast<uint32_t>(settings.Store().GetInt(SectionOf(which), KEYS[i], 0)) << SHIFTS[i];
    return static_cast<int32_t>(version);
}

void SetProductVersion(CProductSettings& settings, EProductVersion which, int32_t version) {
    for (int i = 0; i < 3; i++)
        settings.Store().SetInt(SectionOf(which), KEYS[i], version >> SHIFTS[i] & 0xFF);
}

int32_t GetPrevFlatVerModified(const CProductSettings& settings) {
    return settings.Store().GetInt("Temp", "PrevFlatVerModified", 0);
}

void SetPrevFlatVerModified(CProductSettings& settings, int32_t version) {
    settings.Store().SetInt("Temp", "PrevFlatVerModified", version);
}

int32_t ProgramFlatVersion() {
    const TProgramVersion version = ProgramVersion();
    return version.major << 16 | version.minor << 8 | version.build;
}
