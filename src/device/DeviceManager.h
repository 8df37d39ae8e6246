#pragma once

#include "device/ModalWait.h"
#include "device/ThreadDevice.h"
#include "platform/Questions.h"
#include "services/Services.h"

#include <QObject>

#include <set>

// As the user knows it, by its serial number. Those without one have the same name.
std::string InstrumentName(const std::string& serial);

// Owns the device, and keeps the program's current profile and the instrument's caption in the status line: it emits
// CChanges::Profile whenever an instrument was initialised or lost. It shows the errors of a device whose
// notifications nobody else has taken. For the user-interface thread only.
class CDeviceManager final : public QObject, private CDeviceListener {
    Q_OBJECT

  public:
    // There is no device before the first initialisation.
    CDeviceManager(TServices& services, CPortOpener& ports, CModalWait& wait);
    ~CDeviceManager() override;

    // Switches the present device off and replaces it, on a thread of its own; nothing while that runs. Without an
    // instrument there is a device all the same, which is not connected, and the profile of the last instrument.
    void StartInitialization();
    // The same, waiting for the end.
    void StartDevice();
    bool IsInitializing() const { return m_isInitializing; }

    // Before the program ends, while it can still show a message: ends the device and warns when X-rays may be on.
    void ReleaseDevices();
    // The first half of it, which never waits for the user. ReleaseDevices gives the warning later.
    void SwitchOff();

    // Null while there is none, as during an initialisation. One that was replaced answers requests with NoThread.
    std::shared_ptr<CThreadDevice> GetDevice() const { return m_device; }
    // An instrument has answered and was not lost since. One that is plugged in may be switched off.
    bool IsDeviceConnected() const;
    std::string GetDeviceDescription() const;
    TMessageText DescribeError(EDeviceError error) const;
    const THardwareProfile& GetProfile() const;

    // What is remembered of the current instrument.
    CSettings InstrumentSettings() const { return InstrumentSettings(GetProfile().serial); }
    // The running number of its measurements, for the next one.
    int32_t NextAcquisitionId();

    // Writes the profile into the instrument with its serial number and compares. The error is for the user. The
    // profile takes effect when the device is started anew.
    enum class ERestart { No, Yes };
    TStatus WriteProfileToDevice(const THardwareProfile& profile, ERestart restart);

  Q_SIGNALS:
    // The device is about to be replaced or released. Whoever uses it on a thread of their own must stop now.
    void DeviceEnding();
    // After CChanges::Profile, whether or not an instrument was found; also when a lost one is there again.
    void InitializationFinished();
    // A window has written or activated a slot: the counts so far belong to other settings and are to be cleared.
    void DppSettingsChanged();
    // From the event loop, after a profile was written: StartDevice is due, unless a measurement runs.
    void RestartRequested();

  private:
    void OnDeviceMessage(const TDeviceNotification& notification) override;
    std::shared_ptr<CThreadDevice> CreateDevice(const std::shared_ptr<CThreadDevice>& former, int index);
    void AwaitGuard() const;
    bool IsConnectedTo(const std::string& bridge) const;
    void FinishInitialization();
    void OnDeviceConnected();
    void ShowInstrument();
    void TellOfDoubts();
    THardwareProfile ChooseProfile();
    CSettings InstrumentSettings(std::string_view serial) const;
    void ShowError(EDeviceError error);

    TServices& m_services;
    CPortOpener& m_ports;
    CModalWait& m_wait;
    CTubeRecord m_tubes;

    std::shared_ptr<CThreadDevice> m_device;
    int m_nextIndex = 0;
    bool m_isInitializing = false;
    bool m_isWaiting = false;
    std::string m_openShutter; // of the instrument that was switched off last, unless it is closed
    std::set<EDeviceError> m_errorsOnScreen;

    std::shared_ptr<CThreadDevice> m_created; // the thread's until it is joined
    std::thread m_thread;
};
