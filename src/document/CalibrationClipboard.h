#pragma once

#include "spectrum/EnergyScale.h"

#include <optional>

// A calibration travels on the clipboard twice: as text for people and other programs, and in a format of its own,
// which alone is read back.

void CopyCalibrationToClipboard(const TSpectrumCalibration& calibration);
// None unless the clipboard holds six finite numbers in that format.
std::optional<TSpectrumCalibration> PasteCalibrationFromClipboard();
bool IsCalibrationOnClipboard();
