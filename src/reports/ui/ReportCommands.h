#pragma once

#include "platform/Commands.h"
#include "reports/ReportData.h"

class COpenSpectra;
class QWidget;

// The main window's commands for the settings of reports. They are grey while the instrument measures. The report
// itself is opened by whoever has its results.
class CReportCommands : public CCommandTarget {
  public:
    CReportCommands(QWidget& frame, const TReportSources& sources, const COpenSpectra& spectra);

  private:
    void EditOutputSettings();
    void EditUserFields();

    QWidget& m_frame;
    TServices& m_services;
};
