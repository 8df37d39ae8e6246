#include "support/TestInstrument.h"

#include "platform/Files.h"
#include "simulator/Controls.h"

#include <QAbstractEventDispatcher>
#include <QCoreApplication>
#include <QThread>

#include <condition_variable>
#include <mutex>
#include <sstream>

using namespace std::chrono_literals;
using std::chrono::milliseconds;

static void Post(const std::function<void()>& work) {
    QMetaObject::invokeMethod(qApp, work, Qt::QueuedConnection);
}

struct CTestInstrument::TShared : std::enable_shared_from_this<TShared> {
    struct TTrigger {
        uint8_t code;
        std::function<void(TTime)> work;
        int after;
    };

    explicit TShared(const simulator::TOptions& options) : simulator(options) {
        simulator.Observe([this](const simulator::TRequest& request) {
            commands.push_back({request.command, request.payload, simulator.Now()});
            for (TTrigger& trigger : triggers) {
                if (trigger.code == request.command && trigger.after-- == 0)
                    trigger.work(simulator.Now());
            }
        });
    }

    void Control(const std::string& line) {
        std::ostringstream output;
        EXPECT_TRUE(simulator::Control(simulator, line, output)) << line << ": " << output.str();
    }

    bool Wait(milliseconds time, const std::stop_token& stop) {
        std::unique_lock guard(lock);
        const auto end = simulator.Now() + time;
        if (QThread::currentThread() != qApp->thread() && !isTestBlocked) {
            // Events are handled in their order, so the first comes after all that the thread has posted. The second
            // comes in another round, when RunUntil has had the chance to return.
            const auto hasCaughtUp = std::make_shared<bool>(false);
            const auto catchUp = [shared = shared_from_this(), hasCaughtUp] {
                const std::lock_guard guard(shared->lock);
                *hasCaughtUp = true;
                shared->changed.notify_all();
            };
            Post([catchUp] { Post(catchUp); });
            // An event loop that a posted event has entered sleeps on those that were queued behind it, until woken.
            const auto mayGoOn = [&] { return *hasCaughtUp || isTestBlocked; };
            while (!changed.wait_for(guard, stop, 5ms, mayGoOn) && !stop.stop_requested())
                qApp->thread()->eventDispatcher()->wakeUp();
        }
        if (stop.stop_requested())
            return false;
        simulator.AdvanceTo(end);
        return true;
    }

    std::recursive_mutex lock; // a trigger's work may call the instrument
    std::condition_variable_any changed;
    simulator::CSimulator simulator;
    std::vector<TCommandSeen> commands;
    std::vector<TTrigger> triggers;
    std::string bridge = "BRIDGE";
    std::optional<TError> refusal;
    int openConnection = 0;
    bool isTestBlocked = false;
};

class CTestInstrument::CPort final : public CDevicePort {
  public:
    CPort(std::shared_ptr<TShared> shared, int connection) : m_shared(std::move(shared)), m_connection(connection) {}
    ~CPort() override {
        const std::lock_guard lock(m_shared->lock);
        if (m_shared->openConnection == m_connection)
            m_shared->openConnection = 0;
    }

    TStatus SetRate(int rate) override {
        m_rate = rate;
        return {};
    }

    void Purge() override {
        const std::lock_guard lock(m_shared->lock);
        m_arrived.clear();
        if (IsPlugged())
            Simulator().TakeArrivedReplies();
    }

    bool Write(std::string_view bytes) override {
        const std::lock_guard lock(m_shared->lock);
        if (IsPlugged())
            Simulator().Receive(bytes, m_rate);
        return IsPlugged();
    }

    size_t Read(std::span<char> bytes, milliseconds wait) override {
        const std::lock_guard lock(m_shared->lock);
        if (m_arrived.empty() && IsPlugged()) {
            const auto end = Simulator().Now() + wait;
            Simulator().AdvanceTo(std::min(end, Simulator().NextReply().value_or(end)));
            m_arrived = Simulator().TakeArrivedReplies();
        }
        const size_t count = m_arrived.copy(bytes.data(), bytes.size());
        m_arrived.erase(0, count);
        return count;
    }

    TTime Now() const override {
        const std::lock_guard lock(m_shared->lock);
        return TTime(Simulator().Now());
    }

    void Pause(milliseconds time) override {
        const std::lock_guard lock(m_shared->lock);
        Simulator().AdvanceTo(Simulator().Now() + time);
    }

    bool Wait(milliseconds time, const std::stop_token& stop) override { return m_shared->Wait(time, stop); }

    bool IsAttached() const override {
        const std::lock_guard lock(m_shared->lock);
        return IsPlugged();
    }

  private:
    simulator::CSimulator& Simulator() const { return m_shared->simulator; }
    bool IsPlugged() const { return Simulator().Connection() == m_connection; }

    const std::shared_ptr<TShared> m_shared;
    const int m_connection;
    int m_rate = 0;
    std::string m_arrived;
};

CTestInstrument::CTestInstrument(std::initializer_list<const char*> options) {
    std::vector<std::string> words{"--line", "timed"};
    words.insert(words.end(), options.begin(), options.end());
    std::string problem;
    const std::optional<simulator::TOptions> parsed = simulator::ParseOptions(words, problem);
    if (!parsed)
        throw std::invalid_argument(problem);
    m_shared = std::make_shared<TShared>(*parsed);
    for (const std::string& line : parsed->controls)
        Control(line);
}

void CTestInstrument::Control(const std::string& line) {
    const std::lock_guard lock(m_shared->lock);
    m_shared->Control(line);
}

void CTestInstrument::AtCommand(uint8_t code, std::function<void(TTime)> work, int after) {
    const std::lock_guard lock(m_shared->lock);
    m_shared->triggers.push_back({code, std::move(work), after});
}

TInstrumentState CTestInstrument::State() const {
    const std::lock_guard lock(m_shared->lock);
    const simulator::CInstrument& instrument = m_shared->simulator.Instrument();
    const simulator::CAcquisition& acquisition = instrument.Acquisition();
    return {.isTubeOn = acquisition.IsOn(),
            .isShutterOpen = acquisition.IsShutterOpen(),
            .voltage = acquisition.SetVoltage(),
            .current = acquisition.SetCurrent(),
            .realTime = acquisition.RealTime(),
            .liveTime = acquisition.LiveTime(),
            .counts = {acquisition.Counts().begin(), acquisition.Counts().end()},
            .filter = instrument.Filter(),
            .collimator = instrument.Collimator(),
            .changerPosition = instrument.ChangerPosition(),
            .isSpinning = instrument.IsSpinning(),
            .isLightTask = instrument.IsLightTask(),
            .activeSlot = instrument.ActiveSlot(),
            .slots = instrument.Slots(),
            .drives = {instrument.Drives().begin(), instrument.Drives().end()}};
}

CTestInstrument::TTime CTestInstrument::Now() const {
    const std::lock_guard lock(m_shared->lock);
    return m_shared->simulator.Now();
}

std::vector<CTestInstrument::TCommandSeen> CTestInstrument::Commands() const {
    const std::lock_guard lock(m_shared->lock);
    return m_shared->commands;
}

int CTestInstrument::CountCommands(const TCommand& command) const {
    return static_cast<int>(std::ranges::count(Commands(), command.code, &TCommandSeen::code));
}

void CTestInstrument::ForgetCommands() {
    const std::lock_guard lock(m_shared->lock);
    m_shared->commands.clear();
}

bool CTestInstrument::Until(const std::function<bool()>& condition, const std::function<void()>& pause) {
    const TTime start = Now();
    TTime lastSeen = start;
    auto lastChange = std::chrono::steady_clock::now();
    while (!condition()) {
        pause();
        const auto now = std::chrono::steady_clock::now();
        if (const TTime seen = Now(); std::exchange(lastSeen, seen) != seen)
            lastChange = now;
        if (lastSeen - start > 1h || now - lastChange > 1min)
            return condition();
    }
    return true;
}

bool CTestInstrument::RunUntil(const std::function<bool()>& condition) {
    // Not all that other threads change comes with an event.
    QTimer look;
    look.start(5ms);
    return Until(condition, [] { QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents); });
}

bool CTestInstrument::BlockUntil(const std::function<bool()>& condition) {
    const auto setBlocked = [this](bool isBlocked) {
        const std::lock_guard lock(m_shared->lock);
        m_shared->isTestBlocked = isBlocked;
        m_shared->changed.notify_all();
    };
    setBlocked(true);
    const bool holds = Until(condition, std::this_thread::yield);
    setBlocked(false);
    return holds;
}

void CTestInstrument::SetBridge(std::string bridge) {
    const std::lock_guard lock(m_shared->lock);
    m_shared->bridge = std::move(bridge);
}

void CTestInstrument::RefuseOpening(std::optional<TError> error) {
    const std::lock_guard lock(m_shared->lock);
    m_shared->refusal = std::move(error);
}

bool CTestInstrument::IsPortOpen() const {
    const std::lock_guard lock(m_shared->lock);
    return m_shared->openConnection != 0;
}

std::vector<TAttachedInstrument> CTestInstrument::FindInstruments() {
    const std::lock_guard lock(m_shared->lock);
    if (m_shared->simulator.Connection() == 0)
        return {};
    return {{"simulated/ttyUSB0", m_shared->bridge}};
}

TResult<std::shared_ptr<CDevicePort>> CTestInstrument::Open(const std::filesystem::path&) {
    const std::lock_guard lock(m_shared->lock);
    const int connection = m_shared->simulator.Connection();
    if (m_shared->refusal)
        return *m_shared->refusal;
    if (connection == 0 || connection == m_shared->openConnection)
        return SystemError(connection == 0 ? ENOENT : EBUSY);
    m_shared->openConnection = connection;
    return std::shared_ptr<CDevicePort>(std::make_shared<CPort>(m_shared, connection));
}

bool CTestInstrument::Wait(milliseconds time, const std::stop_token& stop) {
    return m_shared->Wait(time, stop);
}
