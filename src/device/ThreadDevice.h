#pragma once

#include "device/DeviceMessages.h"
#include "device/RequestQueue.h"
#include "device/Stabilization.h"
#include "device/UsbDevice.h"
#include "products/StopRule.h"

#include <thread>

// The instrument as the user-interface thread uses it. Requests return at once; the device's own thread serves them in
// their order and answers the notification window with the message named beside each, or with Error. While it polls,
// the thread reads status and spectrum and watches the stop rule, whatever the windows do.
//
// On every way out the tube is off, or the user is told that it may not be:
// - Before the thread reports an error to the notification window it stops polling and switches the tube off. Where
//   the instrument does not confirm that, the error is TubeMayBeOn in place of the cause. It leaves the shutter alone.
// - RequestHighVoltageOff and RequestStop end warm-up, stabilisation, the reading of a spectrum and every other wait
//   but the changer's at once; the request in hand, and such requests that still wait, get no answer.
// - Both are always served, like RequestCloseShutter and RequestEndDriveTrials. Each that stays unconfirmed is answered
// by TubeMayBeOn.
// - After an exposure whose end is unconfirmed the thread tries again, at least every two seconds, until the instrument
//   is off. Until then the tube is in doubt, and not started.
//
// While nothing is to be done the thread notices a pulled cable, and connects to its instrument again as soon as that
// is plugged in, at whatever port. It switches off the others that are in doubt, also during a measurement.
//
// A failed request puts the device into its error state, in which the remaining steps of a sequence are dropped
// without an answer. An open lid or another fault of the instrument is reported without that.
class CThreadDevice {
  public:
    using TWindow = CMessageReceiver::TAddress; // of a CDeviceListener

    CThreadDevice(int index, TWindow manager, CPortOpener& ports, TAttachedInstrument attached, CSettings settings,
                  CTubeRecord& tubes);
    ~CThreadDevice();

    // On the calling thread, once, before the first request. Its instrument is that of the former device until it has
    // found one itself.
    bool InitializeNow(const CThreadDevice* former = nullptr);
    // Ends the thread, switches off, closes the shutter and the port.
    void StopDeviceThread();

    int Index() const { return m_index; }
    // For work on a thread of one's own while no measurement runs, and for what the device knows of the instrument.
    CUsbDevice& Instrument() { return m_instrument; }
    // It has answered and was not lost since. One that is plugged in may be switched off.
    bool IsInstrumentThere() const;
    int GetSettingsSlotCount() const { return m_instrument.Traits().settingsSlots; }
    bool SupportsSettingsSlots() const { return m_instrument.SupportsSettingsSlots(); }
    std::string GetErrorText(EDeviceError error) const;

    // 0 gives the notifications back to the device manager, which shows errors and drops the rest.
    void SetNotifyWindow(TWindow window);
    void ClearErrorState() { m_isInErrorState = false; }
    bool IsIdle() const { return !m_isPolling; }

    // The steps of a measurement. Positions count from 0; voltages are in kV, currents in µA.
    void RequestCheckReady();   // Ready; NotInitialized when the instrument does not answer
    void RequestReinitialize(); // Reinitialized, after the manager has taken the profile; ends the error state
    void RequestOpenShutter();  // ShutterOpened, also without a shutter
    void RequestSetChanger(int position, bool waitsForSpinner);  // ChangerMoved
    void RequestSpinnerOn(int speed);                            // SpinnerOn
    void RequestSetActiveDppSlot(int slot);                      // only Error; skips a slot that the instrument lacks
    void RequestSetFilterCollimator(int filter, int collimator); // FilterCollimatorMoved
    void RequestTryDrivePosition(int collimator, int position);  // DriveMoved
    void RequestSetTubeVoltage(double voltage);                  // TubeVoltageSet
    void RequestSetTubeCurrent(double current);                  // TubeCurrentSet
    void RequestSetChannels(const TChannelSettings& channels);   // ChannelsSet
    void RequestSetTask(EDeviceTask task, std::chrono::milliseconds delay); // TaskSet
    // Started, once the tube is warm; for light elements, after the wait for the helium instead.
    void RequestStart(std::chrono::milliseconds heliumWait);
    void RequestClearBuffer(); // BufferCleared
    // PollingStarted, then NewStatus and NewSpectrum in every turn, and StopRuleReached with the tube off. Starting
    // forgets the last times and counts, resuming keeps them.
    void RequestStartPolling();
    void RequestResumePolling();
    // The same for an exposure of which only the count rate matters: NewStatus comes three times a second.
    void RequestStartWatching();
    void SetStopRule(const TStopRule& rule) { m_stopRule.Set(rule); }
    void RequestStabilize(const TStabilizationRequest& request); // Stabilized; see GetTubeCurrent

    // When one of these two, the stop rule or a fault ends the polling, the final NewStatus and NewSpectrum come first.
    void RequestHighVoltageOff(); // HighVoltageOff
    void RequestStop();           // Stopped
    // Whoever uses the instrument gets this error, with the tube off. Nothing happens when nobody does.
    void RequestEndExposure(EDeviceError reason);
    void RequestCloseShutter();                   // ShutterClosed, also without a shutter
    void RequestEndDriveTrials(EDriveTrials end); // DriveTrialsEnded
    void RequestSpinnerOff();                     // SpinnerOff, also when it does not run
    void RequestResetTask();                      // TaskReset
    void RequestRaiseChangerDisk();               // ChangerDiskRaised

    // SpectrumRead, to the given window: asks for the counts and times that the instrument holds while nothing is
    // measured.
    void RequestReadSpectrum(TWindow window, const TChannelSettings& channels);

    // For the instrument's windows. These answer the given window, errors too, also in the error state, and a failure
    // leaves a measurement running. Writing and activating a slot are answered by the manager's DppSettingsChanged.
    void RequestTestValues(TWindow window);            // TestValuesRead
    void RequestTubeStats(TWindow window);             // TubeStatsRead
    void RequestReadDppSlot(TWindow window, int slot); // DppSlotRead
    void RequestWriteDppSlot(TWindow window, const TDppSettingsBlock& block);
    void RequestSetActiveDppSlot(TWindow window, int slot);

    // Receipt, when all earlier requests have been served or dropped. Of two in a row only the later may be answered.
    void RequestReceipt(TWindow window, int number);

    // The last results.
    TDeviceStatus ReadTimes() const { return m_snapshot.Get().status; }
    TSnapshotExtras ReadSnapshotExtras() const { return m_snapshot.Get().extras; }
    // As many channels as were last set, all 0 after a clear; none before.
    std::vector<uint32_t> ReadSpectrum() const { return m_spectrum.Get(); }
    // Whether these are the counts of ReadSpectrum, from the low cut to the high cut.
    bool MatchesSpectrum(std::span<const uint32_t> counts) const;
    double GetTubeCurrent() const { return m_instrument.TubeCurrent(); }
    TDppSettingsBlock GetDppSlotData() const { return m_dppSlot.Get(); }
    TTestValues GetTestValues() const { return m_testValues.Get(); }
    TTubeStatistics GetTubeStats() const { return m_tubeStats.Get(); }

  private:
    struct TStartResult {
        EDeviceError error;
        bool deservesSecondTry;
    };

    void Post(EDeviceRequest id, std::function<void()> serve, TWindow replyWindow = 0);
    void Post(EDeviceRequest id, EDeviceMessage answer, std::function<EDeviceError()> work);
    void PostInterruptible(EDeviceRequest id, EDeviceMessage answer,
                           std::function<EDeviceError(const std::stop_token&)> work);
    template<class TValue = int>
    void Send(TWindow window, EDeviceMessage message, TValue value = {}) const {
        CDeviceListener::Notify(window, {message, m_index, static_cast<int>(value)});
    }
    template<class TValue = int>
    void Notify(EDeviceMessage message, TValue value = {}) const {
        Send(m_notifyWindow, message, value);
    }

    // On the device thread: its turns.
    void Run();
    bool IsAtRest() const;
    std::optional<TDeviceRequest> NextRequest();
    void Turn(const std::optional<TDeviceRequest>& request);
    void Dispatch(const TDeviceRequest& step);
    void Watch(const std::optional<TDeviceStatus>& status);
    enum class EReadings { Spectrum, Status };
    void BeginPolling(EReadings readings);
    void Poll();
    void PollStatus();
    EDeviceError ReadData(int toleratedMisses, const std::stop_token& stop);
    EDeviceError ReadFinalData();
    void ForgetData();
    bool SetChannels(const TChannelSettings& channels);

    // The beginning and the end of an exposure.
    void ServeStart(std::chrono::milliseconds warmUp);
    TStartResult TryToStart(std::chrono::milliseconds warmUp, const std::stop_token& stop);
    EDeviceError WaitReady(std::chrono::milliseconds time, const std::stop_token& stop);
    void ServeSwitchOff(EDeviceMessage answer);
    bool EndExposure();

    // What follows when the instrument does not confirm that end, or is lost.
    void SwitchOffAgain();
    std::string OwnInstrument() const;
    bool IsAnyMissing() const;
    void Disconnect();
    void LookForInstruments();
    void SwitchOffOthers();
    void ConnectAgain(const TAttachedInstrument& attached);

    // Answers and errors.
    void Answer(EDeviceMessage message, EDeviceError error, int value = 0);
    void AnswerSlotChange(TWindow window, EDeviceError error);
    EDeviceError CauseOf(EDeviceError failure) const;
    void ReportError(EDeviceError error);
    void AbortWithError(EDeviceError error);
    void HandleDeviceLost();

    const int m_index;
    const TWindow m_manager;
    CPortOpener& m_ports;
    const CSettings m_settings;
    CTubeRecord& m_tubes;
    CUsbDevice m_instrument;
    CRequestQueue m_requests;

    std::atomic<TWindow> m_notifyWindow;
    std::atomic<bool> m_isRunning = false;
    std::atomic<bool> m_isPolling = false;
    std::atomic<bool> m_isInErrorState = false;
    CLockedValue<TStopRule> m_stopRule;
    CLockedValue<TChannelSettings> m_channels;
    CLockedValue<TDeviceSnapshot> m_snapshot;
    CLockedValue<std::vector<uint32_t>> m_spectrum;
    CLockedValue<TDppSettingsBlock> m_dppSlot;
    CLockedValue<TTestValues> m_testValues;
    CLockedValue<TTubeStatistics> m_tubeStats;

    // The device thread's own.
    std::string m_formerInstrument;
    std::vector<TAttachedInstrument> m_attached; // when it looked last
    EDeviceError m_fault = EDeviceError::None;   // at the beginning of this turn
    EReadings m_readings = EReadings::Spectrum;
    std::optional<CInstrumentPort::TTime> m_tubeShowsBy; // or it has not started; none when it has shown that it is on
    CInstrumentPort::TTime m_lastReading{};              // of the status alone
    EDeviceTask m_task = EDeviceTask::Main;
    bool m_maySpinnerRun = false;

    std::thread m_thread;
};
