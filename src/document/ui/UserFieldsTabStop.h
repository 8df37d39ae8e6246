#pragma once

#include "results/UserFields.h"

class QPlainTextEdit;
class QWidget;

// The width of the widest name with the suffix, in pixels of the window's font; 0 without values.
int MeasureUserFieldNames(const QWidget& window, const TUserFieldValues& values, std::string_view suffix);

// Lines of a name, a tab and a value get their values one below the other. The names take between the two percentages
// of the field's present width.
void SetUserFieldsTabStop(QPlainTextEdit& edit, const TUserFieldValues& values, std::string_view suffix,
                          int minimumPercent, int maximumPercent);
