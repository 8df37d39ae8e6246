#include "services/AccessRights.h"

#include "services/Ids.h"
#include "support/FullDisk.h"
#include "support/Process.h"
#include "support/TestServices.h"

using enum EAccessRight;

class AccessRightsTest : public testing::Test {
  protected:
    // The next start of the program.
    CAccessRights& Start() {
        rights.emplace(application.Settings(), application.Questions(), passwords.Prompt());
        rights->Load();
        return *rights;
    }

    std::vector<EAccessRight> Granted() const {
        std::vector<EAccessRight> granted;
        std::ranges::copy_if(ACCESS_RIGHTS, back_inserter(granted), [&](auto r) { return rights->IsGranted(r); });
        return granted;
    }

    CTemporaryDataRoot root;
    CTestApplication application{WyvRes()};
    TScriptedPasswords passwords;
    std::optional<CAccessRights> rights;
};

TEST_F(AccessRightsTest, ANewInstallationAsksOnlyForTheMasterPasswordOfTheSettings) {
    Start();
    EXPECT_EQ(Granted(), (std::vector{Launch, Product, XrayDatabase, EnergyScale}));
    passwords.toType = {"", "quindo7"};
    EXPECT_TRUE(rights->CheckAccessRight(Master));
    EXPECT_EQ(passwords.prompts, std::vector<int>(2, IDS_ASK_FIRST_MASTER_PASSWORD));
    EXPECT_TRUE(application.Questions().told.empty());

    ASSERT_TRUE(application.Settings().SetText("Properties", "DefaultMasterPassword", "other"));
    Start().UnlockRights("quindo7");
    EXPECT_FALSE(rights->IsGranted(Master));
    rights->UnlockRights("other");
    EXPECT_TRUE(rights->IsGranted(Master));

    ASSERT_TRUE(rights->SetPasswords({"chief"}));
    rights->UnlockRights("other");
    EXPECT_FALSE(rights->IsGranted(Master));
}

TEST_F(AccessRightsTest, APasswordIsAskedOnceAndOpensEveryRightThatHasIt) {
    ASSERT_TRUE(Start().SetPasswords({"chief", "", "Alloy", "lines", "lines"}));
    EXPECT_EQ(Granted(), std::vector{Launch});
    const std::string file = *ReadWholeFile(GetRightsFilePath());
    EXPECT_EQ(file.size(), 7 * 32u);

    Start();
    EXPECT_EQ(Granted(), std::vector{Launch});
    passwords.toType = {"alloy", "lines"};
    EXPECT_FALSE(rights->CheckProductRight());
    EXPECT_EQ(Granted(), (std::vector{Launch, XrayDatabase, EnergyScale}));

    passwords = {.toType = {"Alloy"}};
    EXPECT_TRUE(rights->CheckProductRight());
    EXPECT_TRUE(rights->CheckProductRight());
    EXPECT_EQ(passwords.prompts, std::vector<int>{IDS_ASK_PRODUCT_PASSWORD});

    Start().UnlockRights("chief");
    EXPECT_EQ(Granted().size(), ACCESS_RIGHTS.size());

    ASSERT_TRUE(rights->SetPasswords({"chief", "", "Alloy", "lines", "lines"}));
    EXPECT_EQ(ReadWholeFile(GetRightsFilePath())->find(file.substr(0, 32)), std::string::npos) << "a new salt";
}

TEST_F(AccessRightsTest, NoSettingOutranksTheFile) {
    ASSERT_TRUE(Start().SetPasswords({"a", "a", "a", "a", "a"}));
    for (const int level : {-1, 0, 1, INT32_MAX}) {
        ASSERT_TRUE(application.Settings().SetInt("Properties", "Root", level));
        Start();
        EXPECT_TRUE(Granted().empty()) << level;
    }
}

// Whoever deletes the file in a shared folder must not open it for the others, whose settings know of no passwords.
TEST_F(AccessRightsTest, AFileThatIsSpoiltOrGoneUnlocksNothing) {
    ASSERT_TRUE(Start().SetPasswords({"chief", "start"}));
    ASSERT_TRUE(rights->SetPasswords({"chief", "", "Alloy"}));
    const std::filesystem::path path = GetRightsFilePath();
    const std::string file = *ReadWholeFile(path);
    const auto expectLocked = [&](int message) {
        application.Questions().told.clear();
        Start().UnlockRights("quindo7");
        EXPECT_EQ(Granted(), (std::vector{Launch, XrayDatabase, EnergyScale}));
        EXPECT_FALSE(rights->CheckProductRight());
        EXPECT_TRUE(passwords.prompts.empty());
        ASSERT_EQ(application.Questions().told.size(), 1u);
        EXPECT_EQ(application.Questions().told[0], message);
    };

    std::filesystem::remove(path);
    expectLocked(IDS_RIGHTS_FILE_MISSING);

    std::filesystem::remove(GetRightsMarkPath()); // made before there was one
    ASSERT_TRUE(ReplaceWholeFile(path, file + "rest"));
    EXPECT_TRUE(Start().IsGranted(Launch));

    std::filesystem::remove(path);
    expectLocked(IDS_RIGHTS_FILE_MISSING);

    const auto with = [&file](size_t offset, char byte) {
        return file.substr(0, offset) + byte + file.substr(offset + 1);
    };
    const std::string endless = with(5 * 32 + 11, '\x7F');
    const std::string wrongDigest = with(32, static_cast<char>(~file[32]));
    for (const std::string& spoilt : {file.substr(0, 10), file.substr(0, 5 * 32), endless, wrongDigest}) {
        ASSERT_TRUE(ReplaceWholeFile(path, spoilt));
        expectLocked(IDS_RIGHTS_FILE_UNREADABLE);
    }
    std::filesystem::remove(path);
    std::filesystem::create_directory(path);
    expectLocked(IDS_RIGHTS_FILE_UNREADABLE);

    std::filesystem::remove(path);
    ASSERT_TRUE(ReplaceWholeFile(GetRightsMarkPath(), "spoilt"));
    EXPECT_FALSE(Start().IsGranted(Launch));
}

// Whoever may not read it must not be told to delete it: it still serves the others.
TEST_F(AccessRightsTest, AFileThatThisUserMayNotReadIsNotCalledDamaged) {
    ASSERT_TRUE(Start().SetPasswords({"chief", "start"}));
    std::filesystem::permissions(GetRightsFilePath(), std::filesystem::perms::none);
    std::filesystem::permissions(root.Path(), std::filesystem::perms(0755));
    const int status = RunInProcess([&] {
        if (geteuid() == 0 && setuid(65534) != 0) // an administrator may read everything
            return false;
        const auto& told = application.Questions().told;
        return !Start().CheckAccessRight(Launch) && told.size() == 1 && told[0] == IDS_RIGHTS_FILE_REFUSED;
    });
    EXPECT_EQ(status, 0);
}

TEST_F(AccessRightsTest, PasswordsOfAFormerVersionMakeRoomForNewOnes) {
    const std::string former(5 * 32, '\x5A'); // a digest for each right
    const std::filesystem::path path = GetRightsFilePath();
    std::filesystem::create_directories(path.parent_path());
    ASSERT_TRUE(ReplaceWholeFile(path, former));
    for (int start = 0; start < 2; start++) {
        Start();
        EXPECT_EQ(Granted(), (std::vector{Launch, Product, XrayDatabase, EnergyScale}));
    }
    ASSERT_EQ(application.Questions().told.size(), 1u);
    EXPECT_EQ(application.Questions().told[0], IDS_FORMER_RIGHTS_FILE);
    EXPECT_EQ(*ReadWholeFile(path.string() + ".former"), former);
    rights->UnlockRights("quindo7");
    EXPECT_TRUE(rights->IsGranted(Master));
}

TEST_F(AccessRightsTest, AnotherFolderAsksForNoPasswordOfTheFirst) {
    ASSERT_TRUE(Start().SetPasswords({"chief", "start"}));
    const CTemporaryDataRoot other;
    EXPECT_TRUE(Start().IsGranted(Launch));
    passwords.toType = {"quindo7"};
    EXPECT_TRUE(rights->CheckAccessRight(Master));
}

TEST_F(AccessRightsTest, AFullDiskKeepsTheOldPasswords) {
    ASSERT_TRUE(Start().SetPasswords({"old"}));
    {
        const CFullDisk full(40);
        EXPECT_FALSE(rights->SetPasswords({"new", "", "new"}));
    }
    EXPECT_TRUE(rights->IsGranted(Product));
    rights->UnlockRights("new");
    EXPECT_FALSE(rights->IsGranted(Master));
    Start().UnlockRights("old");
    EXPECT_TRUE(rights->IsGranted(Master));
}
