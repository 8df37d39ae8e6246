#include "app/SingleInstance.h"

#include "app/CommandLine.h"
#include "support/TestServices.h"

#include <QSignalSpy>

#include <future>

namespace fs = std::filesystem;

TEST(CommandLine, OptionsAreFoundInAnyCaseAndAllElseIsAFile) {
    using enum ELaunchMode;
    const std::pair<std::vector<std::string>, ELaunchMode> cases[] = {
        {{}, Normal},
        {{"--unknown", "-operator"}, Normal},
        {{"--@HOME"}, Home},
        {{"--@home", "--Operator"}, Operator},
        {{"/data/--operator/a.wyv"}, Operator},
    };
    for (const auto& [arguments, mode] : cases)
        EXPECT_EQ(ParseCommandLine(arguments).mode, mode) << testing::PrintToString(arguments);

    const TCommandLine line = ParseCommandLine({{"/a|b/x.wyv", "--RegressionCalibrationMode", "", "y.wyv"}});
    EXPECT_TRUE(line.opensRegression);
    EXPECT_EQ(line.files, (std::vector<fs::path>{"/a|b/x.wyv", fs::current_path() / "y.wyv"}));
}

// The second start waits for its answer, so it runs on a thread of its own.
static TResult<bool> StartAgain(const std::vector<fs::path>& files) {
    auto second = std::async(std::launch::async, [&] { return CSingleInstance().EnsureSingleInstance(files); });
    while (second.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready)
        QCoreApplication::processEvents();
    QCoreApplication::processEvents();
    return second.get();
}

TEST(SingleInstance, ASecondStartHandsOverItsFilesWhateverTheirNamesAndNumber) {
    const CTemporaryDataRoot root;
    CSingleInstance first;
    ASSERT_TRUE(*first.EnsureSingleInstance({"/own.wyv"}));
    const QSignalSpy starts(&first, &CSingleInstance::StartedAgain);

    const std::vector<fs::path> lists[] = {
        {"/a|b/x.wyv", "/line\nend \xFF.wyv"}, {}, std::vector<fs::path>(5000, "/" + std::string(200, 'x'))};
    for (const std::vector<fs::path>& files : lists) {
        const TResult<bool> isOnly = StartAgain(files);
        EXPECT_TRUE(isOnly && !*isOnly);
        EXPECT_TRUE(first.TakeFiles() == files);
    }
    EXPECT_EQ(starts.size(), std::ssize(lists));

    const auto socket = std::find_if(fs::directory_iterator(getenv("XDG_RUNTIME_DIR")), {},
                                     [](const fs::directory_entry& entry) { return entry.is_socket(); });
    ASSERT_NE(socket, fs::directory_iterator());
    EXPECT_EQ(socket->status().permissions() & (fs::perms::group_all | fs::perms::others_all), fs::perms::none);

    const CTemporaryDataRoot other;
    EXPECT_TRUE(*StartAgain({}));
}

TEST(SingleInstance, ALockWithoutAListenerEndsTheStart) {
    const CTemporaryDataRoot root;
    const TResult<CFileLock> otherUser = CFileLock::Take(root.Path() / "Wyv");
    EXPECT_FALSE(CSingleInstance().EnsureSingleInstance({}).IsOk());
}
