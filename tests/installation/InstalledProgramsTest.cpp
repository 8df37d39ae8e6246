#include "support/Fixture.h"

#include "platform/Files.h"
#include "platform/Settings.h"
#include "simulator/SimulatedInstrument.h"

#include <gtest/gtest.h>

#include <fstream>
#include <regex>
#include <sstream>

namespace fs = std::filesystem;

static constexpr const char* DATA_FOLDERS[] = {"Alloys",   "DB",        "DefaultProfile",
                                               "Products", "Standards", "Report Templates"};

static std::string Content(const fs::path& file) {
    const TResult<std::string> content = ReadWholeFile(file);
    EXPECT_TRUE(content) << file;
    return content ? *content : "";
}

// All files and folders below one, relative to it.
static std::set<fs::path> Tree(const fs::path& folder) {
    std::set<fs::path> paths;
    std::error_code missing;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder, missing))
        paths.insert(entry.path().lexically_relative(folder));
    return paths;
}

static void Start(QProcess& process, const fs::path& program, const std::vector<std::string>& arguments,
                  const std::map<std::string, std::string>& variables = {}) {
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    for (const auto& [name, value] : variables)
        environment.insert(QString::fromStdString(name), QString::fromStdString(value));
    process.setProcessEnvironment(environment);
    QStringList list;
    for (const std::string& argument : arguments)
        list += QString::fromStdString(argument);
    process.start(QString::fromStdString(program), list);
}

static testing::AssertionResult EndsWell(QProcess& process) {
    if (process.waitForFinished(-1) && process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0)
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << process.program().toStdString() << ": "
                                       << process.readAllStandardError().toStdString();
}

// What `cmake --install` makes of this build, and a user who has never started the programs.
class InstalledPrograms : public testing::Test {
  protected:
    testing::AssertionResult Install(const fs::path& stage = {}) {
        QProcess cmake;
        Start(cmake, "cmake", {"--install", build, "--prefix", prefix}, {{"DESTDIR", stage}});
        return EndsWell(cmake);
    }

    void StartAndKeepPressing(QProcess& process, const char* program, const std::vector<std::string>& arguments,
                              const char* key) {
        Start(process, prefix / "bin" / program, arguments,
              {{"WYV_DATA_ROOT", data},
               {"XDG_CONFIG_HOME", home},
               {"WYV_INSTRUMENT_PORT", simulator.Port()},
               {"LD_LIBRARY_PATH", ""},
               {"LD_PRELOAD", KEY_PRESSER},
               {"PRESSED_KEY", key},
               {"ASAN_OPTIONS", "verify_asan_link_order=0"}}); // it would refuse that library
    }

    // The first line of the key presser that matches; empty, and a failure, when a message or the end comes first.
    static std::string WaitUntilShown(QProcess& process, const char* pattern) {
        while (process.canReadLine() || process.waitForReadyRead(-1)) {
            const std::string line = process.readLine().trimmed().toStdString();
            if (std::regex_search(line, std::regex(pattern)))
                return line;
            if (line.starts_with("message ")) {
                ADD_FAILURE() << line;
                return {};
            }
        }
        ADD_FAILURE() << "The program has ended: " << process.readAllStandardError().toStdString();
        return {};
    }

    void ExpectNoLibraryOfTheBuild(const QProcess& process) const {
        std::istringstream mapped(Content("/proc/" + std::to_string(process.processId()) + "/maps"));
        for (std::string line; std::getline(mapped, line);)
            EXPECT_TRUE(line.find(build) == line.npos || line.ends_with(fs::path(KEY_PRESSER).filename().string()))
                << line;
    }

    const CTemporaryFolder folder;
    const fs::path build = ProgramFolder().parent_path();
    const fs::path prefix = fs::canonical(folder.Path()) / "X-ray laboratory";
    const fs::path home = folder / "home";
    const fs::path data = home / "data";
    CSimulatedInstrument simulator{"--sample", "steel", "--speed", "100"};
};

TEST_F(InstalledPrograms, MeasureASampleAndShowTheirHelpWithNothingFromTheBuild) {
    ASSERT_TRUE(Install());
    const fs::path programs = fs::canonical(prefix / "bin/Wyv").parent_path();
    for (const char* help : {"Sprax Help", "Kez Help"})
        ASSERT_EQ(Tree(programs / help), Tree(ProgramFolder() / help));
    for (const char* name : DATA_FOLDERS)
        ASSERT_EQ(Tree(programs / "data" / name), Tree(InstalledData() / name));

    // The mark tells the installed data from those of the build. Some packages make every file read-only.
    const fs::path marked = "Report Templates/Certificate.html";
    std::ofstream(programs / "data" / marked, std::ios::app) << "<!-- installed -->";
    const std::set<fs::path> installed = Tree(prefix);
    for (const fs::path& path : installed)
        if (fs::is_regular_file(prefix / path))
            fs::permissions(prefix / path, fs::perms::owner_write, fs::perm_options::remove);

    fs::create_directories(home / "Tornhale");
    ASSERT_TRUE(CSettings(home / "Tornhale/Settings.db", CSettings::MAIN_ROOT).SetInt("Temp Files", "SaveReport", 1));
    QProcess wyv;
    StartAndKeepPressing(wyv, "Wyv", {}, "F5");
    ASSERT_NE(WaitUntilShown(wyv, "^window .*Report"), "");
    const std::string report = Content(data / "temp.txt");
    EXPECT_TRUE(std::regex_search(report, std::regex(R"(Cr .*\| +1[67]\.\d)"))) << report; // it has 17 %
    EXPECT_FALSE(simulator.IsTubeOn());
    wyv.terminate();
    EXPECT_TRUE(EndsWell(wyv));
    fs::remove(home / "Tornhale/Settings.db"); // with the word to the user that the measurement was kept

    EXPECT_EQ(Content(data / marked), Content(programs / "data" / marked));
    for (const fs::path& path : Tree(data))
        EXPECT_NE(fs::status(data / path).permissions() & fs::perms::owner_write, fs::perms::none) << path;

    const struct {
        const char* program;
        std::vector<std::string> arguments;
        const char *window, *help;
    } starts[] = {{"Wyv", {}, "^window .*Wyv", "Sprax Help"},
                  {"Kez", {data / "Alloys/SystemAlloys.db"}, "^window .*SystemAlloys", "Kez Help"}};
    for (const auto& [program, arguments, window, help] : starts) {
        SCOPED_TRACE(program);
        QProcess process;
        StartAndKeepPressing(process, program, arguments, "F1");
        ASSERT_NE(WaitUntilShown(process, window), "");
        const std::string page = WaitUntilShown(process, "^page ");
        EXPECT_TRUE(page.starts_with("page " + (programs / help).string())) << page;
        ExpectNoLibraryOfTheBuild(process);
        process.terminate();
        EXPECT_TRUE(EndsWell(process));
    }
    EXPECT_EQ(Tree(prefix), installed); // only root could write there
}

// Started from the desktop, the program has no terminal to say it on.
TEST_F(InstalledPrograms, TellInAWindowThatAnotherUserHoldsTheData) {
    ASSERT_TRUE(Install());
    fs::create_directories(data);
    const TResult<CFileLock> otherUser = CFileLock::Take(data / "Wyv");
    QProcess wyv;
    StartAndKeepPressing(wyv, "Wyv", {}, "F5");
    EXPECT_NE(WaitUntilShown(wyv, "^message .* is in use"), "");
    wyv.kill();
    wyv.waitForFinished(-1);
}

TEST_F(InstalledPrograms, AreKnownToTheDesktop) {
    ASSERT_TRUE(Install());
    const fs::path share = prefix / "share";
    for (const auto& [entryName, program] : {std::pair("Wyv", "Wyv"), {"WyvOperator", "Wyv"}, {"Kez", "Kez"}}) {
        const fs::path file = share / "applications" / (std::string(entryName) + ".desktop");
        QProcess validator;
        Start(validator, "desktop-file-validate", {file});
        EXPECT_TRUE(EndsWell(validator)) << validator.readAllStandardOutput().toStdString();
        const std::string entry = Content(file);
        std::smatch found;
        ASSERT_TRUE(std::regex_search(entry, found, std::regex("Icon=(.*)\nExec=\"(.*)\" (%[fF]|--operator)\n")))
            << entry;
        EXPECT_TRUE(fs::exists(share / "icons/hicolor/scalable/apps" / (found.str(1) + ".svg"))) << found[1];
        EXPECT_EQ(found.str(2), prefix / "bin" / program);
    }

    // From the extension to the type, and from that to its icon and its program.
    const std::string types = Content(share / "mime/globs2");
    for (const std::string extension : {"wyv", "wyl"}) {
        std::smatch found;
        ASSERT_TRUE(std::regex_search(types, found, std::regex(":application/(.*):\\*\\." + extension + "\n")));
        const std::string type = found[1];
        EXPECT_TRUE(fs::exists(share / "icons/hicolor/scalable/mimetypes" / ("application-" + type + ".svg"))) << type;
        EXPECT_NE(Content(share / "applications/mimeinfo.cache").find(type + "=Wyv.desktop"), std::string::npos);
    }
    EXPECT_TRUE(fs::exists(prefix / "lib/udev/rules.d/70-spectrometer.rules"));
}

TEST_F(InstalledPrograms, CanBeStagedForAPackage) {
    const fs::path stage = folder / "stage";
    ASSERT_TRUE(Install(stage));
    ASSERT_FALSE(fs::exists(prefix));
    fs::rename(stage / prefix.relative_path(), prefix);
    for (const char* program : {"bin/Wyv", "bin/Kez"})
        EXPECT_TRUE(fs::is_regular_file(prefix / program)) << program;
    EXPECT_EQ(Content(prefix / "share/applications/Wyv.desktop").find(stage), std::string::npos);
    EXPECT_FALSE(fs::exists(prefix / "share/mime/globs2")); // it would replace that of the whole system
}
