#pragma once

#include "support/TestApplication.h"
#include "support/TestInstrument.h"

#include "cmdlib/Commands.h"
#include "device/ThreadDevice.h"
#include "resources/WyvRes.h"

#include <algorithm>

using namespace std::chrono_literals;

// Keeps what a device has sent.
class CRecorder : public CDeviceListener {
  public:
    std::vector<TDeviceNotification> received;

    int Count(EDeviceMessage message) const {
        return std::ranges::count(received, message, &TDeviceNotification::message);
    }
    std::vector<EDeviceError> Errors() const {
        std::vector<EDeviceError> errors;
        for (const TDeviceNotification& notification : received) {
            if (notification.message == EDeviceMessage::Error)
                errors.push_back(notification.As<EDeviceError>());
        }
        return errors;
    }

  private:
    void OnDeviceMessage(const TDeviceNotification& notification) override { received.push_back(notification); }
};

using TErrors = std::vector<EDeviceError>;

constexpr TStabilizationRequest USUAL_STABILIZATION{150, 13050, 15950, 14500, 0.1, 99.9, 7500ms};

// A device on a simulated instrument, and the steps of a measurement. They end at the first error and tidy nothing up.
struct TDeviceRig {
    TDeviceRig(const CSettings& settings, std::initializer_list<const char*> options = {})
        : instrument(options), device(7, manager.Address(), instrument, instrument.FindInstrument(), settings, tubes) {
        device.SetNotifyWindow(window.Address());
        EXPECT_TRUE(device.InitializeNow());
    }

    // Whether the message came, not an error.
    bool Await(EDeviceMessage message) {
        for (;;) {
            if (!instrument.RunUntil([this] { return window.received.size() > m_seen; })) {
                ADD_FAILURE() << "No answer " << static_cast<int>(message);
                return false;
            }
            last = window.received[m_seen++];
            if (last.message == message || last.message == EDeviceMessage::Error)
                return last.message == message;
        }
    }
    template<class... TParameters, class... TArguments>
    bool Step(EDeviceMessage answer, void (CThreadDevice::*request)(TParameters...), TArguments... arguments) {
        (device.*request)(arguments...);
        return Await(answer);
    }
    // Returns when all earlier requests have been served or dropped.
    void Settle() {
        CRecorder looker;
        device.RequestTubeStats(looker.Address());
        EXPECT_TRUE(instrument.RunUntil([&] { return !looker.received.empty(); }));
    }

    // Steel through the filter and the widest collimator, at 10 µA.
    bool Prepare(const TChannelSettings& channels = {2048, 0, 2047}) {
        using enum EDeviceMessage;
        const int collimator = device.Instrument().Traits().hasShutter ? 3 : 0;
        return Step(Ready, &CThreadDevice::RequestCheckReady) &&
               Step(ShutterOpened, &CThreadDevice::RequestOpenShutter) &&
               Step(FilterCollimatorMoved, &CThreadDevice::RequestSetFilterCollimator, 0, collimator) &&
               Step(TubeVoltageSet, &CThreadDevice::RequestSetTubeVoltage, voltage) &&
               Step(TubeCurrentSet, &CThreadDevice::RequestSetTubeCurrent, 10) &&
               Step(ChannelsSet, &CThreadDevice::RequestSetChannels, channels) &&
               Step(TaskSet, &CThreadDevice::RequestSetTask, EDeviceTask::Main, 0ms);
    }
    bool Start(const TStopRule& rule = NO_STOP_RULE) {
        using enum EDeviceMessage;
        device.SetStopRule(rule);
        return Step(Started, &CThreadDevice::RequestStart, 0ms) &&
               Step(BufferCleared, &CThreadDevice::RequestClearBuffer) &&
               Step(PollingStarted, &CThreadDevice::RequestStartPolling);
    }
    bool Measure(const TStopRule& rule = NO_STOP_RULE) { return Prepare() && Start(rule); }
    bool Stop() {
        using enum EDeviceMessage;
        return Step(HighVoltageOff, &CThreadDevice::RequestHighVoltageOff) &&
               Step(Stopped, &CThreadDevice::RequestStop) && Step(ShutterClosed, &CThreadDevice::RequestCloseShutter);
    }

    double voltage = 40;
    CTestInstrument instrument;
    CRecorder manager;
    CRecorder window;
    CTemporaryFolder folder;
    CTubeRecord tubes{folder / "tubes"};
    CThreadDevice device;
    TDeviceNotification last{};

  private:
    size_t m_seen = 0;
};

class CDeviceTest : public testing::Test {
  protected:
    CSettings& Settings() { return m_application.Settings(); }

    CTestApplication m_application{WyvRes()};
    CTubeRecord m_tubes{m_application.Folder() / "tubes"};
};
