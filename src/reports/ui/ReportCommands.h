#pragma once

#include "platform/Commands.h"
#include "reports/ReportData.h"

class COpenSpectra;
class CProduct;
class QWidget;

// The main window's commands for the report settings of the active product. They are grey while the instrument
// measures. The report itself is opened by whoever has its results.
class CReportCommands : public CCommandTarget {
  public:
    CReportCommands(QWidget& frame, const TReportSources& sources, const COpenSpectra& spectra);

  private:
    void EditOutputSettings(CProduct& product);
    void EditUserFields(CProduct& product);

    QWidget& m_frame;
    TServices& m_services;
};
