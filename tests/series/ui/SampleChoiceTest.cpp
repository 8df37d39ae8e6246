#include "support/Controls.h"
#include "support/TestServices.h"
#include "support/Windows.h"

#include "series/Ids.h"
#include "series/ui/NextSampleDialog.h"
#include "series/ui/SampleChangerDialog.h"

#include <QClipboard>
#include <QTreeWidget>

class SampleChangerDialogTest : public testing::Test {
  protected:
    SampleChangerDialogTest() {
        THardwareProfile profile = app.Services().workplace.GetCurrentProfile();
        profile.chn = {.pos = 8, .unavail = 0b10};
        app.Services().workplace.SetCurrentProfile(profile);
        dialog.show();
    }

    TSampleChangerSetup Stored() {
        return LoadSampleChangerSettings(app.Services().workplace.GetCurrentProfile(), app.Settings());
    }
    // Opens the editor of the row's name, if it has one.
    QLineEdit* Edit(int row) {
        list.setCurrentItem(list.topLevelItem(row));
        QTest::keyClick(&list, Qt::Key_F2);
        return list.findChild<QLineEdit*>();
    }

    CTestServices app;
    CSampleChangerDialog dialog{nullptr, app};
    QTreeWidget& list = *dialog.Control<QTreeWidget>(IDC_SAMPLES_LIST);
};

TEST_F(SampleChangerDialogTest, PastedAndTypedNamesAreStoredWithTheirTicks) {
    list.topLevelItem(2)->setText(3, QStringLiteral("stays"));
    QApplication::clipboard()->setText(QStringLiteral("Ring 585\tfrom Monday's lot\nno room for it\nChain"));
    Click(dialog, IDC_SAMPLES_PASTE);
    EXPECT_FALSE(Edit(1));
    QLineEdit* field = Edit(7);
    ASSERT_TRUE(field);
    QTest::keyClicks(field, QStringLiteral("Coin"));
    QLineEdit* givenUp = Edit(3); // an empty position whose name is given up is not measured
    QTest::keyClicks(givenUp, QStringLiteral("Key"));
    QTest::keyClick(givenUp, Qt::Key_Escape);
    EXPECT_EQ(dialog.GetText(IDC_SAMPLES_COUNT), "Samples to measure: 3");
    Click(dialog, IDC_SAMPLES_SAVE);
    Type(dialog, IDC_SAMPLES_FOLDER, app.Folder().Path().string());
    Click(dialog, IDC_SAMPLES_PROCESS);
    SavePicture(dialog, "sample-changer");
    Click(dialog, IDC_SAMPLES_START);
    ASSERT_EQ(dialog.result(), IDOK);

    std::string samples;
    for (const TSampleChangerPosition& position : Stored().positions)
        if (position.occupied)
            samples += SafeFormat("%d %s/%s;", position.index + 1, position.name, position.comment);
    EXPECT_EQ(samples, "1 Ring 585/from Monday's lot;3 Chain/stays;8 Coin/;");
    EXPECT_TRUE(Stored().Run.Save);
    EXPECT_FALSE(app.ActiveProduct().Settings().GetFlag(ESetting::ProcessAfterAcq));
}

TEST_F(SampleChangerDialogTest, CancelAsksBeforeItLosesTypedNames) {
    app.Questions().answers = {{IDS_ASK_KEEP_SAMPLES, {EAnswer::Cancel, EAnswer::Yes, EAnswer::No}}};
    list.topLevelItem(0)->setText(3, QStringLiteral("only a comment"));
    list.topLevelItem(2)->setText(2, QStringLiteral("Ring"));
    Click(dialog, IDCANCEL);
    EXPECT_TRUE(dialog.isVisible());
    Click(dialog, IDCANCEL);
    EXPECT_FALSE(dialog.isVisible());

    for (const char* typed : {"Chain", "Ring"}) { // the second one changes nothing, and is not asked about
        CSampleChangerDialog next(nullptr, app);
        next.show();
        const QTreeWidget& samples = ListOf(next, IDC_SAMPLES_LIST);
        EXPECT_EQ(samples.topLevelItem(0)->text(3), u"only a comment");
        EXPECT_EQ(samples.topLevelItem(2)->text(2), u"Ring");
        samples.topLevelItem(2)->setText(2, QString::fromUtf8(typed));
        Click(next, IDCANCEL);
    }
    EXPECT_EQ(app.Questions().asked.size(), 3u);
}

TEST_F(SampleChangerDialogTest, NeedsASampleAndAFolderThatExists) {
    Click(dialog, IDC_SAMPLES_START);
    EXPECT_TRUE(dialog.isVisible());
    Click(dialog, IDC_SAMPLES_ALL);
    Click(dialog, IDC_SAMPLES_SAVE);
    Type(dialog, IDC_SAMPLES_FOLDER, (app.Folder() / "gone").string());
    Click(dialog, IDC_SAMPLES_START);
    EXPECT_TRUE(dialog.isVisible());
    EXPECT_EQ(Stored().MakeRun().samples.size(), 0u);

    // Nothing may be closed that is neither saved nor analysed.
    Click(dialog, IDC_SAMPLES_CLOSE);
    Click(dialog, IDC_SAMPLES_SAVE);
    Click(dialog, IDC_SAMPLES_PROCESS);
    Type(dialog, IDC_CHANGER_TEMPLATE, "Lot %s/%p");
    Click(dialog, IDC_CHANGER_APPLY_TEMPLATE);
    Click(dialog, IDC_SAMPLES_START);
    EXPECT_EQ(Stored().MakeRun().samples.size(), 7u);
    EXPECT_EQ(Stored().positions[2].name, "Lot 001/03");
    EXPECT_FALSE(Stored().Run.Close);
}

TEST(NextSampleDialog, StepsOverMeasuredSamples) {
    CTestServices app;
    TSampleRun list;
    for (const char* name : {"Ring 585", "2", "3", "Chain", "Coin"})
        list.Add(name, "");
    list.samples[1].state = list.samples[2].state = ESampleState::Measured;
    size_t index = 0;
    CDialogScript script;
    script.Expect(IDD_NEXT_SAMPLE, [](CDialog& dialog) {
        SavePicture(dialog, "next-sample");
        Click(dialog, IDC_NEXT_SAMPLE_NEXT);
        EXPECT_EQ(dialog.GetText(IDC_NEXT_SAMPLE_NAME), "Chain");
        Click(dialog, IDC_NEXT_SAMPLE_PREVIOUS);
        EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog));
        QTest::keyClick(dialog.Control(IDOK), Qt::Key_Left);
        Click(dialog, IDOK);
    });
    script.Expect(IDD_NEXT_SAMPLE, IDCANCEL).Expect(IDD_NEXT_SAMPLE, IDC_NEXT_SAMPLE_STOP);
    for (const ENextSample choice : {ENextSample::Chosen, ENextSample::Cancelled, ENextSample::SeriesOver})
        EXPECT_EQ(CChooseNextSampleToMeasureDialog(nullptr, list, index).Run(), choice);
    EXPECT_EQ(index, 4u);
}
