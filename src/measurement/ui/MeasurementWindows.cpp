#include "measurement/ui/MeasurementWindows.h"

#include "device/ui/WaitingDlg.h"
#include "reports/ResultLogging.h"
#include "reports/ui/ReportDialog.h"
#include "series/ui/HallmarkingWindows.h"
#include "series/ui/NextSampleDialog.h"
#include "series/ui/SampleChangerDialog.h"

#include <QApplication>

bool CMeasurementWindows::IsDialogOpen() const {
    return QApplication::activeModalWidget() || m_wait.IsRunning();
}

bool CMeasurementWindows::SetUpChanger() {
    return CSampleChangerDialog(&m_frame, m_sources.services).DoModal() == IDOK;
}

ENextSample CMeasurementWindows::ChooseNextSample(const TSamplesToMeasure& list, size_t& index) {
    return CChooseNextSampleToMeasureDialog(&m_frame, list, index).Run();
}

void CMeasurementWindows::ShowReport(const TReportRun& run, TSamplesToMeasure* series) {
    const auto postButton = CreatePostBisSamplesHandler(series, m_hallmarking);
    TReportRun shown = run;
    shown.sampleNameEditable = !postButton; // the name says to which tag a result is posted
    ::ShowReport(&m_frame, m_sources, m_spectra, shown, postButton.get());
}

void CMeasurementWindows::LogResults(const TReportRun& run) {
    LogAllResults(run, m_sources);
}
