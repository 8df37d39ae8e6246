#pragma once

#include "device/DeviceMessages.h"

#include <QDBusPendingCall>
#include <QObject>

#include <optional>

class CDeviceManager;

// A computer that sleeps ends no exposure. So the login service is asked to hold up each sleep, for the seconds that it
// allows, until the tube is off. Without such a service nothing happens.
class CSleepDelay final : public QObject, private CDeviceListener {
    Q_OBJECT

  public:
    explicit CSleepDelay(CDeviceManager& devices);

  private Q_SLOTS:
    void OnSleep(bool isComing); // or over

  private:
    void Ask();
    void OnDeviceMessage(const TDeviceNotification& notification) override;

    CDeviceManager& m_devices;
    std::optional<QDBusPendingCall> m_delay; // lasts as long as the file in the service's answer is open
};
