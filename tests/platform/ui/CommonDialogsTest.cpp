#include "TestResources.h"

#include "support/TestApplication.h"

#include "platform/Files.h"
#include "platform/ui/NoticeDialogs.h"
#include "platform/ui/QtText.h"
#include "platform/ui/SafeFileDialog.h"

#include <QComboBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QTest>
#include <QTimer>

// Runs as soon as the next modal window is there.
template<class T>
static void WithNextDialog(std::function<void(T&)> action) {
    QTimer::singleShot(0, [action] {
        auto* dialog = dynamic_cast<T*>(QApplication::activeModalWidget());
        ASSERT_TRUE(dialog);
        action(*dialog);
    });
}

TEST(DoNotShowAgain, RemembersTheAnswer) {
    CTestApplication application(TestResources());
    const auto run = [](int answer, bool tick, bool rememberCancel) {
        CDoNotShowAgainDialog dialog(nullptr, DIALOG_NOTICE, {0, {"Message"}}, "key", rememberCancel);
        bool shown = false;
        QTimer::singleShot(0, &dialog, [&] {
            shown = true;
            dialog.SetChecked(IDC_DO_NOT_SHOW_AGAIN, tick);
            dialog.EndDialog(answer);
        });
        const int result = dialog.DoModal();
        return std::pair(result, shown);
    };
    CSettings& settings = application.Settings();
    EXPECT_EQ(run(IDCANCEL, true, false), std::pair(2, true));
    EXPECT_TRUE(settings.ValueNames("DoNotShowAgain").empty()) << "a Cancel that is not to be remembered";
    EXPECT_EQ(run(IDOK, false, false), std::pair(1, true));
    EXPECT_EQ(settings.GetInt("DoNotShowAgain", "show: key"), 1);
    EXPECT_FALSE(settings.HasValue("Properties", "Show All Messages"));
    EXPECT_EQ(run(IDOK, true, false), std::pair(1, true));
    EXPECT_EQ(run(IDCANCEL, false, false), std::pair(1, false));
    EXPECT_EQ(settings.GetInt("Properties", "Show All Messages", 1), 0);

    ResetDoNotShowAgainMessages();
    EXPECT_EQ(run(IDCANCEL, true, true), std::pair(2, true));
    EXPECT_EQ(run(IDOK, false, true), std::pair(2, false));
}

TEST(DoNotShowAgain, EnterAgreesOnlyToWhatIsHarmless) {
    const CTestApplication application(TestResources());
    for (const auto& [message, answer] :
         {std::pair{TMessageText{0, {"Delete it?"}}, IDCANCEL}, {Harmless({0, {"Print it?"}}), IDOK}}) {
        CDoNotShowAgainDialog dialog(nullptr, DIALOG_NOTICE, message, "key", false);
        QTimer::singleShot(0, &dialog, [&dialog] { QTest::keyClick(&dialog, Qt::Key_Return); });
        EXPECT_EQ(dialog.DoModal(), answer);
    }
}

TEST(DoNotShowAgain, ALongMessageIsWhole) {
    const CTestApplication application(TestResources());
    std::string message;
    for (int i = 0; i < 40; ++i)
        message += "many words ";
    CDoNotShowAgainDialog dialog(nullptr, DIALOG_NOTICE, {0, {message}}, "key", false);
    dialog.show();
    const QWidget* label = dialog.Control(IDC_DO_NOT_SHOW_MESSAGE);
    EXPECT_GE(label->height(), label->heightForWidth(label->width()));
    EXPECT_GT(dialog.Control(IDC_DO_NOT_SHOW_AGAIN)->y(), label->geometry().bottom());
    EXPECT_TRUE(dialog.rect().contains(dialog.Control(IDOK)->geometry()));
}

TEST(SafeFileDialog, FiltersAreTranslated) {
    EXPECT_EQ(NameFilters("Бази (*.db)|*.db|Both|*.wyv;*.wyl|All files (*.*)|*.*||"),
              (QStringList{QStringLiteral("Бази (*.db)"), QStringLiteral("Both (*.wyv *.wyl)"),
                           QStringLiteral("All files (*)")}));
    EXPECT_TRUE(NameFilters("").isEmpty());
}

TEST(SafeFileDialog, GivesWhatTheUserChose) {
    const CTestApplication application(TestResources());
    const std::filesystem::path folder = application.Folder().Path();
    ASSERT_TRUE(ReplaceWholeFile(folder / "old.txt", "").IsOk());

    CSafeFileDialog save(EFileDialog::Save, "*.txt", "proposed", "Text|*.txt|All|*.*||", nullptr);
    save.SetFolder(folder);
    save.SetFilterIndex(2);
    WithNextDialog<QFileDialog>([](QFileDialog& dialog) {
        auto* name = dialog.findChild<QLineEdit*>();
        EXPECT_EQ(name->text(), QStringLiteral("proposed"));
        name->setText(QStringLiteral("new"));
        QTest::keyClick(name, Qt::Key_Return);
    });
    EXPECT_EQ(save.DoModal(), IDOK);
    EXPECT_EQ(save.GetPathName(), folder / "new.txt");
    EXPECT_EQ(save.GetFilterIndex(), 2);

    // The extension is that of the kind chosen now, or the last time.
    for (const int filter : {1, 2}) {
        CSafeFileDialog picture(EFileDialog::Save, "jpg", folder / "picture", "JPEG|*.jpg|PNG|*.png||", nullptr);
        picture.SetFilterIndex(filter);
        WithNextDialog<QFileDialog>([filter](QFileDialog& dialog) {
            if (filter == 1)
                QTest::keyClick(dialog.findChild<QComboBox*>(QStringLiteral("fileTypeCombo")), Qt::Key_Down);
            QTest::keyClick(dialog.findChild<QLineEdit*>(), Qt::Key_Return);
        });
        EXPECT_EQ(picture.DoModal(), IDOK);
        EXPECT_EQ(picture.GetPathName(), folder / "picture.png");
    }

    // A name with a folder that does not exist is left out; the dialog opens all the same.
    CSafeFileDialog open(EFileDialog::Open, "txt", "/no/such/folder/x.txt", "Text|*.txt||", nullptr);
    WithNextDialog<QFileDialog>([](QFileDialog& dialog) {
        EXPECT_EQ(dialog.findChild<QLineEdit*>()->text(), QString());
        dialog.reject();
    });
    EXPECT_EQ(open.DoModal(), IDCANCEL);
    EXPECT_TRUE(open.GetPathName().empty());
}

TEST(SafeFileDialog, DoesNotBeginWhereTheProgramWasStarted) {
    const CTestApplication application(TestResources());
    const QString started = QDir::currentPath();
    const QString folder = QtText(application.Folder().Path().string());
    QFileDialog().setDirectory(folder); // where the toolkit begins from now on
    QDir::setCurrent(folder);
    WithNextDialog<QFileDialog>([](QFileDialog& dialog) {
        EXPECT_EQ(dialog.directory(), QDir::home());
        dialog.reject();
    });
    CSafeFileDialog(EFileDialog::Open, "txt", "", "Text|*.txt||", nullptr).DoModal();
    QDir::setCurrent(started);
}

TEST(BrowseForFolder, BeginsWhereTheUserWas) {
    const CTestApplication application(TestResources());
    const std::filesystem::path folder = application.Folder().Path();
    std::filesystem::create_directory(folder / "inner");
    WithNextDialog<QFileDialog>([&](QFileDialog& dialog) {
        EXPECT_EQ(dialog.directory().path().toStdString(), folder);
        dialog.findChild<QLineEdit*>()->setText(QStringLiteral("inner"));
        QTest::keyClick(dialog.findChild<QLineEdit*>(), Qt::Key_Return);
    });
    EXPECT_EQ(BrowseForFolder(nullptr, folder, "Folder"), folder / "inner");
    WithNextDialog<QFileDialog>([](QFileDialog& dialog) { dialog.reject(); });
    EXPECT_FALSE(BrowseForFolder(nullptr, folder, "Folder"));
}
