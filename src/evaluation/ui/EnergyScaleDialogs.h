#pragma once

#include "evaluation/DocumentAdjustment.h"
#include "evaluation/ElementLines.h"
#include "evaluation/PickedPeaks.h"
#include "platform/ui/Dialog.h"
#include "services/Services.h"

// Asks for the true energies of two peaks, keV, and proposes those that they have on the given scale.
class CCalibrationManual : public CDialog {
  public:
    CCalibrationManual(QWidget* parent, double channel1, double channel2, const TDoubleTriple& scale);

    double Energy1() const { return m_energy1; }
    double Energy2() const { return m_energy2; }

  protected:
    void DoDataExchange(CDataExchange& exchange) override;

  private:
    double m_energy1;
    double m_energy2;
};

// Any new energy scale, whatever the name says of one source: shows it with the peaks that it rests on. It ends with
// IDOK only by its Accept button, never by Enter.
class CCalibrFe55 : public CDialog {
  public:
    // The user goes on to enter the energies of the picked peaks. `present` is the spectrum's own calibration.
    CCalibrFe55(QWidget* parent, const TServices& services, const TPickedPeaks& picked,
                const TSpectrumCalibration& present);
    CCalibrFe55(QWidget* parent, const TServices& services, const TLineScale& found, std::string_view title);

    TAcceptedScale GetAccepted() const;

  protected:
    bool OnInitDialog() override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    CCalibrFe55(QWidget* parent, const TServices& services, const TSpectrumCalibration& calibration,
                const CPeakPicture& picture, std::string_view title);

    void ShowCalibration();
    void OnManualEnergies(const TSpectrumCalibration& present);

    const TServices& m_services;
    TSpectrumCalibration m_calibration;
    std::optional<std::array<TGaussianPeak, 2>> m_picked;
};
