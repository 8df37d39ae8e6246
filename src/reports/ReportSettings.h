#pragma once

#include "platform/Settings.h"
#include "products/SpecStandard.h"
#include "services/Services.h"

#include <QColor>

// The user's settings for the look of reports.

// Invalid when the user has set none: the usual colour of texts then holds.
QColor GetPassFailColour(const CSettings& settings, ELimitVerdict verdict);

// Whether elements are called by their symbols, or by their names.
bool ShowsElementSymbols(const CSettings& settings);
// Gives that symbol or name for an atomic number, from the reference database.
std::function<std::string(int32_t)> ElementLabels(const TServices& services);

// Two tips are each shown twice, at the third and fourth and at the seventh and eighth opening of the report window.
enum class EReportTip { None, Resize, Menu };
// Counts one opening.
EReportTip NextReportTip(CSettings& settings);
