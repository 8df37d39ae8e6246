#include "spectrum/SpectrumFile.h"
#include "platform/Files.h"
#include "spectrum/AcquisitionTime.h"
#include "spectrum/PeakFit.h"
#include "spectrum/SpectrumBlocks.h"
#include "spectrum/SpectrumOperations.h"
#include "support/Fixture.h"
#include "support/FullDisk.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

using namespace std::string_literals;

template<class T>
static void Put(std::string& image, size_t place, T value) {
    std::memcpy(image.data() + place, &value, sizeof value);
}

static TSpectrum MakeSpectrum(uint32_t channelCount) {
    TSpectrum spectrum;
    spectrum.dppSlot = 2;
    spectrum.filter = 1;
    spectrum.current = 150;
    spectrum.voltage = 45;
    spectrum.realTime = 62.5;
    spectrum.liveTime = 60;
    spectrum.dppTemperature = 31.5;
    spectrum.atmosphere = {ATMOSPHERE_PRESSURE, 98000, 0, 0};
    spectrum.calibration = {{-0.01, 0.05, 1e-7}, {0.12, 0.006, -1e-6}};
    spectrum.channelCount = channelCount;
    for (uint32_t channel = 0; channel < channelCount; ++channel)
        spectrum.counts[channel] = channel * 7919 % 1000;
    return spectrum;
}

static bool SameRecord(const TSpectrum& a, const TSpectrum& b) {
    return SaveSpectrumToBuffer(a) == SaveSpectrumToBuffer(b);
}

TEST(SpectrumFile, HasTheStoredFormByteForByte) {
    const TSpectrum spectrum = MakeSpectrum(512);
    CPropertyStore properties;
    properties.SetString("Other", "Key", "kept");
    const std::string image = SaveSpectrumToBuffer(spectrum, std::vector{26, 29}, properties);

    properties.SetInt("Properties", "DppSlot", 1);
    properties.SetInt("Properties", "Filter", 0);
    properties.SetRecord("Properties", "temp.dpp", 31.5);
    properties.SetRecord("Properties", "atmo.P", 98000.0);
    const std::string store = properties.Serialize();

    std::string expected(313 + 4 * 512 + 416 + 24 + store.size(), '\0');
    std::fill_n(expected.begin(), 255, ' ');
    expected.replace(0, 24, "Tornhale Spectrum Format");
    const double calibration[] = {-0.01, 0.05, 1e-7, 0.12, 0.006, -1e-6};
    std::memcpy(expected.data() + 32, calibration, sizeof calibration);
    expected.replace(96, 4, "LIVE");
    Put(expected, 100, 60.0);
    Put(expected, 108, 62.5);
    Put(expected, 256, 512);
    std::memcpy(expected.data() + 260, spectrum.counts.data(), 4 * 512);
    const size_t elements = 260 + 4 * 512;
    Put(expected, elements, 2);
    Put(expected, elements + 4, 25);
    Put(expected, elements + 8, 28);
    const size_t tube = elements + 420 + 25;
    Put(expected, tube, 150.0);
    Put(expected, tube + 8, 45.0);
    Put(expected, tube + 16, 62.5);
    expected.replace(tube + 24, 20, "[SPECTRUM-REGISTRY]\0"s);
    Put(expected, tube + 44, static_cast<int32_t>(store.size()));
    expected.replace(tube + 48, store.size(), store);
    EXPECT_EQ(image, expected);

    const TResult<TStoredSpectrum> read = LoadSpectrumFromMemory(image);
    ASSERT_TRUE(read);
    EXPECT_TRUE(SameRecord(read->spectrum, spectrum));
    EXPECT_EQ(read->elements, (std::vector{26, 29}));
    EXPECT_EQ(read->properties, properties);
}

TEST(SpectrumFile, ReadsTheOldHeader) {
    std::string image = SaveSpectrumToBuffer(MakeSpectrum(512));
    std::fill_n(image.begin() + 96, 159, ' ');
    image.replace(96, 4, "TIME");
    Put(image, 100, 90);
    image.replace(106, 4, "BACK");
    Put(image, 110, -5);
    image.replace(152, 16, "COMold comment\0x"s);

    const TResult<TStoredSpectrum> read = LoadSpectrumFromMemory(image);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->spectrum.liveTime, 90);
    EXPECT_EQ(read->spectrum.realTime, 90);

    CByteReader reader(image);
    TSpectrum spectrum;
    TDocumentHeader document;
    EXPECT_EQ(ReadSpectrumStart(reader, spectrum, &document), EHeaderTimes::LiveTimeOnly);
    EXPECT_EQ(document.back, -5);
    EXPECT_EQ(document.comment, "old comment");
}

// A document puts its comment into the header and comparison spectra before the tube.
TEST(SpectrumFile, ReadsTheFileOfADocument) {
    const TSpectrum spectrum = MakeSpectrum(1024);
    CPropertyStore properties;
    properties.SetInt("Properties", "Task", 1);
    CByteWriter writer;
    const TDocumentHeader header{7, "A comment of the user that is longer than the field has room for, which is "
                                    "one hundred bytes with its NUL at the end"};
    WriteSpectrumStart(writer, spectrum, &header);
    WriteMarkedElements(writer, {});
    const size_t comparison = writer.Position();
    writer.Skip(300, 'c');
    WriteTubeBlock(writer, spectrum);
    const size_t end = writer.Position();
    WriteRegistryBlock(writer, properties);

    const TResult<TStoredSpectrum> read = LoadSpectrumFromMemory(writer.Written());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->spectrum.current, 150);
    EXPECT_EQ(read->spectrum.voltage, 45);
    EXPECT_EQ(read->spectrum.task, 2);
    // A cut one must not take comparison spectra for the tube.
    for (size_t size = comparison; size < end; ++size)
        EXPECT_FALSE(LoadSpectrumFromMemory(writer.Written().substr(0, size))) << size;

    CByteReader reader(writer.Written());
    TSpectrum again;
    TDocumentHeader document;
    EXPECT_EQ(ReadSpectrumStart(reader, again, &document), EHeaderTimes::LiveAndRealTime);
    EXPECT_EQ(document.back, 7);
    EXPECT_EQ(document.comment, header.comment.substr(0, 99));
}

TEST(SpectrumFile, RefusesWhatIsNoSpectrum) {
    const std::string good = SaveSpectrumToBuffer(MakeSpectrum(512), std::vector{26});
    struct TCase {
        const char* what;
        size_t place;
        int32_t value;
        bool isRead;
    };
    for (const auto& [what, place, value, isRead] :
         {TCase{"signature", 0, 0, false}, TCase{"tag of the times", 96, 0, false},
          TCase{"4608 channels", 256, 4608, false}, TCase{"-512 channels", 256, -512, false},
          TCase{"500 channels", 256, 500, false}, TCase{"105 elements", 260 + 2048, 105, false},
          TCase{"-1 elements", 260 + 2048, -1, false}, TCase{"element 105", 264 + 2048, 104, true},
          TCase{"length of the properties", good.size() - 70, 1 << 30, false}}) {
        std::string image = good;
        Put(image, place, value);
        EXPECT_EQ(LoadSpectrumFromMemory(image).IsOk(), isRead) << what;
        if (isRead) {
            EXPECT_TRUE(LoadSpectrumFromMemory(image)->elements.empty());
        }
    }
}

TEST(SpectrumFile, RefusesFilesThatAreCut) {
    const TSpectrum spectrum = MakeSpectrum(512);
    const std::string image = SaveSpectrumToBuffer(spectrum, std::vector{26, 29});
    const size_t withoutProperties = 313 + 4 * 512 + 416; // a whole file of its own
    for (size_t size = 0; size < image.size(); ++size) {
        const TResult<TStoredSpectrum> read = LoadSpectrumFromMemory(std::string(image, 0, size));
        EXPECT_EQ(read.IsOk(), size == withoutProperties) << size;
        if (read) {
            EXPECT_EQ(read->spectrum.voltage, 45);
            EXPECT_EQ(read->spectrum.dppSlot, 0);
        }
    }
}

// Whatever a damaged file says must be safe to compute with.
TEST(SpectrumFile, SurvivesSpoiltBytes) {
    const std::string good = SaveSpectrumToBuffer(MakeSpectrum(512), std::vector{26, 29});
    std::mt19937 random(4);
    int read = 0;
    for (int file = 0; file < 100'000; ++file) {
        std::string image = good;
        for (unsigned byte = 0; byte < 1 + random() % 8; ++byte) {
            // Half of them where structure is denser than in the counts.
            const size_t place = random() % 2 ? random() % image.size() : random() % 264;
            image[place] = static_cast<char>(random());
        }
        const TResult<TStoredSpectrum> stored = LoadSpectrumFromMemory(image);
        if (!stored)
            continue;
        const TSpectrum& spectrum = stored->spectrum;
        GetUsefulChannelCount(spectrum);
        SumCountsInEnergyRange(spectrum, 1, 10);
        if (++read % 50 == 0) {
            ComputeBackground(spectrum, {0, spectrum.ChannelCount()}, 1.5);
            FitGaussianPeak(spectrum, ChannelIndexOfEnergy(spectrum, 6.4));
            SubtractScaledSpectrum(spectrum, &spectrum, {ESpectrumNormalization::Window, 2, 8});
        }
    }
    EXPECT_GT(read, 1000);
}

TEST(SpectrumFile, SavesWithTheTimeOfTheMeasurement) {
    using namespace std::chrono;
    const CTemporaryFolder folder;
    const TLocalTime start = local_days(2024y / 7 / 3) + 14h + 5min + 6s + 250ms;
    CPropertyStore properties;
    SetAcquisitionStart(properties, start);
    ASSERT_TRUE(SaveSpectrumFile(folder / "a.wyv", MakeSpectrum(512), {}, properties));

    const TResult<TStoredSpectrum> read = LoadSpectrumFile(folder / "a.wyv");
    ASSERT_TRUE(read);
    EXPECT_EQ(GetAcquisitionStart(read->properties), start);
    const auto written = file_clock::to_sys(std::filesystem::last_write_time(folder / "a.wyv"));
    const std::time_t seconds = system_clock::to_time_t(time_point_cast<system_clock::duration>(written));
    const std::tm* local = std::localtime(&seconds);
    EXPECT_EQ((std::array{local->tm_year, local->tm_mon, local->tm_mday, local->tm_hour, local->tm_min, local->tm_sec}),
              (std::array{124, 6, 3, 14, 5, 6}));

    EXPECT_EQ(LoadSpectrumFile(folder / "b.wyv").Error().code, ERROR_FILE_MISSING);
    ASSERT_TRUE(ReplaceWholeFile(folder / "empty.wyv", ""));
    EXPECT_EQ(LoadSpectrumFile(folder / "empty.wyv").Error().code, ERROR_DAMAGED);
}

TEST(SpectrumFile, AFailedSaveIsReportedAndLeavesTheOldFile) {
    const CTemporaryFolder folder;
    ASSERT_TRUE(SaveSpectrumFile(folder / "a.wyv", MakeSpectrum(512)));
    const std::string before = *ReadWholeFile(folder / "a.wyv");
    {
        const CFullDisk disk(before.size());
        EXPECT_FALSE(SaveSpectrumFile(folder / "a.wyv", MakeSpectrum(4096)));
    }
    EXPECT_EQ(*ReadWholeFile(folder / "a.wyv"), before);
    EXPECT_FALSE(SaveSpectrumFile(folder / "missing" / "a.wyv", MakeSpectrum(512)));
}

// The handheld sends records as they lie in its memory.
TEST(SpectrumFile, NeverLeavesTheRecord) {
    TSpectrum spectrum = MakeSpectrum(4096);
    spectrum.channelCount = 0xFFFFFFFF;
    const TResult<TStoredSpectrum> read = LoadSpectrumFromMemory(SaveSpectrumToBuffer(spectrum));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->spectrum.channelCount, 4096u);
}
