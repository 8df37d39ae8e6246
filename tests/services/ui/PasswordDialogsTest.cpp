#include "services/ui/PasswordDialogs.h"

#include "services/Ids.h"
#include "support/FullDisk.h"
#include "support/TestServices.h"
#include "support/Windows.h"

class PasswordEditorTest : public testing::Test {
  protected:
    PasswordEditorTest() { editor.show(); }

    void Click(int id) { ::Click(editor, id); }
    // The field that is refused, or 0.
    int PressOk() {
        Click(IDOK);
        return editor.isVisible() ? editor.focusWidget()->objectName().toInt() : 0;
    }

    CTestServices test;
    CAccessRights& rights = test.Services().rights;
    CEditPswdDialog editor{test, nullptr};
};

TEST_F(PasswordEditorTest, HiddenPasswordsMustBeTypedTwiceAndExactlyAlike) {
    EXPECT_EQ(editor.Control<QLineEdit>(IDC_PASSWORDS_MASTER_TYPED)->echoMode(), QLineEdit::Password);
    editor.SetText(IDC_PASSWORDS_MASTER_TYPED, "Chief");
    editor.SetText(IDC_PASSWORDS_MASTER_AGAIN, "chief");
    EXPECT_EQ(PressOk(), IDC_PASSWORDS_MASTER_AGAIN);

    editor.SetText(IDC_PASSWORDS_MASTER_AGAIN, "Chief");
    Click(IDC_PASSWORDS_PRODUCT);
    EXPECT_EQ(PressOk(), IDC_PASSWORDS_PRODUCT_TYPED);
    SavePicture(editor, "passwords");
    EXPECT_FALSE(std::filesystem::exists(GetRightsFilePath()));

    Click(IDC_PASSWORDS_SHOW);
    EXPECT_FALSE(editor.Control(IDC_PASSWORDS_PRODUCT_AGAIN)->isEnabled());
    editor.SetText(IDC_PASSWORDS_PRODUCT_TYPED, "alloy");
    editor.SetText(IDC_PASSWORDS_ENERGY_SCALE_TYPED, "not ticked");
    EXPECT_EQ(PressOk(), 0);
    EXPECT_EQ(test.Settings().GetInt("Properties", "ShowPasswords"), 1);

    rights.Load();
    EXPECT_TRUE(rights.IsGranted(EAccessRight::EnergyScale));
    test.Passwords().toType = {"alloy"};
    EXPECT_TRUE(rights.CheckProductRight());
    EXPECT_EQ(test.Passwords().prompts.size(), 1u);
}

TEST_F(PasswordEditorTest, AFullDiskKeepsItOpenAndTheOldPasswords) {
    ASSERT_TRUE(rights.SetPasswords({"old"}));
    Click(IDC_PASSWORDS_SHOW);
    editor.SetText(IDC_PASSWORDS_MASTER_TYPED, "new");
    {
        const CFullDisk full(40);
        Click(IDOK);
    }
    EXPECT_TRUE(editor.isVisible());
    ASSERT_EQ(test.Questions().told.size(), 1u);
    EXPECT_EQ(test.Questions().told[0], IDS_RIGHTS_FILE_NOT_SAVED);
    rights.Load();
    rights.UnlockRights("old");
    EXPECT_TRUE(rights.IsGranted(EAccessRight::Master));
}

TEST_F(PasswordEditorTest, TheMasterPasswordIsAskedEveryTime) {
    rights.SetRightGranted(EAccessRight::Master, true);
    EditPasswords(test, nullptr);
    EXPECT_EQ(test.Passwords().prompts, std::vector<int>{IDS_ASK_FIRST_MASTER_PASSWORD});

    ASSERT_TRUE(rights.SetPasswords({"chief"}));
    rights.UnlockRights("chief");
    EditPasswords(test, nullptr);
    EXPECT_EQ(test.Passwords().prompts.back(), IDS_ASK_MASTER_PASSWORD);
}

TEST_F(PasswordEditorTest, WithoutAMasterPasswordNobodyIsAskedForOne) {
    ASSERT_TRUE(rights.SetPasswords({}));
    CDialogScript script;
    script.Expect(IDD_EDIT_PASSWORDS, [](CDialog& dialog) { ::Click(dialog, IDCANCEL); });
    EditPasswords(test, nullptr);
    EXPECT_TRUE(test.Passwords().prompts.empty());
}

TEST(PasswordPrompt, GivesWhatWasTypedUnlessCancelled) {
    const CTestApplication application(WyvRes());
    for (const int button : {IDOK, IDCANCEL}) {
        const auto prompted = button == IDOK ? EPasswordPrompt::First : EPasswordPrompt::AfterWrongPassword;
        CDialogScript script;
        script.Expect(IDD_PASSWORD, [button](CDialog& prompt) {
            EXPECT_EQ(prompt.Control(IDC_PASSWORD_WRONG)->isHidden(), button == IDOK);
            EXPECT_EQ(prompt.GetText(IDC_PASSWORD_PROMPT), LoadText(IDS_ASK_LAUNCH_PASSWORD));
            Type(prompt, IDC_PASSWORD_TYPED, " pass ");
            SavePicture(prompt, "password");
            Click(prompt, button);
        });
        EXPECT_EQ(AskPassword(IDS_ASK_LAUNCH_PASSWORD, prompted).value_or("none"), button == IDOK ? " pass " : "none");
    }
}
