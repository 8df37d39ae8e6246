#pragma once

#include "platform/Commands.h"
#include "services/Services.h"

#include <QObject>

class AlloyDbList;
class COpenSpectra;

// The main window's command for products and their calibrations.
class CRegressionCommands : public QObject, public CCommandTarget {
    Q_OBJECT

  public:
    // In the calibration mode the first command runs the batch of RegressionBatch.h. It opens the window only when the
    // active product does not suit.
    CRegressionCommands(const TServices& services, COpenSpectra& spectra, AlloyDbList& alloys, bool isCalibrationMode);

  Q_SIGNALS:
    // The program has done what it was started for.
    void BatchEnded(bool isWritten);

  private:
    void ShowRegressionCalibration();

    TServices m_services;
    COpenSpectra& m_spectra;
    AlloyDbList& m_alloys;
    bool m_isBatchDue;
};
