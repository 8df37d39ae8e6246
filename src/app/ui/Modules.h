#pragma once

#include "acquisition/ui/AcquisitionCommands.h"
#include "alloys/AlloyDbList.h"
#include "app/ui/AppCommands.h"
#include "app/ui/MainFrame.h"
#include "app/ui/WyvApp.h"
#include "camera/ui/CameraCommands.h"
#include "device/DeviceManager.h"
#include "device/SleepDelay.h"
#include "device/ui/DeviceCommands.h"
#include "device/ui/WaitingDlg.h"
#include "document/ui/DocumentCommands.h"
#include "evaluation/ui/AnalysisCommands.h"
#include "measurement/Measurement.h"
#include "measurement/ui/MeasurementCommands.h"
#include "measurement/ui/MeasurementWindows.h"
#include "options/ui/OptionsCommands.h"
#include "periodic/ui/PeriodicCommands.h"
#include "platform/RecentFiles.h"
#include "products/SpecStandardStore.h"
#include "regression/ui/RegressionCommands.h"
#include "reports/ui/ReportCommands.h"
#include "series/HallmarkingService.h"
#include "services/DataFolders.h"
#include "services/Services.h"
#include "view/ui/SpectrumWindows.h"

// The objects of all modules, made when rights, products and the main window are there. Each may use those before it;
// they are destroyed in the reverse order.
struct TModules {
    static constexpr size_t RECENT_FILES = 10;

    // Adds the command targets to the frame and connects the modules' signals.
    TModules(TServices& itsServices, CMainFrame& itsFrame, const TStartup& itsStartup);

    TServices& services;
    CMainFrame& frame;
    const TStartup& startup;

    CRecentFiles recentFiles{services.settings, RECENT_FILES};
    AlloyDbList alloys{services.questions, AlloysFolder(), ProgramFolder() / "Kez"};
    CSpecStandardStore standards{StandardsFolder()};

    // device
    CWaitingDlg wait;
    CDeviceManager devices{services, startup.ports, wait};
    CSleepDelay sleepDelay{devices};

    // view
    CSpectrumWindows spectra{services, frame, recentFiles};

    // document
    CDocumentCommands documentCommands{spectra, frame};

    // acquisition
    CAcquisition acquisition{services, spectra, devices, wait};
    CAcquisitionCommands acquisitionCommands{frame, spectra, devices, acquisition};
    CDeviceCommands deviceCommands{services, frame, devices, [this] { return !acquisition.IsIdle(); }};

    // camera
    CLiveCamera camera{services, startup.video};
    CCameraCommands cameraCommands{frame, services, devices, acquisition, camera};

    // periodic, evaluation
    CPeriodicCommands periodicCommands{services, spectra};
    CAnalysisCommands analysisCommands{services, spectra};

    // reports
    TReportSources reportSources{services, alloys, standards};
    CReportCommands reportCommands{frame, reportSources, spectra};

    // series
    std::unique_ptr<CBisService> hallmarking = CreateBisService(services.questions); // null without a key

    // measurement
    CMeasurementWindows measurementWindows{frame, reportSources, spectra, wait, hallmarking.get()};
    CMeasurement measurement{services, spectra, acquisition, measurementWindows};
    CMeasurementCommands measurementCommands{frame, reportSources, acquisition, acquisitionCommands.Bar(), measurement};

    // options
    COptionsCommands optionsCommands{services, spectra, alloys};

    // regression
    CRegressionCommands regressionCommands{services, spectra, alloys, startup.commandLine.opensRegression};

    // app
    CAppCommands appCommands{services, frame, alloys};
    CFileCommands fileCommands{frame, spectra};
};
