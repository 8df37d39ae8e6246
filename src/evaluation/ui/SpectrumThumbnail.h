#pragma once

#include "evaluation/PeakPicture.h"
#include "services/DisplayColors.h"

#include <QWidget>

// The small picture of a spectrum in dialogs, in the colours of the plot.
class CSpectrum : public QWidget {
  public:
    CSpectrum(CPeakPicture picture, const TDisplayColors& colors);

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    CPeakPicture m_picture;
    TDisplayColors m_colors;
};
