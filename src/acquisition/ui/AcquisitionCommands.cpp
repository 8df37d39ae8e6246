#include "acquisition/ui/AcquisitionCommands.h"

#include "acquisition/Acquisition.h"
#include "acquisition/Ids.h"
#include "acquisition/ui/DiaBar.h"
#include "device/DeviceManager.h"
#include "platform/ui/Application.h"
#include "platform/ui/FrameWindow.h"
#include "services/CommandIds.h"

#include <QDockWidget>
#include <QShortcut>

CAcquisitionCommands::CAcquisitionCommands(CFrameWindow& frame, COpenSpectra& spectra, CDeviceManager& devices,
                                           CAcquisition& acquisition)
    : m_dock(std::make_unique<QDockWidget>()),
      m_bar(new CDiaBar(frame.Commands(), frame.iconSize(), spectra, acquisition)) {
    m_dock->setObjectName(QString::number(IDD_ACQUISITION_BAR));
    m_dock->setWindowTitle(m_bar->windowTitle());
    m_dock->setAllowedAreas(Qt::LeftDockWidgetArea | Qt::RightDockWidgetArea);
    m_dock->setWidget(m_bar);
    frame.addDockWidget(Qt::RightDockWidgetArea, m_dock.get());
    // Nothing in the bar takes the focus, so it gets no keys. While it is docked, F1 is the main window's.
    auto* helpKey = new QShortcut(Qt::Key_F1, m_dock.get(),
                                  [] { Application().Help().ShowTopic(DialogTopic(IDD_ACQUISITION_BAR)); });
    helpKey->setEnabled(false);
    connect(m_dock.get(), &QDockWidget::topLevelChanged, helpKey, &QShortcut::setEnabled);

    CFrameWindow::OnToggleBar(*this, ID_VIEW_ACQUISITION_BAR, *m_dock);
    OnCommand(
        ID_RESTART_DEVICE, [&] { acquisition.Reconnect(); }, [&] { return acquisition.IsIdle(); });
    OnCommand(
        ID_CLEAR_DEVICE_SPECTRUM, [&] { acquisition.ClearDeviceSpectrum(); },
        [&] { return acquisition.CanClearDeviceSpectrum(); });
    OnCommand(
        ID_READ_DEVICE_SPECTRUM, [&] { acquisition.ReadDeviceSpectrum(); },
        [&] { return acquisition.CanReadDeviceSpectrum(); });

    connect(&devices, &CDeviceManager::RestartRequested, this, [&] { acquisition.Reconnect(); });
    // The rules are not asked by themselves while a dialog is open, but the buttons must not lie about the tube.
    connect(&acquisition, &CAcquisition::StateChanged, this, [&] { frame.Commands().Update(); });
}

CAcquisitionCommands::~CAcquisitionCommands() = default;
