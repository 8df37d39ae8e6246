#pragma once

class CWyvView;

// The energy calibration by two peaks that the user double-clicks. The plot's window may close while one of the dialogs
// is open; the calibration then ends.

// Begins the picking, after the right and an instruction, or ends it.
void OnCalibrationMode(CWyvView& view);
// Picks the peak at the cursor; the second one leads to the calibration dialog. Without picking it shows the peak's
// properties.
void OnPeakDoubleClicked(CWyvView& view);
