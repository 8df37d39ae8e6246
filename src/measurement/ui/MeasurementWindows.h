#pragma once

#include "measurement/MeasurementDialogs.h"

class CBisService;
class CFrameWindow;
class COpenSpectra;
class CWaitingDlg;
class QWidget;
struct TReportSources;

// The dialogs of measurements in the running program.
class CMeasurementWindows final : public CMeasurementDialogs {
  public:
    // `hallmarking` is null on a computer without that service.
    CMeasurementWindows(CFrameWindow& frame, const TReportSources& sources, COpenSpectra& spectra,
                        const CWaitingDlg& wait, CBisService* hallmarking)
        : m_frame(frame), m_sources(sources), m_spectra(spectra), m_wait(wait), m_hallmarking(hallmarking) {}

    bool IsDialogOpen() const override;
    std::optional<TSampleRun> SetUpChanger() override;
    ENextSample ChooseNextSample(const TSampleRun& run, size_t& index) override;
    void ShowReport(const TReportRun& run, TBisJobRun* job) override;
    void LogResults(const TReportRun& run) override;

  private:
    QWidget* UpdatedFrame();

    CFrameWindow& m_frame;
    const TReportSources& m_sources;
    COpenSpectra& m_spectra;
    const CWaitingDlg& m_wait;
    CBisService* m_hallmarking;
};
