#include "platform/Defects.h"

#include <QLoggingCategory>

void ReportDefect(std::string_view what) {
    static const QLoggingCategory category("defect");
    qCCritical(category, "%.*s", static_cast<int>(what.size()), what.data());
}
