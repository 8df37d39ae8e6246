#pragma once

#include "support/Fixture.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusUnixFileDescriptor>
#include <QDBusVirtualObject>
#include <QProcess>

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

// A system bus of its own with the part of the login service that delays a computer's sleep.
class CLoginService final : public QDBusVirtualObject {
  public:
    CLoginService() {
        m_bus.start(QStringLiteral("dbus-daemon"),
                    {QStringLiteral("--session"), QStringLiteral("--nofork"), QStringLiteral("--print-address"),
                     QStringLiteral("--address=unix:path=") + QString::fromStdString(m_folder / "bus")});
        while (!m_bus.canReadLine() && m_bus.waitForReadyRead(-1)) {
        }
        m_address = QString::fromUtf8(m_bus.readLine().trimmed());
        m_connection = QDBusConnection::connectToBus(m_address, NAME);
        m_connection.registerVirtualObject(PATH, this);
        m_connection.registerService(NAME);
    }
    ~CLoginService() override {
        m_connection.unregisterObject(PATH); // the bus thread closes the connection later, and must not find this then
        QDBusConnection::disconnectFromBus(NAME);
        m_bus.kill();
        m_bus.waitForFinished(-1);
        close(m_delay);
    }

    std::string Address() const { return m_address.toStdString(); }

    void AnnounceSleep(bool isComing) {
        QDBusMessage signal = QDBusMessage::createSignal(PATH, INTERFACE, QStringLiteral("PrepareForSleep"));
        signal << isComing;
        m_connection.send(signal);
    }

    // Whether somebody still holds the sleep up.
    bool IsDelayed() const {
        pollfd delay{m_delay, 0, 0};
        return m_delay >= 0 && poll(&delay, 1, 0) == 0;
    }

  private:
    QString introspect(const QString&) const override { return {}; }

    // The delay lasts until the file is closed at the other end.
    bool handleMessage(const QDBusMessage& message, const QDBusConnection& connection) override {
        if (message.member() != QLatin1String("Inhibit") || message.arguments().at(0) != QLatin1String("sleep") ||
            message.arguments().at(3) != QLatin1String("delay"))
            return false;
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0)
            return false;
        close(std::exchange(m_delay, ends[0]));
        connection.send(message.createReply(QVariant::fromValue(QDBusUnixFileDescriptor(ends[1]))));
        close(ends[1]); // the reply has its own
        return true;
    }

    const QString NAME = QStringLiteral("org.freedesktop.login1");
    const QString PATH = QStringLiteral("/org/freedesktop/login1");
    const QString INTERFACE = QStringLiteral("org.freedesktop.login1.Manager");

    const CTemporaryFolder m_folder;
    QProcess m_bus;
    QString m_address;
    QDBusConnection m_connection{QString()};
    int m_delay = -1;
};
