#include "editor/DbReport.h"

#include "editor-resources/Ids.h"
#include "platform/Resources.h"

namespace Kez {

std::string FormatByteCount(int64_t bytes) {
    if (bytes < 1000)
        return SafeFormat("%d bytes", bytes);
    double value = bytes / 1024.0;
    const char* unit = "KB";
    for (const char* larger : {"MB", "GB"}) {
        if (value < 1000)
            break;
        value /= 1024;
        unit = larger;
    }
    return SafeFormat("%.*f %s", value < 10 ? 2 : value < 100 ? 1 : 0, value, unit);
}

static std::string Heading(int text) {
    return LoadText(text) + "\n\n";
}

static std::string Line(std::string_view label, std::string_view value) {
    return SafeFormat("    %s: %s\n", label, value);
}

std::string BuildDbPropertiesReport(const COpenAlloysDb& db) {
    const AlloysDB& model = db.Model();
    std::string report = Heading(IDS_PROPERTIES_OF_DB);
    for (const TDbProperty& property : model.header.properties)
        report += Line(property.name, property.value);

    report += "\n" + Heading(IDS_PROPERTIES_PERMISSIONS);
    report += Line(LoadText(IDS_PROPERTIES_CHANGES),
                   LoadText(db.IsWritable() ? IDS_PROPERTIES_CHANGES_ALLOWED : IDS_PROPERTIES_CHANGES_FORBIDDEN));
    report +=
        Line(LoadText(IDS_PROPERTIES_OPTIMIZATION),
             LoadText(db.IsWritable() ? IDS_PROPERTIES_OPTIMIZATION_AUTOMATIC : IDS_PROPERTIES_OPTIMIZATION_FORBIDDEN));

    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(db.ModelPath(), error);
    report += "\n" + Heading(IDS_PROPERTIES_STATISTICS);
    report += Line(LoadText(IDS_PROPERTIES_ALLOYS), std::to_string(model.alloys.Count()));
    report += Line(LoadText(IDS_PROPERTIES_STANDARDS), std::to_string(model.standards.Count()));
    report += Line(LoadText(IDS_PROPERTIES_COUNTRIES), std::to_string(model.countries.Count()));
    report += Line(LoadText(IDS_PROPERTIES_SIZE),
                   error ? LoadText(IDS_PROPERTIES_SIZE_UNKNOWN) : FormatByteCount(static_cast<int64_t>(size)));
    return report;
}

} // namespace Kez
