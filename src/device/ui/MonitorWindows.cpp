#include "device/ui/MonitorWindows.h"

#include "device/DeviceManager.h"
#include "device/Ids.h"
#include "platform/ui/QtText.h"

#include <QKeyEvent>
#include <QLabel>

using namespace std::chrono_literals;

static QLabel* MakeColumn(Qt::Alignment alignment) {
    auto* column = new QLabel;
    column->setTextFormat(Qt::PlainText); // the instrument supplies the names
    column->setAlignment(alignment | Qt::AlignTop);
    return column;
}

CMonitorWindowBase::CMonitorWindowBase(CDeviceManager& devices, int captionId,
                                       std::chrono::milliseconds refreshInterval, QWidget* parent)
    : CDialog(IDD_MONITOR, parent), m_devices(devices) {
    setAttribute(Qt::WA_ShowWithoutActivating);
    setWindowTitle(QtText(LoadText(captionId)));
    SetText(IDC_MONITOR_MESSAGE, LoadText(IDS_MONITOR_NO_DATA));
    Place(IDC_MONITOR_LABELS, MakeColumn(Qt::AlignRight));
    // Values are mostly narrower than this, and the window's title needs the room.
    constexpr int VALUE_CHARACTERS = 12;
    Place(IDC_MONITOR_VALUES, MakeColumn(Qt::AlignLeft))
        ->setMinimumWidth(VALUE_CHARACTERS * fontMetrics().averageCharWidth());

    m_timer.setInterval(refreshInterval);
    connect(&m_timer, &QTimer::timeout, this, &CMonitorWindowBase::OnTimer);
    connect(&devices, &CDeviceManager::InitializationFinished, this, &CMonitorWindowBase::SendRequest);
}

bool CMonitorWindowBase::OnInitDialog() {
    m_timer.start();
    SendRequest();
    return false;
}

void CMonitorWindowBase::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Escape)
        CDialog::keyPressEvent(event);
}

void CMonitorWindowBase::OnTimer() {
    constexpr int PATIENCE = 2; // periods
    if (m_askedDevice && ++m_periodsWaited >= PATIENCE)
        ShowColumns(std::nullopt);
    SendRequest();
}

void CMonitorWindowBase::SendRequest() {
    const std::shared_ptr<CThreadDevice> device = m_devices.GetDevice();
    if (!m_devices.IsDeviceConnected()) {
        m_askedDevice.reset();
        ShowColumns(std::nullopt);
    } else if (m_askedDevice != device->Index()) {
        m_askedDevice = device->Index();
        m_periodsWaited = 0;
        Request(*device);
    }
}

void CMonitorWindowBase::OnDeviceMessage(const TDeviceNotification& notification) {
    if (m_askedDevice != notification.device)
        return;
    m_askedDevice.reset();
    const std::shared_ptr<CThreadDevice> device = m_devices.GetDevice();
    const bool isValid = device && device->Index() == notification.device &&
                         notification.message != EDeviceMessage::Error &&
                         notification.As<EReading>() == EReading::Valid;
    ShowColumns(isValid ? TextOf(*device) : std::nullopt);
}

static void SetColumn(QLabel& column, const std::string& text) {
    const QSize least = column.minimumSize();
    column.setText(QtText(text));
    column.setMinimumSize(column.sizeHint().expandedTo(least));
}

void CMonitorWindowBase::ShowColumns(const std::optional<TMonitorText>& text) {
    if (text) {
        SetColumn(*Control<QLabel>(IDC_MONITOR_LABELS), text->labels);
        SetColumn(*Control<QLabel>(IDC_MONITOR_VALUES), text->values);
    }
    Show({IDC_MONITOR_MESSAGE}, !text);
    Show({IDC_MONITOR_COLUMNS}, text.has_value());
}

CTestValuesWindow::CTestValuesWindow(CDeviceManager& devices, QWidget* parent)
    : CMonitorWindowBase(devices, IDS_TEST_VALUES_TITLE, 933ms, parent) {}

void CTestValuesWindow::Request(CThreadDevice& device) {
    device.RequestTestValues(Address());
}

std::optional<TMonitorText> CTestValuesWindow::TextOf(const CThreadDevice& device) const {
    return FormatTestValues(device.GetTestValues());
}

CTubeStatsWindow::CTubeStatsWindow(CDeviceManager& devices, QWidget* parent)
    : CMonitorWindowBase(devices, IDS_TUBE_STATISTICS_TITLE, 10s, parent) {}

void CTubeStatsWindow::Request(CThreadDevice& device) {
    device.RequestTubeStats(Address());
}

std::optional<TMonitorText> CTubeStatsWindow::TextOf(const CThreadDevice& device) const {
    return FormatTubeStatistics(device.GetTubeStats());
}
