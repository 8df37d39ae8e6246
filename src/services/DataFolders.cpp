#include "services/DataFolders.h"

#include "common/Paths.h"

namespace fs = std::filesystem;

static constexpr const char* REPORT_TEMPLATES = "Report Templates";
static constexpr const char* STANDARDS = "Standards";

fs::path DatabaseEditsFolder() {
    return DataRoot() / "DBEdits";
}

fs::path ReportTemplatesFolder() {
    return DataRoot() / REPORT_TEMPLATES;
}

fs::path StandardsFolder() {
    return DataRoot() / STANDARDS;
}

TStatus ProvideInstalledData() {
    TStatus status;
    for (const char* folder : {"Alloys", REPORT_TEMPLATES, STANDARDS})
        if (const TStatus provided = ProvideInstalledFolder(folder); !provided && status)
            status = provided;
    return status;
}
