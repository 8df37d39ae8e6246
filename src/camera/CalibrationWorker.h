#pragma once

#include "camera/Regimes.h"
#include "device/DeviceMessages.h"
#include "device/IntRingBuffer.h"
#include "device/Stabilization.h"

#include <QObject>

#include <functional>
#include <set>
#include <stop_token>

class CThreadDevice;
struct TGeometryRig;

// One exposure of a calibration, while no measurement runs. It asks the device thread for each step, and that thread
// alone switches the tube on and off. The count rate comes three times a second.
//
// The exposure ends with a stop, with the first request that fails, with a fault of the instrument such as an open
// lid, when the program lets go of the device, and with this object. Each time the shutter is closed and a trial
// position of the drive taken back. What the instrument does not confirm, Stop or the destructor tells the user.
//
// For the user-interface thread. Collimators count from 1.
class CCalibrationWorker final : public QObject, private CDeviceListener {
    Q_OBJECT

  public:
    // Sets the regime, opens the shutter, switches on and lets the tube warm up.
    CCalibrationWorker(TGeometryRig& rig, const TCalibrationRegime& regime, const std::stop_token& stop = {});
    ~CCalibrationWorker() override;

    // Requests return at once.
    void SetCurrent(double current); // µA
    void SetCollimator(int collimator);
    // Moves the drive. The end of the exposure takes it back, unless KeepPosition has come before.
    void SetCollimatorPosition(int collimator, int position);
    void Stabilize(const TStabilizationRequest& request);

    // These handle events until all requests so far are done. False: the exposure has ended.
    // So much longer.
    bool Wait(std::chrono::milliseconds time);
    // By a new reading. An instrument that does not tell has its tube on when it counts. If not, the exposure ends.
    bool IsXrayOn();
    // The drive stays where it was sent last. False only when it does not.
    bool KeepPosition();

    // Of the last five readings.
    int AverageCountRate() const { return m_rates.Average(); }
    bool HasEnded() const { return m_hasEnded; }
    // Why it has ended, for the user; empty after a stop.
    const std::string& Failure() const { return m_failure; }

    // Returns when the exposure has ended and the user has read any warning.
    void Stop();

  Q_SIGNALS:
    void Progressed();
    void Ended();

  private:
    void SwitchOn();
    void End(const std::string& failure);
    void FinishEnd();
    void LetGo();
    int RequestReceipt();

    void OnDeviceMessage(const TDeviceNotification& notification) override;
    void OnReceipt(int receipt);
    void OnError(EDeviceError error);
    void TakeReading();

    bool Await(const std::function<bool()>& condition);
    void HandleEventsUntil(const std::function<bool()>& condition, bool takesInput);

    TGeometryRig& m_rig;
    const std::shared_ptr<CThreadDevice> m_device; // null when there is none
    const THardwareProfile m_profile;
    const TCalibrationRegime m_regime;

    int m_lastReceipt = 0; // asked for
    int m_receipt = 0;     // that has come
    int m_endReceipt = 0;  // with which the exposure is safe
    CIntRingBuffer m_rates{5};
    int m_readings = 0;
    bool m_isCounting = false;
    bool m_hasMovedDrive = false;
    bool m_isTaskReset = false;

    bool m_hasEnded = false;
    bool m_isSafe = false; // all has been done that can be
    std::string m_failure;
    std::set<EDeviceError> m_errorsAtEnd;

    std::optional<std::stop_callback<std::function<void()>>> m_onCallersStop;
};
