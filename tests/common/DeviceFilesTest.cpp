#include "common/DeviceFiles.h"
#include "support/Handheld.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;
using TPaths = std::vector<std::string>;

static std::string Content(const std::filesystem::path& path) {
    const TResult<std::string> content = ReadWholeFile(path);
    return content ? *content : "(none)";
}

static int32_t ConnectError(std::chrono::milliseconds longest = 1500ms) {
    const TResult<CRapiConnection> device = CRapiConnection::Connect(longest);
    return device ? 0 : device.Error().code;
}

TEST(HandheldConnection, NeedsTheWholeLibraryAndADevice) {
    const int32_t noLibrary = 0x80070002, timeOut = 0x800705B4;
    EXPECT_EQ(ConnectError(), noLibrary);

    CTestHandheld handheld;
    handheld.Unplug();
    EXPECT_EQ(ConnectError(10ms), timeOut);
    handheld.Plug();
    EXPECT_EQ(ConnectError(), 0);

    std::string library = *ReadWholeFile(HANDHELD_STAND_IN);
    for (size_t place; (place = library.find("CeRapiInvoke")) != std::string::npos;)
        library[place] = 'X';
    const CTemporaryFolder folder;
    ASSERT_TRUE(ReplaceWholeFile(folder / "incomplete.so", library));
    setenv("WYV_RAPI_LIBRARY", (folder / "incomplete.so").c_str(), 1);
    EXPECT_EQ(ConnectError(), noLibrary);
}

class DeviceFiles : public testing::Test {
  protected:
    CTestHandheld handheld;
    CRapiConnection device = *CRapiConnection::Connect(1500ms);
    CTemporaryFolder folder;
    const std::string content = std::string(65536, 'a') + std::string(65536, 'b') + std::string(32768, 'c');
};

TEST_F(DeviceFiles, AreCopiedInPartsBothWays) {
    std::vector<uint64_t> steps;
    const TCopyProgress progress = [&steps](uint64_t done, uint64_t size) {
        steps.push_back(done);
        return size == 163840;
    };
    ASSERT_TRUE(ReplaceWholeFile(folder / "there", content));
    ASSERT_TRUE(device.CopyFileToDevice(folder / "there", "\\Дані.db", progress));
    EXPECT_EQ(Content(handheld.Local("\\Дані.db")), content);
    ASSERT_TRUE(device.CopyFileFromDevice("\\Дані.db", folder / "back", progress));
    EXPECT_EQ(Content(folder / "back"), content);
    EXPECT_EQ(steps, (std::vector<uint64_t>{65536, 131072, 163840, 65536, 131072, 163840}));

    handheld.WriteFile("\\empty", "");
    EXPECT_TRUE(device.CopyFileFromDevice("\\empty", folder / "back"));
    EXPECT_EQ(Content(folder / "back"), "");
}

// Neither a cancelled copy nor one that fails touches what was there, or leaves anything.
TEST_F(DeviceFiles, ReplaceGoodOnesOnlyWhenComplete) {
    ASSERT_TRUE(ReplaceWholeFile(folder / "new", content));
    ASSERT_TRUE(ReplaceWholeFile(folder / "old", "old"));
    handheld.WriteFile("\\new", content);
    handheld.WriteFile("\\old", "old");
    const TCopyProgress cancel = [](uint64_t, uint64_t) { return false; };
    EXPECT_EQ(device.CopyFileToDevice(folder / "new", "\\old", cancel).Error().code, 1223);
    EXPECT_EQ(device.CopyFileFromDevice("\\new", folder / "old", cancel).Error().code, 1223);
    EXPECT_EQ(device.CopyFileToDevice(folder / "missing", "\\old").Error().code, 2);
    EXPECT_EQ(device.CopyFileFromDevice("\\missing", folder / "old").Error().code, 2);
    EXPECT_EQ(device.CopyFileToDevice(folder / "new", "\\missing\\old").Error().code, 2);
    EXPECT_EQ(*device.FindFiles("\\"), (TPaths{"\\new", "\\old"}));

    const TCopyProgress unplug = [this](uint64_t, uint64_t) {
        handheld.Unplug();
        return true;
    };
    EXPECT_FALSE(device.CopyFileFromDevice("\\new", folder / "old", unplug));
    handheld.Plug();
    EXPECT_FALSE(device.CopyFileToDevice(folder / "new", "\\old", unplug));
    handheld.Plug();
    EXPECT_EQ(Content(handheld.Local("\\old")), "old");
    EXPECT_EQ(Content(folder / "old"), "old");
    EXPECT_FALSE(std::filesystem::exists(folder / "old.tmp"));
}

TEST_F(DeviceFiles, WhereverTheLinkBreaksAWholeFileStaysAndTheNextUploadTidiesUp) {
    ASSERT_TRUE(ReplaceWholeFile(folder / "new", "new"));
    for (int call = 1;; ++call) {
        SCOPED_TRACE(call);
        handheld.WriteFile("\\db", "old");
        handheld.FailAtCall(call);
        const bool isUploaded = device.CopyFileToDevice(folder / "new", "\\db").IsOk();
        const bool hasBroken = handheld.Device().calls >= call;
        handheld.FailAtCall(0);
        const bool isInPlace = std::filesystem::exists(handheld.Local("\\db"));
        EXPECT_EQ(Content(handheld.Local(isInPlace ? "\\db" : "\\db.replaced")), isUploaded ? "new" : "old");

        EXPECT_TRUE(device.CopyFileToDevice(folder / "new", "\\db"));
        EXPECT_EQ(*device.FindFiles("\\"), TPaths{"\\db"});
        if (!hasBroken)
            break;
    }
}

TEST_F(DeviceFiles, AreMoved) {
    handheld.WriteFile("\\new", "new");
    handheld.WriteFile("\\old", "old");
    EXPECT_EQ(device.MoveFile("\\new", "\\old", true).Error().code, 183);
    EXPECT_EQ(device.MoveFile("\\missing", "\\old", false).Error().code, 2);
    EXPECT_EQ(Content(handheld.Local("\\old")), "old");
    EXPECT_TRUE(device.MoveFile("\\new", "\\old", false));
    EXPECT_EQ(Content(handheld.Local("\\old")), "new");
    EXPECT_EQ(*device.FindFiles("\\"), (TPaths{"\\old"}));
}

TEST_F(DeviceFiles, AreFoundInFolders) {
    const std::string modes = device.GetSpecialFolderPath(CRapiConnection::APPLICATION_DATA, "") + "\\Modes";
    EXPECT_TRUE(device.CreateDirectory("\\Application Data"));
    EXPECT_TRUE(device.CreateDirectory(modes));
    EXPECT_EQ(device.CreateDirectory(modes).Error().code, ERROR_ALREADY_THERE);
    EXPECT_TRUE(device.CreateDirectory(modes + "\\sub.bmp"));
    handheld.WriteFile(modes + "\\Gold.bmp", "picture");
    handheld.WriteFile(modes + "\\settings.txt", "text");

    EXPECT_EQ(*device.FindFolders(modes), (TPaths{modes + "\\sub.bmp"}));
    EXPECT_EQ(device.FindFiles(modes + "\\")->size(), 2u);
    EXPECT_EQ(*device.FindFiles(modes + "\\missing"), TPaths());
    EXPECT_EQ(*device.ResolveWildcardPath(modes + "\\*.bmp"), modes + "\\Gold.bmp");
    EXPECT_EQ(*device.ResolveWildcardPath(modes + "\\*.txt2"), std::nullopt);
    EXPECT_EQ(*device.ResolveWildcardPath("\\missing"), "\\missing");

    EXPECT_EQ(device.RemoveDirectory(modes).Error().code, 145);
    EXPECT_TRUE(device.DeleteFile(modes + "\\gold.BMP"));
    EXPECT_TRUE(device.RemoveDirectory(modes + "\\sub.bmp"));
    EXPECT_EQ(*device.FindFiles(modes), (TPaths{modes + "\\settings.txt"}));
}

TEST_F(DeviceFiles, HaveSettingsBesideThem) {
    const std::string root = "Software\\Tornhale";
    CSettings registry = handheld.Registry();
    for (const char* name : {"\\Zinc", "\\Alloys"})
        ASSERT_TRUE(registry.SetInt(root + name, "Used", 1));
    ASSERT_TRUE(registry.SetText(root, "Dataset", "Золото"));
    ASSERT_TRUE(registry.SetText(root, "Long", std::string(5000, 'x')));
    ASSERT_TRUE(registry.SetInt(root, "Count", 3));

    const TResult<CRapiKey> same = device.CurrentUser().OpenKey("software\\tornhale");
    ASSERT_TRUE(same);
    EXPECT_EQ(*same->KeyNames(), (TPaths{"Zinc", "Alloys"}));
    EXPECT_EQ(*same->ValueNames(), (TPaths{"Dataset", "Long", "Count"}));
    EXPECT_EQ(*same->QueryString("Dataset"), "Золото");
    EXPECT_EQ(same->QueryString("Long")->value().size(), 5000u);
    EXPECT_EQ(*same->QueryString("Count"), std::nullopt);
    EXPECT_EQ(*same->QueryString("Missing"), std::nullopt);

    EXPECT_TRUE(same->DeleteKey("Zinc"));
    EXPECT_EQ(same->DeleteKey("Zinc").Error().code, 2);
    EXPECT_FALSE(*same->FindKey("Zinc"));
}

TEST_F(DeviceFiles, TellABrokenLinkFromWhatIsMissing) {
    handheld.WriteFile("\\a", "a");
    handheld.WriteFile("\\b", "b");
    CSettings registry = handheld.Registry();
    ASSERT_TRUE(registry.SetText("Software", "Text", "x") && registry.SetInt("Software\\Sub", "Number", 1));
    const CRapiKey key = *device.CurrentUser().OpenKey("Software");
    const std::function<bool()> searches[] = {
        [&] { return key.KeyNames().IsOk(); },         [&] { return key.ValueNames().IsOk(); },
        [&] { return key.FindKey("Sub").IsOk(); },     [&] { return key.QueryString("Text").IsOk(); },
        [&] { return device.FindFiles("\\").IsOk(); }, [&] { return device.ResolveWildcardPath("\\*").IsOk(); },
    };
    for (const auto& search : searches) {
        handheld.FailAtCall(0);
        EXPECT_TRUE(search());
        for (int call = handheld.Device().calls; call > 0; call--) {
            handheld.FailAtCall(call);
            EXPECT_FALSE(search()) << "search " << &search - searches << ", call " << call;
        }
    }
}

TEST_F(DeviceFiles, LieBesideAProgramThatAnswers) {
    EXPECT_EQ(device.Invoke("\\a.dll", "Execute", "").Error().code, 2);
    handheld.Device().program = [](const std::string& library, const std::string& function, std::string_view input) {
        return library + "|" + function + "|" + std::string(input);
    };
    const std::string input("a\0b", 3);
    EXPECT_EQ(*device.Invoke("\\a.dll", "Execute", input), "\\a.dll|Execute|" + input);
}
