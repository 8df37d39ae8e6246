#pragma once

#include "platform/Commands.h"

#include <QObject>

class CAcquisition;
class CDeviceManager;
class CDiaBar;
class CFrameWindow;
class COpenSpectra;
class QDockWidget;

// Gives the main window the acquisition bar, and the commands for the instrument itself: connect, clear, read.
class CAcquisitionCommands : public QObject, public CCommandTarget {
  public:
    CAcquisitionCommands(CFrameWindow& frame, COpenSpectra& spectra, CDeviceManager& devices,
                         CAcquisition& acquisition);
    ~CAcquisitionCommands() override;

    CDiaBar& Bar() const { return *m_bar; }

  private:
    std::unique_ptr<QDockWidget> m_dock;
    CDiaBar* m_bar; // in the dock
};
