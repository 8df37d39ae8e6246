#include "app/ProgramActions.h"

#include "app/Ids.h"
#include "common/Paths.h"
#include "document/Ids.h"
#include "document/KeptCopies.h"
#include "document/TempFiles.h"
#include "products/Ids.h"
#include "products/MethodDatabases.h"
#include "spectrum/SpectrumFile.h"
#include "support/FullDisk.h"
#include "support/TestSpectra.h"

#include <QSignalSpy>

#include <set>

#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace fs = std::filesystem;

static ino_t FileNumber(const fs::path& path) {
    struct stat info = {};
    stat(path.c_str(), &info);
    return info.st_ino;
}

// The files that would outlast a power cut. This stands before the system's function.
static std::set<ino_t> flushed;

extern "C" int fsync(int file) {
    flushed.insert(FileNumber("/proc/self/fd/" + std::to_string(file)));
    return static_cast<int>(syscall(SYS_fsync, file));
}

class ProgramActionsTest : public testing::Test {
  protected:
    CTestServices test;
    CTestSpectra spectra{test.Services()};
    CTestSpectra next{test.Services()}; // of a program that is started after this one has died
};

TEST_F(ProgramActionsTest, EachUnsavedMeasurementHasOneCopyThatBearsItsName) {
    ASSERT_TRUE(test.Settings().SetText("Temp Files", "Directory", (test.Folder() / "copies").string()));
    const fs::path folder = CopiesFolder(test.Settings());
    CWyvDoc& saved = spectra.Measure("Ni 100");
    flushed.clear(); // the numbers of deleted files are given again
    ASSERT_TRUE(saved.SaveToFile(test.Folder() / "saved.wyv"));
    EXPECT_TRUE(flushed.contains(FileNumber(test.Folder() / "saved.wyv")));
    CWyvDoc& pair = spectra.MeasurePair("Fe 100");
    spectra.New();

    ASSERT_TRUE(pair.KeepCopy(EFlush::No)); // after the measurement
    const std::string longName = std::string(200, 'x') + "/1";
    for (const std::string& name : {std::string("Rnig"), longName, std::string("Ring 18.5")})
        SetProperty(*pair.GetTwin(), &TDocumentProperties::sampleName, name);
    flushed.clear();
    EXPECT_TRUE(SaveUnsavedSpectraAsCopies(spectra));
    const std::vector<fs::path> copies = ListFiles(folder);
    ASSERT_EQ(copies.size(), 2u);
    for (const fs::path& copy : copies) {
        EXPECT_TRUE(flushed.contains(FileNumber(copy))) << copy;
        EXPECT_TRUE(copy.filename().string().starts_with("Ring 18.5 ")) << copy;
    }
    EXPECT_EQ(LoadSpectrumFile(copies[0])->spectrum.counts, pair.GetTwin()->GetSpectrum().counts);
    EXPECT_EQ(LoadSpectrumFile(copies[1])->spectrum.counts, pair.GetSpectrum().counts);
    ASSERT_TRUE(test.Settings().SetText("Temp Files", "Directory", "")); // as in another data folder
    for (int start = 0; start < 2; ++start)
        TellOfKeptSpectra(next);
    ASSERT_EQ(test.Questions().told.size(), 1u);
    const std::string& told = test.Questions().told[0].shown;
    EXPECT_NE(told.find(folder.string()), std::string::npos);
    EXPECT_EQ(told.find("Ring 18.5"), told.rfind("Ring 18.5")) << told;
    const CFullDisk full(100);
    EXPECT_FALSE(SaveUnsavedSpectraAsCopies(spectra));
}

TEST_F(ProgramActionsTest, UnsavedMeasurementsOutlastAHundredLaterOnes) {
    static constexpr size_t MANY = 120;
    const fs::path folder = CopiesFolder(test.Settings());
    const CWyvDoc& measured = spectra.Measure("Fe 100");
    while (spectra.All().size() < MANY)
        spectra.Add(measured.GetSpectrum());
    EXPECT_TRUE(SaveUnsavedSpectraAsCopies(spectra));
    EXPECT_EQ(ListFiles(folder).size(), MANY) << "whose windows are open";

    const std::vector<fs::path> left = ListFiles(folder);
    for (size_t i = 0; i < left.size(); ++i)
        fs::last_write_time(left[i], fs::file_time_type::clock::now() - std::chrono::hours(i + 1));
    TellOfKeptSpectra(next);
    while (!spectra.All().empty())
        spectra.All().front()->DiscardAndClose();
    const auto measureAnother = [&](size_t later) {
        CWyvDoc& document = spectra.Measure("Cu 100");
        ASSERT_TRUE(document.KeepCopy());
        document.DiscardAndClose();
        for (size_t i = 1; i < later; ++i)
            fs::copy_file(left[0], folder / (std::to_string(i) + ".wyv"), fs::copy_options::skip_existing);
    };
    const int ofColleague = chown(left[0].c_str(), 1, -1) == 0 ? 1 : 0; // only an administrator may give it away
    measureAnother(100);
    EXPECT_EQ(std::ranges::count_if(left, FileExists), MANY);
    measureAnother(0);
    EXPECT_EQ(std::ranges::count_if(left, FileExists), ofColleague);
}

TEST_F(ProgramActionsTest, AnOpenCopyIsNamedWhenTheProgramDiesAgain) {
    for (const char* sample : {"Ring", "Chain"}) {
        SetProperty(spectra.Measure("Fe 100"), &TDocumentProperties::sampleName, sample);
        ASSERT_TRUE(spectra.Active()->KeepCopy());
    }
    const auto tell = [this](const COpenSpectra& open) {
        test.Questions().told.clear();
        TellOfKeptSpectra(open);
        const std::string told = test.Questions().told.empty() ? "" : test.Questions().told[0].shown;
        return std::pair(told.find("\nRing ") != told.npos, told.find("\nChain ") != told.npos);
    };
    next.Open({ListFiles(CopiesFolder(test.Settings()), "Ring*")}); // named on the command line
    EXPECT_EQ(tell(next), std::pair(false, true));
    EXPECT_EQ(tell(CTestSpectra(test.Services())), std::pair(true, false));
}

TEST_F(ProgramActionsTest, AFullDataDiskCostsNoUnsavedSpectrum) {
    const fs::path home = test.Folder() / "home";
    fs::create_directory(home);
    const std::string formerHome = getenv("HOME") ? getenv("HOME") : "";
    setenv("HOME", home.c_str(), 1);
    ASSERT_TRUE(test.Settings().SetText("Temp Files", "Directory", "/proc")); // takes no file
    spectra.MeasurePair("Fe 100");

    EXPECT_TRUE(SaveUnsavedSpectraAsCopies(spectra));
    EXPECT_EQ(ListFiles(home).size(), 2u);
    TellOfKeptSpectra(next);
    ASSERT_EQ(test.Questions().told.size(), 1u);
    EXPECT_TRUE(test.Questions().told[0].shown.ends_with("\nFolder: " + home.string()));
    setenv("HOME", formerHome.c_str(), 1);
}

TEST_F(ProgramActionsTest, CopiesThatAreKeptOutlastAPowerCut) {
    const fs::path folder = test.Folder() / "kept";
    fs::create_directory(folder);
    SaveSpectrumCopiesAfterMeasurement(
        {.Directory = folder, .Name = "Lab 1", .SaveSpectrum = true, .AddTimestampToSpectrum = true},
        spectra.MeasurePair("Fe 100"));
    ASSERT_EQ(ListFiles(folder).size(), 2u);
    for (const fs::path& copy : ListFiles(folder))
        EXPECT_TRUE(flushed.contains(FileNumber(copy))) << copy;
}

TEST_F(ProgramActionsTest, OnlyARecomputedDatabaseCostsTheProductItsFit) {
    CProductMethod& method = *test.ActiveProduct().CurrentMethod();
    method.SetFit({});
    CProductSession& products = test.Services().products;
    ASSERT_TRUE(products.Folder().SaveProduct(test.ActiveProduct(), products.Registry()));
    const QSignalSpy changes(&test.Services().changes, &CChanges::Calibration);
    using enum EAnswer;
    test.Questions().answers = {{IDS_ASK_RECOMPUTE_DATABASE, {Cancel}}};
    RecomputeXrayDatabase(test.Services());
    test.Questions().answers = {
        {IDS_ASK_RECOMPUTE_DATABASE, {Ok}}, {IDS_ASK_DISCARD_CALIBRATIONS, {Ok}}, {IDS_PRODUCT_NOT_SAVED, {Cancel}}};
    {
        const CFullDisk full(100);
        RecomputeXrayDatabase(test.Services());
    }
    EXPECT_EQ(test.Questions().asked.size(), 4u);
    EXPECT_TRUE(method.IsCalibrated());

    test.Questions().answers = {{IDS_ASK_RECOMPUTE_DATABASE, {Ok}}, {IDS_ASK_DISCARD_CALIBRATIONS, {Ok}}};
    RecomputeXrayDatabase(test.Services());
    EXPECT_FALSE(method.IsCalibrated());
    EXPECT_EQ(changes.size(), 1);
    EXPECT_TRUE(test.Services().products.Database().GetXrayData());
}
