#pragma once

#include "cmdlib/InstrumentLine.h"
#include "cmdlib/port/DevicePort.h"
#include "device/ModalWait.h"

#include <QEventLoop>
#include <QTimer>
#include <gtest/gtest.h>

#include <functional>
#include <utility>
#include <vector>

// What somebody beside the simulated instrument could find out.
struct TInstrumentState {
    bool isTubeOn;
    bool isShutterOpen; // always, without a shutter
    double voltage;     // kV, as set
    double current;     // µA, as set
    double realTime;    // s
    double liveTime;
    std::vector<uint32_t> counts; // 4,096 counters
    int filter;                   // from 0, like collimator and slot
    int collimator;
    int changerPosition; // from 1
    bool isSpinning;
    bool isLightTask;
    int activeSlot;
    std::vector<std::string> slots;
    std::vector<int32_t> drives; // the stored position of each collimator
};

// The simulated instrument inside the test's process, to be given to the program as its port opener. Links.cmake:
// set(LINKS instrument_fixture).
//
// Its clock moves only while the program talks to it or waits for it, and takes no real time. A thread that waits
// between commands goes on only when the test's thread has handled all that was posted before, in RunUntil or any
// other event loop. However loaded the machine is, the instrument is therefore at most one polling turn ahead of the
// windows: 1.25 s, because frames take as long as on a real line, or 0.1 s with "--line instant".
class CTestInstrument final : public CPortOpener {
  public:
    using TTime = std::chrono::nanoseconds; // since its beginning

    // Options and control lines are those of "simulator --help", like {"--model", "old"} and "spoil lost all 04". One
    // that cannot be used fails the test.
    explicit CTestInstrument(std::initializer_list<const char*> options = {});
    void Control(const std::string& line);

    TInstrumentState State() const;
    bool IsTubeOn() const { return State().isTubeOn; }
    bool IsShutterOpen() const { return State().isShutterOpen; }
    TTime Now() const;

    // What it was sent, disturbed or not; codes are those of cmdlib/Commands.h.
    struct TCommandSeen {
        uint8_t code;
        std::string payload;
        TTime time;
    };
    std::vector<TCommandSeen> Commands() const;
    int CountCommands(const TCommand& command) const;
    void ForgetCommands();
    // Runs the work just before the program's next command with this code, once `after` have passed. It runs on the
    // thread that sends the command.
    void AtCommand(uint8_t code, std::function<void(TTime now)> work, int after = 0);

    // Handles events until the condition holds. False when it never will: after an hour of the instrument's time, or
    // when nothing at all has happened for a minute.
    [[nodiscard]] bool RunUntil(const std::function<bool()>& condition);
    // The same while the test's thread handles no event, like a frozen window: other threads do not wait for it.
    [[nodiscard]] bool BlockUntil(const std::function<bool()>& condition);

    // The serial number of its USB bridge. With another one it counts as another instrument.
    void SetBridge(std::string bridge);
    // Every later Open fails so; none: it works again.
    void RefuseOpening(std::optional<TError> error);
    bool IsPortOpen() const;

    std::vector<TAttachedInstrument> FindInstruments() override;
    TResult<std::shared_ptr<CDevicePort>> Open(const std::filesystem::path& port) override;
    bool Wait(std::chrono::milliseconds time, const std::stop_token& stop) override;

  private:
    struct TShared;
    class CPort;
    bool Until(const std::function<bool()>& condition, const std::function<void()>& pause);

    std::shared_ptr<TShared> m_shared; // ports may outlive the object
};

// A modal wait for tests without windows. One that nothing ends fails the test after a minute.
class CTestWait final : public CModalWait {
  public:
    void Run() override {
        if (IsRunning())
            return;
        QEventLoop loop;
        m_loop = &loop;
        QTimer::singleShot(std::chrono::minutes(1), &loop, [this] {
            ADD_FAILURE() << "Nothing ends the wait.";
            End();
        });
        loop.exec();
    }
    void End() override {
        if (IsRunning())
            std::exchange(m_loop, nullptr)->quit();
    }
    bool IsRunning() const { return m_loop != nullptr; }

  private:
    QEventLoop* m_loop = nullptr;
};
