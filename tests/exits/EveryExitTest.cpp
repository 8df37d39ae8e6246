#include "LoginService.h"

#include "simulator/SimulatedInstrument.h"
#include "support/Fixture.h"
#include "support/Process.h"

#include "common/Paths.h"

#include <QCoreApplication>
#include <gtest/gtest.h>

#include <csignal>
#include <regex>

#include <sys/prctl.h>

// The real program, started with F5, and the simulated instrument that it measures with.
class CMeasuringProgram {
  public:
    CMeasuringProgram() {
        const auto set = [this](const char* name, const std::string& value) {
            m_environment.insert(QString::fromUtf8(name), QString::fromStdString(value));
        };
        m_display.start(QStringLiteral("Xvfb"), {QStringLiteral("-displayfd"), QStringLiteral("1")});
        set("DISPLAY", ":" + ReadLine(m_display));
        set("QT_QPA_PLATFORM", "xcb");
        set("WYV_DATA_ROOT", folder.Path());
        set("XDG_CONFIG_HOME", folder.Path());
        set("WYV_INSTRUMENT_PORT", folder / "port");
        set("DBUS_SYSTEM_BUS_ADDRESS", login.Address());
        set("LD_PRELOAD", KEY_PRESSER);
        set("PRESSED_KEY", "F5");
        set("SEEN_FILE", m_seen);
        set("ASAN_OPTIONS", "verify_asan_link_order=0"); // it would refuse that library
        m_program.setProcessEnvironment(m_environment);
        // Tests that run in the background or under nohup ignore these, and the program would inherit that.
        m_program.setChildProcessModifier([] {
            for (const int number : {SIGINT, SIGHUP})
                std::signal(number, SIG_DFL);
        });
        Start();
        while (!HasSeen("window [1-9]\\d*%") && IsRunning()) { // the progress of its measurement
        }
        Press("");
        while (!(m_guard = FindChild(Id(), GUARD)) && IsRunning()) { // it may not have its name yet
        }
    }
    ~CMeasuringProgram() {
        m_program.kill();
        m_program.waitForFinished(-1);
        // What it has left became a child of this process: a message that the guard shows.
        while (const pid_t left = FindChild(getpid(), GUARD)) {
            kill(left, SIGKILL);
            waitpid(left, nullptr, 0);
        }
        m_display.terminate(); // it takes its lock and its socket along
        m_display.waitForFinished(-1);
    }

    // As a user does who sees that it has died.
    void StartAgain() {
        m_program.waitForFinished(-1);
        m_environment.remove(QStringLiteral("PRESSED_KEY"));
        m_program.setProcessEnvironment(m_environment);
        Start();
    }

    pid_t Id() const { return static_cast<pid_t>(m_program.processId()); }
    pid_t Guard() const { return m_guard; }
    bool IsRunning() {
        QCoreApplication::processEvents();
        return m_program.state() != QProcess::NotRunning && !m_program.waitForFinished(1);
    }
    // The program or its guard can still do something.
    bool IsGuarded() { return IsRunning() || waitpid(m_guard, nullptr, WNOHANG) == 0; }

    void Press(const char* key) { m_program.write((std::string(key) + "\n").c_str()); }
    void Signal(int number) const { kill(Id(), number); }
    void EndDisplay() { m_display.terminate(); }
    void KillWithItsGuard() const {
        kill(m_guard, SIGKILL);
        Signal(SIGKILL);
    }

    void AwaitMessage(const std::string& text) {
        while (!WasTold(text) && IsRunning()) {
        }
    }

    // As a copy: nobody has saved it.
    bool HasKeptItsSpectrum() const {
        std::error_code ignored;
        return std::ranges::any_of(std::filesystem::directory_iterator(folder / "Replaced", ignored),
                                   [](const auto& entry) { return entry.path().extension() == ".wyv"; });
    }

    // Whether the user has seen a message with this in it.
    bool WasTold(const std::string& text) const { return HasSeen("message [^\n]*" + text); }

    CLoginService login;
    const CTemporaryFolder folder;
    CSimulatedInstrument instrument{"--sample", "steel", "--link", (folder / "port").c_str()};

  private:
    static constexpr const char* GUARD = "tube guard";

    void Start() { m_program.start(QString::fromStdString(ProgramFolder() / "Wyv"), QStringList()); }

    bool HasSeen(const std::string& pattern) const {
        const TResult<std::string> seen = ReadWholeFile(m_seen);
        return seen && std::regex_search(*seen, std::regex(pattern));
    }

    static std::string ReadLine(QProcess& process) {
        while (!process.canReadLine() && process.waitForReadyRead(-1)) {
        }
        return process.readLine().trimmed().toStdString();
    }

    const std::filesystem::path m_seen = folder / "seen";
    QProcessEnvironment m_environment = QProcessEnvironment::systemEnvironment();
    QProcess m_display;
    QProcess m_program;
    pid_t m_guard = 0;
};

constexpr const char* OF_XRAYS = "X-rays";
constexpr const char* MAY_BE_ON = "X-rays may still be on";
constexpr const char* OF_LAST_TIME = "X-rays of .* may still be on";

// What the tube does, and what the user is told, whatever becomes of a measurement.
TEST(EveryExit, TurnsTheTubeOffOrTellsTheUser) {
    const struct {
        const char* name;
        void (*leave)(CMeasuringProgram& program);
        bool isOff;
        const char* told; // null: nothing of X-rays
    } exits[] = {
        {"stopped", [](auto& program) { program.Press("F6"); }, true, nullptr},
        {"stopped by its rule", [](auto& program) { program.instrument.Control("skip 300"); }, true, nullptr},
        {"closed",
         [](auto& program) {
             program.Press("Ctrl+Q");
             program.AwaitMessage("Stop the measurement and close it");
             program.Press("OK");
         },
         true, nullptr},
        {"told to end", [](auto& program) { program.Signal(SIGTERM); }, true, nullptr},
        {"hung up", [](auto& program) { program.Signal(SIGHUP); }, true, nullptr},
        {"crashed", [](auto& program) { program.Signal(SIGSEGV); }, true, nullptr},
        {"killed", [](auto& program) { program.Signal(SIGKILL); }, true, nullptr},
        {"without its X server",
         [](auto& program) {
             program.EndDisplay();
             while (program.IsRunning()) {
             }
             EXPECT_TRUE(program.HasKeptItsSpectrum());
         },
         true, nullptr},
        {"without its X server, while its disk hangs",
         [](auto& program) {
             program.Press("_hang");
             program.EndDisplay();
             while (program.instrument.IsTubeOn() && program.IsRunning()) {
             }
             EXPECT_TRUE(program.IsRunning()) << "the tube comes before the copies";
         },
         true, nullptr},
        {"without its X server, while its disk hangs and the instrument does not obey at first",
         [](auto& program) {
             program.instrument.Control("spoil ignored 6 04"); // whatever the program itself can send
             program.Press("_hang");
             program.EndDisplay();
         },
         true, nullptr},
        {"without its Wayland compositor", [](auto& program) { program.Press("_exit"); }, true, nullptr},
        {"frozen at the end of the session",
         [](auto& program) {
             program.Signal(SIGSTOP);
             program.Signal(SIGTERM);
             kill(program.Guard(), SIGTERM); // and in ten seconds its patience is over
         },
         true, nullptr},
        // While it is frozen the tube stays on.
        {"frozen for a while",
         [](auto& program) {
             program.Signal(SIGSTOP);
             program.instrument.Control("skip 1000");
             EXPECT_TRUE(program.instrument.IsTubeOn());
             program.Signal(SIGCONT);
         },
         true, nullptr},
        {"before the computer sleeps",
         [](auto& program) {
             EXPECT_TRUE(program.login.IsDelayed());
             program.login.AnnounceSleep(true);
             while (program.login.IsDelayed() && program.IsRunning()) {
             }
             EXPECT_FALSE(program.instrument.IsTubeOn());
             program.login.AnnounceSleep(false);
             while (!program.login.IsDelayed() && program.IsRunning()) { // for the next time
             }
         },
         true, "X-rays were switched off"},
        {"without its cable", [](auto& program) { program.instrument.Control("unplug"); }, false, MAY_BE_ON},
        // Neither the next measurement nor the one that was cut short goes on with it.
        {"without its cable, and a colleague's instrument takes its place",
         [](auto& program) {
             program.instrument.Control("unplug");
             program.AwaitMessage(MAY_BE_ON);
             CSimulatedInstrument other{"--model", "camera", "--link", (program.folder / "port").c_str()};
             for (const auto& [key, refusal] : {std::pair("Shift+F5", "was begun with"), {"F5", "is connected now"}}) {
                 program.Press(key);
                 program.Press("OK"); // the message before
                 program.AwaitMessage(refusal);
             }
             EXPECT_FALSE(other.IsTubeOn());
         },
         false, MAY_BE_ON},
        {"without its cable for a while",
         [](auto& program) {
             program.instrument.Control("unplug");
             program.AwaitMessage(MAY_BE_ON);
             program.instrument.Control("plug");
         },
         true, MAY_BE_ON},
        {"told to end without its cable, which comes back",
         [](auto& program) {
             program.instrument.Control("unplug");
             program.AwaitMessage(MAY_BE_ON);
             program.Signal(SIGTERM);
             while (!program.HasKeptItsSpectrum() && program.IsRunning()) { // now only the warning is left
             }
             program.instrument.Control("plug");
         },
         true, MAY_BE_ON},
        {"stopped, but the instrument ignores it for a while",
         [](auto& program) {
             program.instrument.Control("spoil ignored all 04");
             program.Press("F6");
             program.AwaitMessage(MAY_BE_ON);
             EXPECT_TRUE(program.instrument.IsTubeOn());
             program.instrument.Control("mend");
         },
         true, MAY_BE_ON},
        {"killed, without its cable",
         [](auto& program) {
             program.Signal(SIGSTOP);
             program.instrument.Control("unplug");
             program.Signal(SIGKILL);
         },
         false, MAY_BE_ON},
        {"killed while the instrument is silent for a moment",
         [](auto& program) {
             program.Signal(SIGSTOP);
             program.instrument.Control("spoil lost 6");
             program.Signal(SIGKILL);
         },
         true, nullptr},
        {"killed while the instrument is silent, and started again at once",
         [](auto& program) {
             program.instrument.Control("spoil lost all");
             program.Signal(SIGKILL);
             program.StartAgain();
             program.AwaitMessage(OF_LAST_TIME);
             EXPECT_TRUE(program.instrument.IsTubeOn());
             program.instrument.Control("mend");
         },
         true, OF_LAST_TIME},
        {"closed, but the instrument falls silent before its shutter is closed",
         [](auto& program) {
             program.instrument.Control("spoil lost all 65");
             program.Signal(SIGTERM);
         },
         true, "shutter"},
        // Only the next start switches this one off.
        {"killed together with its guard", [](auto& program) { program.KillWithItsGuard(); }, false, nullptr},
        {"killed together with its guard, and started again",
         [](auto& program) {
             program.KillWithItsGuard();
             program.StartAgain();
         },
         true, nullptr},
        {"killed together with its guard, and started again without its cable",
         [](auto& program) {
             program.Signal(SIGSTOP);
             program.instrument.Control("unplug");
             program.KillWithItsGuard();
             program.StartAgain();
         },
         false, OF_LAST_TIME},
    };
    prctl(PR_SET_CHILD_SUBREAPER, 1);
    for (const auto& row : exits) {
        SCOPED_TRACE(row.name);
        std::cout << row.name << std::endl; // one that never ends has no other word
        CMeasuringProgram program;
        ASSERT_TRUE(program.instrument.IsTubeOn());
        row.leave(program);
        while (program.instrument.IsTubeOn() && program.IsGuarded() && row.isOff) {
        }
        while (row.told && !program.WasTold(row.told)) {
        }
        EXPECT_EQ(program.instrument.IsTubeOn(), !row.isOff);
        EXPECT_EQ(program.WasTold(OF_XRAYS), row.told != nullptr);
    }
}
