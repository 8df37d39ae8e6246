#include "TestResources.h"

#include "support/DialogChecks.h"
#include "support/Windows.h"

#include "platform/ui/TextLabel.h"
#include "platform/ui/UpDown.h"

#include <QTreeWidget>

namespace {

class DialogStructureTest : public testing::Test {
  protected:
    DialogStructureTest() {
        m_dialog.SetText(IDC_NAME, "R&D steel");
        m_dialog.SetText(IDC_SECONDS, "30");
        m_dialog.SetText(IDC_VOLTAGE, "40");
        m_dialog.SetText(IDC_PATH, "/home/analyst/Measurements/2026/December/R&D/A very long name of a sample.wyv");
        for (const char* row : {"Iron|70.5", "Chromium|18.25", "Nickel|8.1"})
            new QTreeWidgetItem(m_dialog.Control<QTreeWidget>(IDC_LIST), QtText(row).split(u'|'));
        m_dialog.Place(IDC_PLOT, new QFrame)->setFrameShape(QFrame::Box);
        m_dialog.show();
    }

    QRect PlaceOf(const QWidget* widget) {
        for (int depth = 0; depth < 8; ++depth)
            QCoreApplication::sendPostedEvents();
        return {widget->mapTo(&m_dialog, QPoint()), widget->size()};
    }
    QRect PlaceOf(int id) { return PlaceOf(m_dialog.Control(id)); }

    QLabel* LabelWith(const char* text) {
        for (QLabel* label : m_dialog.findChildren<QLabel*>())
            if (label->text() == QtText(text))
                return label;
        return nullptr;
    }

    CTestApplication m_application{TestResources()};
    CDialog m_dialog{DIALOG_EVERYTHING};
};

} // namespace

TEST_F(DialogStructureTest, IsWholeAndAlignedAlsoAfterAChangeOfFont) {
    const QFont usual = QApplication::font();
    int formerWidth = 0;
    for (const int points : {9, 14}) {
        QApplication::setFont(QFont(usual.family(), points));
        const std::string name = "everything-" + std::to_string(points);
        EXPECT_EQ(PlaceOf(IDC_NAME).left(), PlaceOf(IDC_SECONDS).left());
        EXPECT_EQ(PlaceOf(IDC_NAME).left(), PlaceOf(IDC_LIMIT).left()) << "forms in two groups";
        EXPECT_EQ(PlaceOf(IDC_LIGHT_VOLTAGE).left(), PlaceOf(IDC_LIGHT_CURRENT).left());
        EXPECT_EQ(PlaceOf(IDC_PAGE_BUTTON).width(), PlaceOf(IDC_OTHER).width());
        EXPECT_GT(PlaceOf(IDC_SECONDS).width(), std::exchange(formerWidth, PlaceOf(IDC_SECONDS).width()));
        SavePicture(m_dialog, name);
        m_dialog.SetText(IDC_PATH, "Short.wyv");
        ExpectWhole(m_dialog, name);
    }
    QApplication::setFont(usual);
}

TEST_F(DialogStructureTest, ListsAndPlotsTakeTheSpareRoom) {
    const QRect list = PlaceOf(IDC_LIST);
    const QRect plot = PlaceOf(IDC_PLOT);
    const QRect seconds = PlaceOf(IDC_SECONDS);
    const QRect voltage = PlaceOf(IDC_VOLTAGE);
    m_dialog.resize(m_dialog.size() + QSize(0, 150));
    EXPECT_EQ(PlaceOf(IDC_LIST).height() + PlaceOf(IDC_PLOT).height(), list.height() + plot.height() + 150);
    EXPECT_EQ(PlaceOf(IDC_VOLTAGE), voltage);
    m_dialog.resize(m_dialog.size() + QSize(300, 0));
    EXPECT_GT(PlaceOf(IDC_LIST).width(), list.width());
    EXPECT_EQ(PlaceOf(IDC_SECONDS).size(), seconds.size());
    SavePicture(m_dialog, "everything-large");
}

TEST_F(DialogStructureTest, LabelsUnitsAndArrowsFollowTheirControls) {
    const std::vector<QWidget*> companions = {LabelWith("Time:"), LabelWith("s"), m_dialog.Control(IDC_SECONDS_ARROWS)};
    const int top = PlaceOf(IDC_SECONDS).top();
    const int nextTop = PlaceOf(IDC_MORE).top();
    for (const bool on : {false, true}) {
        m_dialog.Enable({IDC_SECONDS}, on);
        m_dialog.Show({IDC_SECONDS}, on);
        for (const QWidget* companion : companions) {
            EXPECT_EQ(companion->isEnabled(), on);
            EXPECT_EQ(companion->isVisible(), on);
        }
        EXPECT_EQ(PlaceOf(IDC_MORE).top(), on ? nextTop : top) << "a hidden row leaves no gap";
    }

    m_dialog.Show({IDC_SOURCE_ROW}, false);
    EXPECT_FALSE(LabelWith("File:")->isVisible());
    m_dialog.Enable({IDC_CURRENT}, false);
    EXPECT_TRUE(LabelWith("Current:")->isEnabled()) << "its row has another field";
    m_dialog.Enable({IDC_LIGHT_CURRENT}, false);
    EXPECT_FALSE(LabelWith("Current:")->isEnabled());

    m_dialog.Enable({IDC_LIMIT}, false); // while its group is off
    Click(m_dialog, IDC_LIMITS);
    EXPECT_TRUE(m_dialog.IsChecked(IDC_LIMITS));
    EXPECT_TRUE(LabelWith("Valid until:")->isEnabled());
    EXPECT_FALSE(LabelWith("Highest allowed content:")->isEnabled());

    m_dialog.Place(IDC_NAME, new QComboBox)->hide();
    EXPECT_FALSE(LabelWith("&Name:")->isVisible()) << "also a control of the dialog's own";
}

TEST_F(DialogStructureTest, AFixedDialogShrinksWithWhatIsHidden) {
    CDialog dialog(DIALOG_VALUES_BY_STRUCTURE);
    SavePicture(dialog, "values");
    const int height = dialog.height();
    dialog.Show({IDC_VOLTAGE}, false);
    EXPECT_TRUE(QTest::qWaitFor([&] { return dialog.height() < height; }));
    dialog.Show({IDC_VOLTAGE});
    EXPECT_TRUE(QTest::qWaitFor([&] { return dialog.height() == height; }));
}

TEST_F(DialogStructureTest, TextsSetAtRunTimeAreShownAsTheyAre) {
    const auto* path = m_dialog.Control<CTextLabel>(IDC_PATH);
    EXPECT_TRUE(path->ShownText().contains(u'…'));
    EXPECT_TRUE(path->ShownText().endsWith(QStringLiteral(".wyv")));
    for (const int id : {IDC_PATH, IDC_NOTE, IDC_AUTOMATIC, IDC_LIMITS}) {
        m_dialog.SetText(id, "R&D steel");
        EXPECT_EQ(m_dialog.GetText(id), "R&D steel");
    }
    EXPECT_EQ(path->ShownText(), QStringLiteral("R&D steel"));
    EXPECT_TRUE(m_dialog.Control<QAbstractButton>(IDC_AUTOMATIC)->shortcut().isEmpty());
    m_dialog.SetCaption(IDC_AUTOMATIC, "&Stop");
    EXPECT_EQ(m_dialog.Control<QAbstractButton>(IDC_AUTOMATIC)->shortcut(), QKeySequence(Qt::ALT | Qt::Key_S));
}

TEST_F(DialogStructureTest, FieldsHaveNamesAndStepByKeys) {
    EXPECT_EQ(m_dialog.Control(IDC_SECONDS)->accessibleName(), QStringLiteral("Time"));
    EXPECT_EQ(m_dialog.Control(IDC_LIGHT_CURRENT)->accessibleName(), QStringLiteral("Current"));
    EXPECT_EQ(m_dialog.Control(IDC_LIGHT_CURRENT)->accessibleDescription(), QStringLiteral("Light elements"));
    m_dialog.Control<CUpDown>(IDC_SECONDS_ARROWS)->SetRange(1, 32);
    for (const auto& [key, text] :
         {std::pair{Qt::Key_Up, "31"}, {Qt::Key_Up, "32"}, {Qt::Key_Up, "32"}, {Qt::Key_Down, "31"}}) {
        QTest::keyClick(m_dialog.Control(IDC_SECONDS), key);
        EXPECT_EQ(m_dialog.GetText(IDC_SECONDS), text);
    }
}

TEST_F(DialogStructureTest, TheFocusNeverBeginsAtAButtonThatDoesSomething) {
    CDialog dialog(DIALOG_VALUES_BY_STRUCTURE);
    dialog.Enable({IDC_NAME, IDC_SECONDS, IDC_AUTOMATIC, IDC_FIRST, IDC_SECOND, IDC_OTHER, IDC_CHOICE, IDC_COMMENT},
                  false);
    dialog.SetReadOnly(IDC_VOLTAGE, true);
    dialog.show();
    EXPECT_EQ(dialog.focusWidget(), dialog.Control(IDOK));
}
