#pragma once

#include "platform/ui/Dialog.h"

class CWyvDoc;

// The peak and calibration windows as a spectrum's window opens them. Failures are told to the user; the caller checks
// the right to calibrate.

// The properties of the peak nearest to this channel.
void ShowPeakProperties(QWidget* parent, const CWyvDoc& document, double channel);

// These two propose a calibration, and give it to the document and the active product as the user then says. The
// channels of the picked peaks may come in any order; the elements are those of the program's selection.
void CalibrateFromPickedPeaks(QWidget* parent, CWyvDoc& document, double channel1, double channel2);
void CalibrateFromSelectedElements(QWidget* parent, CWyvDoc& document);

// An instruction with OK and Cancel, and a box with which the user turns such instructions off.
class CCalibrationInfoDlg : public CDialog {
  public:
    CCalibrationInfoDlg(std::string_view text, QWidget* parent);

    bool IsBoxChecked() const;
};
