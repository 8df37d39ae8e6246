#pragma once

#include "device/DeviceErrors.h"
#include "platform/Messages.h"

// What the device thread is asked to do; see the Request operations of CThreadDevice.
enum class EDeviceRequest {
    SetTubeCurrent = 1325,
    Reinitialize = 1326,
    SetTubeVoltage = 1327,
    HighVoltageOff = 1328,
    StartPolling = 1329,
    ResumePolling = 1330,
    ClearBuffer = 1331,
    CheckReady = 1332,
    Start = 1333,
    Stop = 1334,
    SetChannels = 1335,
    ResetTask = 1336,
    TestValues = 1337,
    SetTask = 1338,
    SetChanger = 1339,
    SetFilterCollimator = 1340,
    ReadDppSlot = 1341,
    WriteDppSlot = 1342,
    SetActiveDppSlot = 1343,
    Stabilize = 1344,
    SpinnerOn = 1345,
    SpinnerOff = 1346,
    RaiseChangerDisk = 1348,
    OpenShutter = 1349,
    CloseShutter = 1350,
    TubeStats = 1351,
    Receipt = 1352,
    ReadSpectrum = 1353,
    EndExposure = 1354,
    StartWatching = 1360,
    TryDrivePosition = 1361,
    EndDriveTrials = 1362,
};

// What the device thread answers and announces.
enum class EDeviceMessage {
    Error = 1224, // value: EDeviceError
    TubeCurrentSet = 1225,
    TubeVoltageSet = 1226,
    HighVoltageOff = 1227,
    PollingStarted = 1228,
    BufferCleared = 1231,
    NewStatus = 1233,
    NewSpectrum = 1234,
    Reinitialized = 1236,
    Started = 1238,
    Stopped = 1239,
    ChannelsSet = 1241,
    Ready = 1242,
    TaskReset = 1244,
    StopRuleReached = 1245, // value: EStopCondition
    TestValuesRead = 1246,  // value: EReading
    TaskSet = 1247,
    ChangerMoved = 1248,
    FilterCollimatorMoved = 1250,
    DppSlotRead = 1251,
    Stabilized = 1252, // value: EStabilizationOutcome
    SpinnerOn = 1253,
    SpinnerOff = 1254,
    ChangerDiskRaised = 1256,
    ShutterOpened = 1257,
    ShutterClosed = 1258,
    TubeStatsRead = 1259, // value: EReading
    Receipt = 1260,       // value: its number
    SpectrumRead = 1261,  // value: EReading
    DriveMoved = 1263,
    DriveTrialsEnded = 1264,

    // These go to the device manager.
    InitializationFinished = 1243,
    ConnectionChanged = 1249, // the instrument was initialised, or lost
    TubeDoubtChanged = 1262,  // see CTubeRecord::Doubts
    DppSettingsChanged = 50726,
};

enum class EReading { Valid, Invalid };

struct TDeviceNotification {
    EDeviceMessage message;
    int device = 0; // its index: what a device sent before it was replaced may still arrive
    int value = 0;

    // The value as the enumeration that the message names above.
    template<class TEnum>
    TEnum As() const {
        return static_cast<TEnum>(value);
    }
};

// Something of the user-interface thread that listens to a device.
class CDeviceListener : public CMessageReceiver {
  public:
    // From any thread.
    static void Notify(TAddress listener, const TDeviceNotification& notification) {
        Post(listener, {static_cast<int>(notification.message), notification.device, notification.value});
    }

  protected:
    virtual void OnDeviceMessage(const TDeviceNotification& notification) = 0;

  private:
    void OnMessage(const TMessage& message) final {
        OnDeviceMessage({static_cast<EDeviceMessage>(message.id), static_cast<int>(message.first),
                         static_cast<int>(message.second)});
    }
};
