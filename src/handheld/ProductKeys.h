#pragma once

#include "handheld/ModeSettings.h"

// What a product remembers of the handheld, in a section of its settings.
constexpr const char* HANDHELD_SECTION = "SpraxCePda";

constexpr const char* KEY_MODE_ID = "ModeId"; // the mode that it was imported from
constexpr const char* KEY_MODE_BRANCH = "Branch";
constexpr const char* KEY_DOWNLOAD_MODE_ID = "MeasDnldModeId"; // whose measurements were listed last

// What of a regime the desktop has no setting for, with the filter and voltage that it belongs to.
void StoreHandheldRegime(const TModePassRegime& regime, ECondition condition, CPropertyStore& settings);
// Fills in those values, or their defaults. False when they belong to another filter or voltage than the regime's.
bool RestoreHandheldRegime(const CPropertyStore& settings, ECondition condition, TModePassRegime& regime);

bool IsSameVoltage(double a, double b);
