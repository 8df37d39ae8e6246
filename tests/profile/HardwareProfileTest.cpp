#include "profile/HardwareProfile.h"

#include "common/PropertyStore.h"
#include "platform/Files.h"
#include "platform/Text.h"
#include "profile/DefaultInstrument.h"
#include "profile/ProfileLimits.h"
#include "profile/ProfileTexts.h"
#include "support/Fixture.h"

#include <gtest/gtest.h>

#include <random>

using namespace std::string_literals;

// Every field has a value of its own, so that one that gets lost or lands in another's place is noticed.
static THardwareProfile FullProfile() {
    THardwareProfile p;
    p.revision = 327;
    p.model = "A model of 31 characters, all in";
    p.model.resize(31);
    p.serial = "S-17 µ";
    p.changer = p.shutter = p.outerCamera = p.ignoreTempOK = p.fltChoose = true;
    p.lid = ETriState::Yes;
    p.geo = {1.1, 1.2, 45.3, 45.4, 1.5};
    p.dsp = {4, 3, 921600, 1.6e-5, 11, 12, 1.7, ETriState::No};
    p.testVolt = 3;
    p.tub = {"Tube", "T-1", 74, 1.8, 4, 1.9, 4.5, 0.1, 99.9, 3, 45, 55, 13, 14};
    p.det = {"Detector", "D-1", "Fast SDD", 2.1, 14, 2.2, 2.3, 28, 2.4, 4, 2.5, -35, 60};
    p.film = "Ultralene";
    p.cam = {ETriState::Yes, 2.6, 2.7, true, false, 3, {640, 480, {1, 2}, {3, 4}, {5, 6}, {7, 8}, {9, 10}, {11, 12}}};
    p.outcam = {ETriState::No, 2.8, 2.9, false, true, 1, {}};
    p.aux = {"Aux", "A-1", 3.1, 3.2};
    p.chn = {12, 15, -2, 0x5};
    p.spd = 16;
    p.spnReadyTime = 17;
    p.shutReadyTime = 18;
    for (int i = 0; i < PERIPHERY_COUNT; i++)
        p.peri[i] = i % 3 == 0 ? ETriState::Yes : ETriState::No;
    p.filters[0] = TProfileFilter{"", 13, 800, 22, 50};
    p.filters[7] = TProfileFilter{"Last", 29, 3.3, 0, 0};
    p.tskChoose = ETriState::Yes;
    p.tasks[0] = TProfileTask{"Main", "air", 19, 14500, 1000};
    p.tasks[1] = TProfileTask{"Light", "helium", 20, 9000, 900};
    p.clmSys = COLLIMATOR_FILTERING_CHANGER;
    p.collimators[2] = TProfileCollimator{"Third", 3.4, 3.5, 0.6, 0.7, -0.8, 90};
    return p;
}

TEST(HardwareProfile, TravelsUnchangedThroughItsStoredForms) {
    const CTemporaryFolder folder;
    const THardwareProfile profile = FullProfile();

    EXPECT_EQ(UnpackHardwareProfile(PackHardwareProfile(profile)), profile);

    CSettings instrument(folder / "settings", std::string(DEVICES_REGISTRY_PATH) + "\\S-17");
    EXPECT_EQ(LoadProfileFromRegistry(instrument), std::nullopt);
    ASSERT_TRUE(SaveProfileToRegistry(instrument, profile));
    EXPECT_EQ(LoadProfileFromRegistry(instrument), profile);

    const auto path = folder / "A.spraxprofile";
    ASSERT_TRUE(SaveHardwareProfileFile(path, profile));
    const TResult<THardwareProfile> loaded = LoadHardwareProfileFile(path);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(*loaded, profile);
}

static CPropertyStore Tree(const THardwareProfile& profile) {
    CPropertyStore store;
    EXPECT_TRUE(store.Deserialize(PackHardwareProfile(profile).substr(15)));
    return store;
}

static std::string Packed(const CPropertyStore& tree) {
    return "Sprax Profile3\0"s + tree.Serialize();
}

template<class T>
static std::string Bytes(T value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

// What instruments and older programs look for.
TEST(HardwareProfile, StoredItems) {
    const std::string start = "Sprax Profile3\0"s + Bytes(int32_t{135}) + Bytes(int32_t{10}) + Bytes(int32_t{4}) +
                              "\\revision\0"s + Bytes(int32_t{327}) + Bytes(int32_t{7}) + Bytes(int32_t{64}) +
                              "\\model\0A\0 \0m\0"s;
    THardwareProfile profile = FullProfile();
    profile.revision = 1;
    EXPECT_EQ(PackHardwareProfile(profile).substr(0, start.size()), start);

    const CPropertyStore tree = Tree(profile);
    const std::pair<const char*, std::string> items[] = {
        {"\\changer", "\1"},
        {"\\lid", Bytes(2)},
        {"geo\\fltIn", Bytes(1.5)},
        {"dsp\\E1tK", Bytes(1.6e-5)},
        {"dsp\\minOptCR", Bytes(13050)},
        {"dsp\\maxOptCR", Bytes(15950)},
        {"dsp\\lowCR", Bytes(1000)},
        {"dsp\\minLightCR", Bytes(8100)},
        {"dsp\\maxLightCR", Bytes(9900)},
        {"wnd\\film", "U\0l\0t\0r\0a\0l\0e\0n\0e\0\0\0"s},
        {"cam\\warp.src2.Y", Bytes(4)},
        {"spn\\readyTime", Bytes(17)},
        {"peri\\gpstrk", Bytes(2)},
        {"f0\\descr", "\0\0"s},
        {"f7\\maAt", Bytes(29)},
        {"t1\\lowCR", Bytes(900)},
        {"c2\\spotRot", Bytes(90.0)},
    };
    for (const auto& [name, bytes] : items)
        EXPECT_EQ(tree.GetBinaryItem(name), bytes) << name;
    for (const char* name : {"outcam\\warp.dstW", "f1\\descr", "c0\\descr"})
        EXPECT_EQ(tree.GetBinaryItem(name), std::nullopt) << name;
}

TEST(HardwareProfile, CompletesWhatOtherWritersLeftOut) {
    CPropertyStore tree;
    tree.SetBinaryItem("\\changer", "\1");
    tree.SetBinaryItem("det\\detTh", Bytes(0.5));
    tree.SetBinaryItem("det\\wndTh", Bytes(25.4));
    tree.SetWideTextItem("t0\\title", "Main");
    tree.SetWideTextItem("t1\\title", "Light");
    tree.SetBinaryItem("t1\\optCR", Bytes(7000));
    tree.SetBinaryItem("dsp\\minOptCR", Bytes(13050));
    tree.SetBinaryItem("dsp\\maxOptCR", Bytes(15950));
    tree.SetBinaryItem("dsp\\lowCR", Bytes(500));
    tree.SetBinaryItem("f0\\maAt", Bytes(13));  // no description: no filter there
    tree.SetBinaryItem("tub\\maxU", Bytes(45)); // a whole number where a real one belongs
    tree.SetWideTextItem("\\model", "A model of 32 characters, too far");
    tree.SetWideTextItem("\\serial", "S");

    THardwareProfile expected;
    expected.serial = "S";
    expected.changer = true;
    expected.chn.pos = 8;
    expected.chn.readyTime = 2200;
    expected.det.detTh = 0.5;
    expected.det.detAt = 14;
    expected.det.wndTh = 25.4;
    expected.det.wndAt = 4;
    expected.tasks[0] = TProfileTask{.title = "Main", .optCR = 14500, .lowCR = 500};
    expected.tasks[1] = TProfileTask{.title = "Light", .optCR = 7000, .lowCR = 500};
    EXPECT_EQ(UnpackHardwareProfile(Packed(tree)), expected);
}

TEST(HardwareProfile, LongTextsAreCutSoThatTheyCanBeReadBack) {
    THardwareProfile profile = MakeBuiltInDefaultProfile();
    profile.model = std::string(40, 'm');
    profile.det.type = std::string(40, 'd');
    const auto read = UnpackHardwareProfile(PackHardwareProfile(profile));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->model, std::string(31, 'm'));
    EXPECT_EQ(read->det.type, std::string(15, 'd'));
}

TEST(HardwareProfile, RefusesCutAndForeignForms) {
    const std::string packed = PackHardwareProfile(FullProfile());
    for (size_t size = 0; size < packed.size(); size++)
        ASSERT_FALSE(UnpackHardwareProfile(packed.substr(0, size))) << size;
    EXPECT_TRUE(UnpackHardwareProfile(packed + "more"));
    EXPECT_FALSE(UnpackHardwareProfile("Sprax Profile2" + packed.substr(14)));

    const CTemporaryFolder folder;
    const auto load = [&](const std::string& content) {
        EXPECT_TRUE(ReplaceWholeFile(folder / "p", content));
        const TResult<THardwareProfile> profile = LoadHardwareProfileFile(folder / "p");
        return profile ? ERROR_NONE : profile.Error().code;
    };
    EXPECT_EQ(load(packed.substr(0, 100)), ERROR_DAMAGED);
    EXPECT_EQ(load(packed + std::string(PACKED_PROFILE_LIMIT, ' ')), ERROR_DAMAGED);
    EXPECT_EQ(LoadHardwareProfileFile(folder / "missing").Error().code, ERROR_FILE_MISSING);
}

// Whatever a damaged form still gives can be stored, shown and measured with.
TEST(HardwareProfile, SurvivesSpoiltBytes) {
    const std::string packed = PackHardwareProfile(FullProfile());
    std::mt19937 random(1);
    int read = 0;
    for (int i = 0; i < 10000; i++) {
        std::string spoilt = packed;
        for (int bytes = random() % 4; bytes >= 0; bytes--)
            spoilt[15 + random() % (spoilt.size() - 15)] = static_cast<char>(random());
        const auto profile = UnpackHardwareProfile(spoilt);
        if (!profile)
            continue;
        read++;
        PackHardwareProfile(*profile);
        FormatProfileDescription(*profile, true);
        for (int limit = 0; limit < 22; limit++)
            GetProfileLimit(*profile, static_cast<EProfileLimit>(limit));
    }
    EXPECT_GT(read, 1000);
}

TEST(DefaultProfile, IsTheFirstReadableFileOfItsFolder) {
    const CTemporaryFolder root;
    setenv("WYV_DATA_ROOT", root.Path().c_str(), 1);
    std::filesystem::create_directory(root / "DefaultProfile");
    EXPECT_EQ(LoadDefaultProfile(), MakeDefaultInstrument());
    THardwareProfile profile = MakeDefaultInstrument();
    profile.serial = "4711";
    EXPECT_TRUE(ReplaceWholeFile(root / "DefaultProfile/a.spraxprofile", "no profile"));
    EXPECT_TRUE(SaveHardwareProfileFile(root / "DefaultProfile/b.spraxprofile", profile));
    EXPECT_EQ(LoadDefaultProfile().serial, "4711");
    unsetenv("WYV_DATA_ROOT");
}
