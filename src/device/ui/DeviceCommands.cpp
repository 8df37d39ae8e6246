#include "device/ui/DeviceCommands.h"

#include "device/ui/DppSettingsDialog.h"
#include "device/ui/MonitorWindows.h"
#include "platform/ui/CommandRouter.h"
#include "platform/ui/FrameWindow.h"
#include "platform/ui/WindowPlacement.h"
#include "services/CommandIds.h"
#include "services/ProgramWorkplace.h"

static constexpr const char* SECTION = "Properties";

CFloatingWindow::CFloatingWindow(std::string registryName, TMaker make, TPlacer defaultPlace)
    : m_name(std::move(registryName)), m_make(std::move(make)), m_defaultPlace(std::move(defaultPlace)) {}

CFloatingWindow::~CFloatingWindow() {
    Destroy();
}

bool CFloatingWindow::WasOpen() const {
    return IsWindowOnFlag(SECTION, m_name);
}

void CFloatingWindow::Open() {
    if (IsOpen())
        return;
    m_window = m_make();
    // The window's close button. Queued, because the window cannot be destroyed within its own event.
    connect(m_window, &QDialog::finished, this, &CFloatingWindow::Close, Qt::QueuedConnection);
    SaveWindowOnFlag(SECTION, m_name, true);
    if (!RestoreWindowPosition(*m_window, SECTION, m_name) && m_defaultPlace)
        MoveToDefaultPlace();
    m_window->show();
}

void CFloatingWindow::Close() {
    SaveWindowOnFlag(SECTION, m_name, false);
    Destroy();
}

void CFloatingWindow::Destroy() {
    if (IsOpen())
        SaveWindowPosition(*m_window, SECTION, m_name);
    delete m_window;
}

void CFloatingWindow::MoveToDefaultPlace() {
    const QRect place = m_defaultPlace();
    m_window->move(place.topLeft());
    MoveClearOfOthers(*m_window, place.size());
}

void CFloatingWindow::ResetPosition() {
    if (IsOpen() && m_defaultPlace)
        MoveToDefaultPlace();
    else
        ClearWindowPosition(SECTION, m_name);
}

CDeviceCommands::CDeviceCommands(TServices& services, CFrameWindow& frame, CDeviceManager& devices,
                                 std::function<bool()> isMeasuring)
    : m_services(services), m_frame(frame), m_devices(devices), m_isMeasuring(std::move(isMeasuring)),
      m_testValues(
          "Voltages", [this] { return new CTestValuesWindow(m_devices, &m_frame); },
          [this] { return MonitorPlace(1); }),
      m_tubeStatistics(
          "TubeStats", [this] { return new CTubeStatsWindow(m_devices, &m_frame); },
          [this] { return MonitorPlace(2); }),
      m_pulseProcessor("DppSettings", [this] { return MakePulseProcessorWindow(); }) {
    const auto add = [this](int command, CFloatingWindow& window, std::function<bool()> isAllowed) {
        OnCommand(
            command, [&window] { window.Toggle(); },
            [&window, isAllowed] { return TCommandState{.enabled = isAllowed(), .checked = window.IsOpen()}; });
    };
    const auto hasDevice = [this] { return m_devices.GetDevice() != nullptr; };
    add(ID_TEST_VALUES, m_testValues, hasDevice);
    add(ID_TUBE_STATISTICS, m_tubeStatistics, hasDevice);
    add(ID_PULSE_PROCESSOR, m_pulseProcessor, [this] { return IsServiceMode(); });
}

bool CDeviceCommands::IsServiceMode() const {
    return m_services.workplace.GetLaunchMode() == ELaunchMode::Home;
}

CDialog* CDeviceCommands::MakePulseProcessorWindow() {
    auto* window = new CDppSettingsHostDialog(m_services, m_devices, m_isMeasuring, &m_frame);
    connect(&m_frame.Commands(), &CCommandRouter::Updated, window, &CDppSettingsHostDialog::UpdateControls);
    return window;
}

// Side by side from the main window's upper right corner, each with room for the longest names of test values. They
// stand below the bars, whose buttons must stay free.
QRect CDeviceCommands::MonitorPlace(int placeFromRight) const {
    constexpr int CHARACTERS = 54;
    constexpr int LINES = 14;
    const QWidget& area = m_frame.centralWidget() ? *m_frame.centralWidget() : m_frame;
    const QFontMetrics font = m_frame.fontMetrics();
    const QSize size(CHARACTERS * font.averageCharWidth(), LINES * font.height());
    const int left = area.width() - placeFromRight * size.width();
    return {area.mapToGlobal(QPoint(std::max(left, 0), 3 * font.height())), size};
}

void CDeviceCommands::RestoreWindows() {
    for (CFloatingWindow* monitor : {&m_testValues, &m_tubeStatistics})
        if (monitor->WasOpen())
            monitor->Open();
    if (m_pulseProcessor.WasOpen() && IsServiceMode())
        m_pulseProcessor.Open();
}

void CDeviceCommands::ResetMonitorPositions() {
    m_testValues.ResetPosition();
    m_tubeStatistics.ResetPosition();
}
