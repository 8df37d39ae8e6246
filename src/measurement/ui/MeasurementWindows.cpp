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

bool CMeasurementWindows::SetUpChanger() {
    return CSampleChangerDialog(&m_frame, m_sources.services).DoModal() == IDOK;
}

ENextSample CMeasurementWindows::ChooseNextSample(const TSamplesToMeasure& list, size_t& index) {
    return CChooseNextSampleToMeasureDialog(UpdatedFrame(), list, index).Run();
}

void CMeasurementWindows::ShowReport(const TReportRun& run, TSamplesToMeasure* series) {
    const auto postButton = CreatePostBisSamplesHandler(series, m_hallmarking);
    TReportRun shown = run;
    shown.sampleNameEditable = !postButton; // the name says to which tag a result is posted
    ::ShowReport(UpdatedFrame(), m_sources, m_spectra, shown, postButton.get());
}

void CMeasurementWindows::LogResults(const TReportRun& run) {
    LogAllResults(run, m_sources);
}
