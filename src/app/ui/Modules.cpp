#include "app/ui/Modules.h"

#include "document/WyvDoc.h"
#include "measurement/ui/SeriesCommands.h"

TModules::TModules(TServices& itsServices, CMainFrame& itsFrame, const TStartup& itsStartup)
    : services(itsServices), frame(itsFrame), startup(itsStartup) {
    frame.AddCommandTarget(documentCommands);
    QObject::connect(&frame, &CMainFrame::Closing, &documentCommands, &CDocumentCommands::SaveLegend);

    frame.AddCommandTarget(cameraCommands);
    QObject::connect(&frame, &CMainFrame::Closing, &cameraCommands, &CCameraCommands::SaveWindow);

    frame.AddCommandTarget(periodicCommands);
    frame.AddCommandTarget(analysisCommands);
    frame.AddCommandTarget(reportCommands);

    frame.AddCommandTarget(deviceCommands);
    QObject::connect(&frame, &CMainFrame::DefaultLayoutApplied, &deviceCommands,
                     &CDeviceCommands::ResetMonitorPositions);

    frame.AddCommandTarget(acquisitionCommands);
    const auto showProgress = [this] {
        const CWyvDoc* measured = acquisition.Document();
        frame.ShowProgress(measured ? measured : spectra.Active());
    };
    QObject::connect(&spectra, &COpenSpectra::ProgressChanged, &acquisitionCommands, showProgress);
    QObject::connect(&spectra, &COpenSpectra::ActiveChanged, &acquisitionCommands, showProgress);
    QObject::connect(&acquisition, &CAcquisition::StateChanged, &acquisitionCommands, showProgress);
    AddSeriesCommands(measurementCommands, frame, services, hallmarking.get());
    frame.AddCommandTarget(measurementCommands);
    QObject::connect(&frame, &CMainFrame::Closing, &measurement, &CMeasurement::SaveModes);
    // The results of an unfinished run may be all that is left of its samples.
    frame.mayEnd = [this] { return measurement.ClearResults(); };

    frame.AddCommandTarget(optionsCommands);

    frame.AddCommandTarget(regressionCommands);

    frame.AddCommandTarget(appCommands);
    frame.AddCommandTarget(fileCommands);
}
