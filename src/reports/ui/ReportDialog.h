#pragma once

#include "platform/ui/PagedDialog.h"
#include "reports/ReportSession.h"
#include "reports/ui/LogButtonHandler.h"

class CReportPage;

// Shows the results of a run, one at a time, on five pages. However it is closed, what the user has typed is kept, and
// the results are logged where the run or the log's settings ask for it.
class CReportDialog : public CPagedDialog {
  public:
    // The run has at least one result. The handler, if there is one, gets a button.
    CReportDialog(QWidget* parent, const TReportSources& sources, COpenSpectra& spectra, const TReportRun& run,
                  CReportDialogCustomLogButtonHandler* handler = nullptr);
    ~CReportDialog() override;

    CReportSession& Session() { return m_session; }
    void ReadSampleFields(); // into the session
    CReportPage& CurrentPage() const;
    void SelectPage(int index) override;

  protected:
    bool OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override { OnOK(); }

  private:
    bool IsOperator() const;
    void AddPages();
    void SetOpeningSize();
    int UsualHeight() const;
    void FocusFirstInput();
    void ShowTip();

    void ShowResult();
    void ShowTemplate();
    void UpdateButtons();
    void Step(int steps);

    void ArrangeSampleFields();
    void ShowSampleFields();
    // False when there is a fault, which the user is shown.
    bool Accept(const std::optional<CReportSession::TFieldFault>& fault);
    bool ReadAndCheckSampleFields();

    void ShowMenu();
    void PointAtMenu(int command, const TMessageText& message);
    void EditExtraElements();
    void EditOutputSettings();
    void EditUserFields();
    void EditLogOptions();
    void ChooseTemplate();

    void SaveReportToFile();
    void PrintReport();
    void LogShown();
    bool LogBeforeClosing();
    void RunHandler();

    CReportSession m_session;
    TServices& m_services;
    CReportDialogCustomLogButtonHandler* m_handler;
    int m_highlightedCommand = 0; // when the menu opens next
    int m_usualHeight = 0;
};

// Runs the window until the user closes it. A run without results shows nothing.
void ShowReport(QWidget* parent, const TReportSources& sources, COpenSpectra& spectra, const TReportRun& run,
                CReportDialogCustomLogButtonHandler* handler = nullptr);
