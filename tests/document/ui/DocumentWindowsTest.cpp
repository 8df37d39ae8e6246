#include "../DocumentFixture.h"
#include "support/Windows.h"

#include "document/ui/CompareBar.h"
#include "document/ui/DocumentCommands.h"
#include "platform/ui/CommandRouter.h"
#include "platform/ui/FrameWindow.h"
#include "services/CommandIds.h"
#include "support/Controls.h"

#include <QBuffer>
#include <QClipboard>
#include <QFileDialog>
#include <QTreeWidget>

// The main window as far as these commands need it.
class DocumentWindows : public CDocumentTest {
  protected:
    DocumentWindows() {
        frame.AddCommandTarget(commands);
        frame.show();
    }

    bool Send(int command) { return frame.Commands().Send(command); }
    CCompareBar& Legend() { return *dynamic_cast<CCompareBar*>(frame.findChild<CDialog*>()); }
    QTreeWidget& List() { return *Legend().Control<QTreeWidget>(IDC_COMPARE_LIST); }

    void ClickRow(int row, Qt::KeyboardModifiers modifiers = {}) {
        QTest::mouseClick(List().viewport(), Qt::LeftButton, modifiers,
                          List().visualItemRect(List().topLevelItem(row)).center());
    }

    void ClickCheckBox(int row, Qt::KeyboardModifiers modifiers = {}) {
        const QRect place = List().visualItemRect(List().topLevelItem(row));
        const QPoint box = List().viewport()->mapTo(&Legend(), QPoint(place.left() + 10, place.center().y()));
        QTest::mouseClick(Legend().windowHandle(), Qt::LeftButton, modifiers, box);
    }

    // Like "1001", which the document must agree with.
    std::string Ticks() {
        std::string ticks;
        const CComparison& comparison = spectra.Active()->Comparison();
        for (int row = 0; row < List().topLevelItemCount(); ++row) {
            ticks += List().topLevelItem(row)->checkState(0) == Qt::Checked ? '1' : '0';
            EXPECT_EQ(ticks.back() == '1', comparison.IsDrawn(comparison.Entries().at(row)));
        }
        return ticks;
    }

    void ExpectFileDialog(const std::string& typed) { script.Expect<QFileDialog>(NameFile(typed)); }

    CFrameWindow frame{0};
    CDocumentCommands commands{spectra, frame};
    CDialogScript script;
};

static void EnterFactor(CDialog& dialog, int row, const char* text) {
    auto& list = *dialog.Control<QTreeWidget>(IDC_COMPARE_FACTORS);
    list.setCurrentItem(list.topLevelItem(row));
    QTest::keyClick(&list, Qt::Key_F2);
    QLineEdit* field = list.findChildren<QLineEdit*>().back();
    QTest::keyClicks(field, QtText(text));
    QTest::keyClick(field, Qt::Key_Return);
}

TEST_F(DocumentWindows, LegendAddsTicksAndRemovesSpectra) {
    for (const char* name : {"a.wyv", "b.wyv", "c.wyv"})
        WriteSpectrum(name);
    ASSERT_TRUE(app.Settings().SetText("Compare", "Last directory", (folder / "former.wyv").string()));
    EXPECT_TRUE(Send(ID_COMPARE_LEGEND) && Legend().isVisible());
    EXPECT_FALSE(Legend().Control(IDC_COMPARE_ADD)->isEnabled());
    CWyvDoc& document = *spectra.New();

    ExpectFileDialog(R"("a.wyv" "b.wyv" "c.wyv")");
    Click(Legend(), IDC_COMPARE_ADD);
    EXPECT_EQ(DisplayNames(document), (TNames{"Untitled1.wyv", "b.wyv", "c.wyv", "a.wyv"}));
    EXPECT_TRUE(document.HasSpectrum());
    EXPECT_EQ(Ticks(), "1111");
    EXPECT_TRUE(Send(ID_COMPARE_DISPLAY) && Send(ID_COMPARE_LEGEND));
    EXPECT_EQ(Ticks(), "1000");
    ClickCheckBox(3);
    EXPECT_EQ(Ticks(), "1001");
    EXPECT_EQ(frame.Commands().State(ID_COMPARE_DISPLAY).checked, true);
    ClickCheckBox(1, Qt::ControlModifier);
    EXPECT_EQ(Ticks(), "1111");
    ClickCheckBox(2);
    EXPECT_EQ(Ticks(), "1101");

    ClickRow(0);
    EXPECT_FALSE(Legend().Control(IDC_COMPARE_REMOVE)->isEnabled());
    QTest::keyClick(&List(), Qt::Key_Delete);
    ClickRow(1);
    QTest::keyClick(&List(), Qt::Key_Delete);
    EXPECT_EQ(DisplayNames(document), (TNames{"Untitled1.wyv", "c.wyv", "a.wyv"}));
    EXPECT_TRUE(List().selectedItems().empty());

    // The legend follows the active document, and the display.
    spectra.New();
    EXPECT_EQ(Ticks(), "1");
    spectra.Active()->DiscardAndClose();
    EXPECT_EQ(Ticks(), "101");
    EXPECT_TRUE(Send(ID_COMPARE_DISPLAY) && !Legend().isVisible());
    EXPECT_TRUE(Send(ID_COMPARE_DISPLAY) && Legend().isVisible());
    document.DiscardAndClose();
    EXPECT_EQ(List().topLevelItemCount(), 0);
    EXPECT_TRUE(spectra.New()->Comparison().IsDisplayOn());
}

TEST_F(DocumentWindows, LegendComesBackWhereItWas) {
    commands.ShowCompareLegend();
    Legend().setGeometry(100, 200, 350, 300);
    const QRect place = Legend().geometry();
    commands.SaveLegend();

    CFrameWindow nextFrame(0);
    CDocumentCommands next(spectra, nextFrame);
    next.RestoreLegend();
    EXPECT_TRUE(nextFrame.findChild<CDialog*>()->isVisible());
    EXPECT_EQ(nextFrame.findChild<CDialog*>()->geometry(), place);
}

TEST_F(DocumentWindows, CombinationIsMadeEditedAndSaved) {
    CWyvDoc& document = spectra.Add(PeakSpectrum(100, 1000));
    AddOverlay(document, "Steel 304.wyv", PeakSpectrum(100, 300));
    AddOverlay(document, "Steel 316.wyv");
    document.SetComparisonShown(true);

    script.Expect(IDD_COMPARE_PROPERTIES, [&](CDialog& dialog) {
        EnterFactor(dialog, 0, "1");
        EnterFactor(dialog, 1, "2x");
        Click(dialog, IDOK);
        QCoreApplication::processEvents();
        EXPECT_EQ(questions.told.at(0), IDS_NOT_A_NUMBER);
        QLineEdit* again = dialog.Control(IDC_COMPARE_FACTORS)->findChildren<QLineEdit*>().back();
        EXPECT_TRUE(again->isVisible() && again->text() == u"0");
        QTest::keyClicks(again, QStringLiteral("-2"));
        Type(dialog, IDC_COMPARE_NAME, "--");
        Click(dialog, IDOK);
        EXPECT_EQ(questions.told.at(1), IDS_COMPARE_NAME_MISSING);
        Type(dialog, IDC_COMPARE_NAME, "Difference");
        Choose(dialog, IDC_COMPARE_DRAW_MODE, 2);
        SavePicture(dialog, "compare-combination");
        Click(dialog, IDOK);
    });
    Click(Legend(), IDC_COMPARE_COMBINE);
    ASSERT_TRUE(document.Comparison().Current());
    EXPECT_EQ(document.Comparison().Current()->DrawMode, EDrawMode::Bars);
    SavePicture(Legend(), "compare-legend");

    ExpectFileDialog((folder / "difference").string());
    EXPECT_TRUE(Legend().Commands().Send(ID_COMPARE_SAVE));
    EXPECT_EQ(LoadSpectrumFile(folder / "difference.wyv")->spectrum.counts[100], 400u);

    // A file has no factors. The next measurement begins while its properties are open.
    ClickRow(1);
    EXPECT_FALSE(Legend().CommandState(ID_COMPARE_SAVE).enabled);
    script.Expect(IDD_COMPARE_PROPERTIES, [&](CDialog& dialog) {
        EXPECT_FALSE(dialog.Control(IDC_COMPARE_FACTORS)->isVisible());
        EXPECT_TRUE(dialog.windowTitle().endsWith(u"/Steel 304.wyv]"));
        SavePicture(dialog, "compare-file");
        document.ResetForAcquisition();
        Click(dialog, IDOK);
    });
    QTest::keyClick(&List(), Qt::Key_Return);
    EXPECT_EQ(questions.told.back(), IDS_SPECTRUM_GONE);
    EXPECT_EQ(Ticks(), "1");
}

static CImageData MakeSnapshot() {
    QImage image(640, 480, QImage::Format_RGB32);
    image.fill(QColor(Qt::darkYellow));
    QBuffer file;
    image.save(&file, "png");
    return {file.data().toStdString(), ".png", image.width(), image.height()};
}

TEST_F(DocumentWindows, CommentDialogEditsTheSample) {
    CWyvDoc& measured = spectra.Measure("Fe 68 Cr 17 Ni 12 Mo 3");
    measured.SetTitle("Flange 12.wyv");
    SetProperty(measured, &TDocumentProperties::sampleName, "Flange 12");
    SetProperty(measured, &TDocumentProperties::comment, "From the second delivery.\nGround before measuring.");
    SetProperty(measured, &TDocumentProperties::userFields, {{"Heat", "42"}, {"Operator", "Ann"}, {"Begun", "12:30"}});
    measured.Incoming().SetSurroundings(238.15, 298.15, {.flags = ATMOSPHERE_PRESSURE, .pressure = 99125});
    SetProperty(measured, &TDocumentProperties::snapshot, MakeSnapshot());
    CWyvDoc& document = Reopen(measured);

    script.Expect(IDD_SPECTRUM_COMMENT, [&](CDialog& dialog) {
        SavePicture(dialog, "spectrum-properties");
        EXPECT_EQ(dialog.GetText(IDC_COMMENT_FURTHER),
                  "Processor settings:\t1\nKind of spectrum:\t1\nAir pressure:\t99.125 kPa\n"
                  "Pulse processor:\t25.0 °C\nDetector:\t-35.0 °C");
        const std::string fields = dialog.GetText(IDC_COMMENT_USER_FIELDS);
        Type(dialog, IDC_COMMENT_SAMPLE_NAME, "Flange 13");
        Type(dialog, IDC_COMMENT_USER_FIELDS, "Größe: 7\nno colon\n" + fields);
        Click(dialog, IDOK);
        EXPECT_EQ(dialog.Control<QPlainTextEdit>(IDC_COMMENT_USER_FIELDS)->textCursor().selectedText(), u"no colon");
        EXPECT_FALSE(document.IsModified());

        Type(dialog, IDC_COMMENT_USER_FIELDS, fields + "5 \n");
        Type(dialog, IDC_COMMENT_ENERGY_1, "0.02");
        SetProperty(document, &TDocumentProperties::comment, "set by a run meanwhile");
        Click(dialog, IDC_COMMENT_SAVE_PICTURE);
        Click(dialog, IDOK);
    });
    ExpectFileDialog("flange");
    EXPECT_TRUE(Send(ID_SPECTRUM_PROPERTIES));
    EXPECT_EQ(document.GetProperties().sampleName, "Flange 13");
    EXPECT_EQ(document.GetProperties().comment, "set by a run meanwhile");
    EXPECT_EQ(document.GetProperties().userFields,
              (TUserFieldValues{{"Heat", "42"}, {"Operator", "Ann"}, {"Begun", "12:305"}}));
    EXPECT_EQ(document.GetSpectrum().calibration.energy.c1, 0.02);
    EXPECT_EQ(Content(folder / "flange.png"), document.GetProperties().snapshot.bytes);
}

TEST_F(DocumentWindows, CommentDialogCarriesACalibrationExactly) {
    TSpectrum odd = PeakSpectrum(1, 1, 0.1 / 7);
    odd.calibration.energy.c2 = 1.23456789e-7;
    odd.voltage = odd.current = 0;
    const CWyvDoc& source = *spectra.Open(WriteSpectrum("a.wyv", odd));
    QGuiApplication::clipboard()->clear();
    script.Expect(IDD_SPECTRUM_COMMENT, [&](CDialog& dialog) {
        SavePicture(dialog, "spectrum-properties-bare");
        EXPECT_EQ(ParseDouble(dialog.GetText(IDC_COMMENT_ENERGY_2)), 1.23457e-7);
        EXPECT_FALSE(dialog.Control(ID_PASTE_ENERGY_SCALE)->isEnabled());
        Click(dialog, ID_COPY_ENERGY_SCALE);
        EXPECT_TRUE(dialog.Control(ID_PASTE_ENERGY_SCALE)->isEnabled());
        Click(dialog, IDOK);
    });
    Send(ID_SPECTRUM_PROPERTIES);
    EXPECT_FALSE(source.IsModified() || Send(ID_EXPORT_SNAPSHOT));

    const CWyvDoc& target = *spectra.New();
    script.Expect(IDD_SPECTRUM_COMMENT, [&](CDialog& dialog) {
        Click(dialog, ID_PASTE_ENERGY_SCALE);
        Click(dialog, IDOK);
    });
    Send(ID_SPECTRUM_PROPERTIES);
    EXPECT_EQ(target.GetSpectrum().calibration, odd.calibration);
}

TEST_F(DocumentWindows, MarkedElementsAreClearedAfterAQuestion) {
    EXPECT_FALSE(Send(ID_CLEAR_ELEMENTS) || Send(ID_SAVE_SPECTRUM) || Send(ID_SPECTRUM_PROPERTIES));
    CWyvDoc& document = Reopen(spectra.Measure("Cu 60 Zn 40"));
    questions.answers = {{IDS_CLEAR_ELEMENTS_QUESTION, {EAnswer::No, EAnswer::Yes}}};
    EXPECT_TRUE(Send(ID_CLEAR_ELEMENTS) && !document.IsModified());
    EXPECT_TRUE(Send(ID_CLEAR_ELEMENTS) && document.IsModified());
    EXPECT_TRUE(app.Services().elementSelection.elements.empty());
    EXPECT_FALSE(Send(ID_CLEAR_ELEMENTS));
    EXPECT_TRUE(Send(ID_SAVE_SPECTRUM) && LoadSpectrumFile(folder / "document.wyv")->elements.empty());
}
