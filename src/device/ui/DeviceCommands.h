#pragma once

#include "platform/Commands.h"
#include "platform/ui/Dialog.h"
#include "services/Services.h"

#include <QPointer>

class CDeviceManager;
class CFrameWindow;

// Keeps a floating window that exists only while it is open. The settings remember whether and where it is open; the
// end of the program does not count as closing it.
class CFloatingWindow : public QObject {
  public:
    using TMaker = std::function<CDialog*()>; // the window is a child of the main window
    // Where it stands until the user moves it, and how large it may become; none: the desktop decides.
    using TPlacer = std::function<QRect()>;

    CFloatingWindow(std::string registryName, TMaker make, TPlacer defaultPlace = {});
    ~CFloatingWindow() override;

    bool IsOpen() const { return !m_window.isNull(); }
    bool WasOpen() const;

    void Open();
    void Close();
    void Toggle() { IsOpen() ? Close() : Open(); }
    void ResetPosition();

  private:
    void MoveToDefaultPlace();
    void Destroy();

    std::string m_name;
    TMaker m_make;
    TPlacer m_defaultPlace;
    QPointer<CDialog> m_window;
};

// The main window's commands for the instrument's windows: test values, tube statistics and pulse processor.
class CDeviceCommands : public QObject, public CCommandTarget {
  public:
    // `isMeasuring`: a measurement runs, or its start is pending.
    CDeviceCommands(TServices& services, CFrameWindow& frame, CDeviceManager& devices,
                    std::function<bool()> isMeasuring);

    // When the main window has been shown: opens those that were open when the program ended.
    void RestoreWindows();
    void ResetMonitorPositions();

  private:
    CDialog* MakePulseProcessorWindow();
    QRect MonitorPlace(int placeFromRight) const;
    bool IsServiceMode() const;

    TServices& m_services;
    CFrameWindow& m_frame;
    CDeviceManager& m_devices;
    std::function<bool()> m_isMeasuring;
    CFloatingWindow m_testValues;
    CFloatingWindow m_tubeStatistics;
    CFloatingWindow m_pulseProcessor;
};
