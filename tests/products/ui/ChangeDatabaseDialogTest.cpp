#include "products/ui/ChangeDatabaseDialog.h"

#include "products/Ids.h"
#include "products/TestWorkplace.h"
#include "resources/WyvRes.h"
#include "support/TestApplication.h"
#include "support/Windows.h"
#include "xraydata/ReferenceDatabaseTest.h"

#include <QPushButton>
#include <QTest>

namespace fs = std::filesystem;

class ChangeDatabaseDialogTest : public testing::Test {
  protected:
    ChangeDatabaseDialogTest() {
        setenv("WYV_DATA_ROOT", m_application.Folder().Path().c_str(), 1);
        fs::create_directories(databases);
        MakeReferenceFile(databases / "Default.mdb");
        MakeReferenceFile(databases / "Brass.mdb");
        session.emplace(workplace, m_application.Questions(), m_application.Settings());
    }
    ~ChangeDatabaseDialogTest() override { unsetenv("WYV_DATA_ROOT"); }

    CTestApplication m_application{WyvRes()};
    const fs::path databases = m_application.Folder() / "DB";
    CPlainWorkplace workplace;
    std::optional<CProductSession> session;
};

TEST_F(ChangeDatabaseDialogTest, ProposesTheDatabaseOfThatNameAndEndsWithOneThatWorks) {
    CChangeDatabaseDialog dialog(nullptr, *session, "Brass", "/former/computer/Brass.mdb");
    dialog.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
    EXPECT_EQ(dialog.GetText(IDC_CHANGE_DATABASE_PROPOSED), "Brass.mdb");
    SavePicture(dialog, "change-database");

    dialog.SetText(IDC_CHANGE_DATABASE_PATH, (databases / "Missing.mdb").string());
    dialog.FocusOn(IDC_CHANGE_DATABASE_PATH);
    EXPECT_TRUE(dialog.IsChecked(IDC_CHANGE_DATABASE_USE_OTHER));
    dialog.Control<QPushButton>(IDC_CHANGE_DATABASE_USE_CHOSEN)->click();
    EXPECT_EQ(m_application.Questions().told.size(), 1u);
    EXPECT_TRUE(dialog.isVisible());

    dialog.SetChecked(IDC_CHANGE_DATABASE_USE_PROPOSED, true);
    dialog.Control<QPushButton>(IDC_CHANGE_DATABASE_USE_CHOSEN)->click();
    EXPECT_EQ(dialog.result(), IDOK);
    EXPECT_EQ(dialog.GetDatabase(), databases / "Brass.mdb");
}

TEST_F(ChangeDatabaseDialogTest, TheFormerDatabaseCanBeMended) {
    ASSERT_TRUE(ReplaceWholeFile(databases / "Steel.mdb", "damaged"));
    CChangeDatabaseDialog dialog(nullptr, *session, "Steel", databases / "Steel.mdb");
    dialog.show();
    EXPECT_EQ(dialog.GetText(IDC_CHANGE_DATABASE_PROPOSED), "Default.mdb");
    dialog.Control<QPushButton>(IDC_CHANGE_DATABASE_KEEP_FORMER)->click();
    EXPECT_TRUE(dialog.isVisible());
    fs::remove(databases / "Steel.mdb");
    MakeReferenceFile(databases / "Steel.mdb");
    dialog.Control<QPushButton>(IDC_CHANGE_DATABASE_KEEP_FORMER)->click();
    EXPECT_EQ(dialog.result(), IDOK);
    EXPECT_EQ(dialog.GetDatabase(), databases / "Steel.mdb");
}

TEST_F(ChangeDatabaseDialogTest, NobodyHasToGiveUpACalibration) {
    CChangeDatabaseDialog dialog(nullptr, *session, "Steel", databases / "Steel.mdb");
    dialog.show();
    dialog.Control<QPushButton>(IDCANCEL)->click();
    EXPECT_FALSE(dialog.isVisible());
    EXPECT_EQ(dialog.result(), IDCANCEL);
}
