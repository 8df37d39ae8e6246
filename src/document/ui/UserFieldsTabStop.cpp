#include "document/ui/UserFieldsTabStop.h"

#include "platform/ui/QtText.h"

#include <QPlainTextEdit>

int MeasureUserFieldNames(const QWidget& window, const TUserFieldValues& values, std::string_view suffix) {
    int widest = 0;
    for (const TUserFieldValue& field : values)
        widest = std::max(widest, window.fontMetrics().horizontalAdvance(QtText(field.name) + QtText(suffix)));
    return widest;
}

void SetUserFieldsTabStop(QPlainTextEdit& edit, const TUserFieldValues& values, std::string_view suffix,
                          int minimumPercent, int maximumPercent) {
    const int width = edit.contentsRect().width();
    edit.setTabStopDistance(std::clamp(MeasureUserFieldNames(edit, values, suffix), width * minimumPercent / 100,
                                       width * maximumPercent / 100));
}
