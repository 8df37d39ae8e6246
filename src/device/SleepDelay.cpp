#include "device/SleepDelay.h"

#include "device/DeviceManager.h"

#include <QDBusConnection>
#include <QDBusMessage>

static const QString SERVICE = QStringLiteral("org.freedesktop.login1");
static const QString PATH = QStringLiteral("/org/freedesktop/login1");
static const QString INTERFACE = QStringLiteral("org.freedesktop.login1.Manager");

CSleepDelay::CSleepDelay(CDeviceManager& devices) : m_devices(devices) {
    if (QDBusConnection::systemBus().connect(SERVICE, PATH, INTERFACE, QStringLiteral("PrepareForSleep"), this,
                                             SLOT(OnSleep(bool))))
        Ask();
}

void CSleepDelay::Ask() {
    QDBusMessage inhibit = QDBusMessage::createMethodCall(SERVICE, PATH, INTERFACE, QStringLiteral("Inhibit"));
    inhibit.setArguments({QStringLiteral("sleep"), QStringLiteral("Wyv"),
                          QStringLiteral("The X-ray tube is switched off first."), QStringLiteral("delay")});
    m_delay = QDBusConnection::systemBus().asyncCall(inhibit);
}

void CSleepDelay::OnSleep(bool isComing) {
    if (!isComing)
        return Ask();
    if (const std::shared_ptr<CThreadDevice> device = m_devices.GetDevice()) {
        device->RequestEndExposure(EDeviceError::ComputerSleeps);
        device->RequestReceipt(Address(), 0);
    } else {
        m_delay.reset();
    }
}

// The receipt: the device has done what it can.
void CSleepDelay::OnDeviceMessage(const TDeviceNotification&) {
    m_delay.reset();
}
