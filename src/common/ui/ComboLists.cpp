#include "common/ui/ComboLists.h"

#include "platform/ui/QtText.h"

#include <QComboBox>

void FillComboFromList(std::string_view text, char separator, QComboBox& box) {
    const std::string_view ended = text.substr(0, text.rfind(separator) + 1);
    box.addItems(QtText(ended).split(QLatin1Char(separator), Qt::SkipEmptyParts));
}
