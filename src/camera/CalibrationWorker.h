#pragma once

#include "camera/Regimes.h"
#include "device/IntRingBuffer.h"
#include "device/Stabilization.h"
#include "platform/Result.h"

#include <QObject>

#include <deque>
#include <functional>
#include <mutex>
#include <thread>

class CThreadDevice;
struct TCalibrationRig;

// The drive position that the instrument keeps for a collimator. Any thread may call, also during an exposure.
std::optional<int> ReadDrivePosition(CUsbDevice& device, int collimator);
TStatus WriteDrivePosition(CUsbDevice& device, int collimator, int position);

// One exposure of a calibration, while no measurement runs. Its thread carries out the requests in their order, and
// asks the instrument for its state three times a second.
//
// The exposure ends with a stop, with the first request that fails, with a fault of the instrument such as an open
// lid, when the program lets go of the device, and with this object. Each time the thread drops the other requests,
// switches the tube off, closes the shutter and takes back a trial position. What it cannot confirm, Stop or the
// destructor tells the user.
//
// For the user-interface thread. Collimators count from 1.
class CCalibrationWorker final : public QObject {
    Q_OBJECT

  public:
    // Sets the regime, opens the shutter, switches on and lets the tube warm up.
    CCalibrationWorker(TCalibrationRig& rig, const TCalibrationRegime& regime, const std::stop_token& stop = {});
    ~CCalibrationWorker() override;

    // Requests return at once.
    void SetCurrent(double current); // µA
    void SetCollimator(int collimator);
    // Moves the drive; the instrument keeps the position.
    void SetCollimatorPosition(int collimator, int position);
    // The end of the exposure gives the collimator this position, unless KeepPosition has come after it.
    void RestorePositionAtEnd(int collimator, int position);
    void Stabilize(const TStabilizationRequest& request);

    // These handle events until all requests so far are done. False: the exposure has ended.
    // So much longer.
    bool Wait(std::chrono::milliseconds time);
    // By a new reading. An instrument that does not tell has its tube on when it counts. If not, the exposure ends.
    bool IsXrayOn();
    // The drive stays where it was sent last. False only when it does not.
    bool KeepPosition();

    // Of the last five readings.
    int AverageCountRate() const;
    bool HasEnded() const { return m_stop.stop_requested(); }
    // Why it has ended, for the user; empty after a stop.
    std::string Failure() const;

    // Returns when the exposure has ended and the user has read any warning.
    void Stop();

  Q_SIGNALS:
    // Both come from the thread.
    void Progressed();
    void Ended();

  private:
    // Gives the text of its failure, or an empty one.
    using TRequest = std::function<std::string()>;
    struct TDrive {
        int collimator;
        int position;
    };

    void Post(TRequest request);
    void HandleEventsUntil(const std::function<bool()>& condition, bool takesInput);
    void Join();

    // On the thread.
    void Run();
    std::string ServeNext();
    std::string SwitchOn();
    std::string Move(int collimator);
    std::string SendPosition(const TDrive& drive);
    std::string Watch(std::chrono::milliseconds time);
    std::string Poll();
    std::vector<std::string> MakeSafe();
    bool IsShutterClosed();

    TCalibrationRig& m_rig;
    const std::shared_ptr<CThreadDevice> m_device; // null when there is none
    const THardwareProfile m_profile;
    const TCalibrationRegime m_regime;
    std::stop_source m_stop;

    mutable std::mutex m_lock;
    std::deque<TRequest> m_requests;
    std::stop_source m_wake; // ends the thread's rest between two readings
    int m_unfinished = 0;    // requests
    bool m_isSafe = false;   // the thread has done all it can
    CIntRingBuffer m_rates{5};
    std::string m_failure;
    std::vector<std::string> m_warnings;

    // The thread's own.
    bool m_isWarm = false;
    bool m_isCounting = false;
    std::optional<TDrive> m_formerDrive;

    std::stop_callback<std::function<void()>> m_onCallersStop;
    std::thread m_thread;
};
