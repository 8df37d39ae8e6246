#include "app/ui/Modules.h"

#include "measurement/ui/SeriesCommands.h"

TModules::TModules(TServices& itsServices, CMainFrame& itsFrame, const TStartup& itsStartup)
    : services(itsServices), frame(itsFrame), startup(itsStartup) {
    frame.AddCommandTarget(documentCommands);
    QObject::connect(&frame, &CMainFrame::Closing, &documentCommands, &CDocumentCommands::SaveLegend);

    frame.AddCommandTarget(periodicCommands);
    frame.AddCommandTarget(calibrationCommands);
    frame.AddCommandTarget(reportCommands);

    frame.AddCommandTarget(deviceCommands);
    QObject::connect(&frame, &CMainFrame::DefaultLayoutApplied, &deviceCommands,
                     &CDeviceCommands::ResetMonitorPositions);

    frame.AddCommandTarget(acquisitionCommands);
    AddSeriesCommands(measurementCommands, frame, services, hallmarking.get());
    frame.AddCommandTarget(measurementCommands);
    frame.AddCommandTarget(optionsCommands);

    frame.AddCommandTarget(regressionCommands);

    frame.AddCommandTarget(appCommands);
    frame.AddCommandTarget(fileCommands);
}
