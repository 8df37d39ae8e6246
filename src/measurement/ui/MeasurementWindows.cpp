#include "measurement/ui/MeasurementWindows.h"

#include "device/ui/WaitingDlg.h"
#include "platform/ui/FrameWindow.h"
#include "reports/ResultLogging.h"
#include "reports/ui/ReportDialog.h"
#include "series/ui/HallmarkingWindows.h"
#include "series/ui/NextSampleDialog.h"
#include "series/ui/SampleChangerDialog.h"

#include <QApplication>

bool CMeasurementWindows::IsDialogOpen() const {
    return QApplication::activeModalWidget() || m_wait.IsRunning();
}

// The main window does not follow the program while a dialog is open, and a run opens its dialogs right after it has
// changed modes and closed spectra.
QWidget* CMeasurementWindows::UpdatedFrame() {
    m_frame.Commands().Update();
    return &m_frame;
}

std::optional<TSampleRun> CMeasurementWindows::SetUpChanger() {
    return CSampleChangerDialog(&m_frame, m_sources.services).Ask();
}

ENextSample CMeasurementWindows::ChooseNextSample(const TSampleRun& run, size_t& index) {
    return CChooseNextSampleToMeasureDialog(UpdatedFrame(), run, index).Run();
}

void CMeasurementWindows::ShowReport(const TReportRun& run, TBisJobRun* job) {
    std::optional<CReportDialogPostBisSamplesToServer> postButton;
    if (job && m_hallmarking)
        postButton.emplace(m_sources.services.questions, *job, *m_hallmarking);
    TReportRun shown = run;
    shown.sampleNameEditable = !postButton; // the name says to which tag a result is posted
    ::ShowReport(UpdatedFrame(), m_sources, m_spectra, shown, postButton ? &*postButton : nullptr);
}

void CMeasurementWindows::LogResults(const TReportRun& run) {
    LogAllResults(run, m_sources);
}
