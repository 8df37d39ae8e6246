#pragma once

#include "device/DeviceMessages.h"
#include "device/MonitorTexts.h"
#include "platform/ui/Dialog.h"

#include <QTimer>

class CDeviceManager;
class CThreadDevice;

// A small window that asks the instrument for values again and again. It never takes the focus when it appears, and
// its columns only grow, so that changing values do not make it jump.
//
// One request is on its way at a time. Values that are two periods overdue are not left standing as if they were live.
class CMonitorWindowBase : public CDialog, protected CDeviceListener {
  protected:
    CMonitorWindowBase(CDeviceManager& devices, int captionId, std::chrono::milliseconds refreshInterval,
                       QWidget* parent);

    virtual void Request(CThreadDevice& device) = 0;
    virtual std::optional<TMonitorText> TextOf(const CThreadDevice& device) const = 0;

    bool OnInitDialog() override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void OnTimer();
    void SendRequest();
    void OnDeviceMessage(const TDeviceNotification& notification) override;
    void ShowColumns(const std::optional<TMonitorText>& text);

    CDeviceManager& m_devices;
    QTimer m_timer{this};
    std::optional<int> m_askedDevice; // the index of the one that owes an answer
    int m_periodsWaited = 0;
};

class CTestValuesWindow final : public CMonitorWindowBase {
  public:
    CTestValuesWindow(CDeviceManager& devices, QWidget* parent);

  private:
    void Request(CThreadDevice& device) override;
    std::optional<TMonitorText> TextOf(const CThreadDevice& device) const override;
};

class CTubeStatsWindow final : public CMonitorWindowBase {
  public:
    CTubeStatsWindow(CDeviceManager& devices, QWidget* parent);

  private:
    void Request(CThreadDevice& device) override;
    std::optional<TMonitorText> TextOf(const CThreadDevice& device) const override;
};
