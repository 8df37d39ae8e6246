#pragma once

#include "handheld/ModeSettings.h"

// The files of a mode's folder; "%d" is the number of a pass. The handheld makes the mode's keys from the first.
constexpr const char* MODE_SETTINGS_FILE = "settings.txt";
constexpr const char* MODE_DATA_FILE = "pass%d.db";
constexpr const char* MODE_ADJUSTMENT_FILE = "pass%d.dbadjust.txt";
constexpr const char* MODE_DEDUCTION_FILE = "intensities.deduct.txt";
constexpr const char* MODE_BACKGROUND_FILE = "pass%d_custombg.wyv";
constexpr const char* MODE_PICTURE_FILE = "mode.bmp";
// With these two the handheld can fit the regression again.
constexpr const char* MODE_ALLOYS_FILE = "RegreCurveRecalc.db";
constexpr const char* MODE_SAMPLES_FILE = "RegreCurveRecalc.txt";

// The text of the settings file. The title is given in this language, like "EN", and in English.
std::string FormatModeSettings(const TModeSettings& mode, std::string_view language, bool withSampleFiles);
