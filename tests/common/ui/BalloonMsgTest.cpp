#include "support/TestApplication.h"

#include "common/Ids.h"
#include "common/ui/BalloonMsg.h"
#include "platform/ui/FrameWindow.h"

#include <QApplication>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStatusBar>
#include <QTest>
#include <QTreeWidget>

namespace {

enum { START = 1, RATE_FIELD, NO_CONTROL };
constexpr TTextResource TEXTS[] = {
    {START, "Start"}, {IDS_TITLE_ERROR, "Error"}, {IDS_TITLE_WARNING, "Note"}, {IDS_TITLE_INFORMATION, "Information"}};
constexpr int BUTTONS[] = {START};
constexpr TToolbarResource BARS[] = {{1, BUTTONS}};

class Balloon : public testing::Test {
  protected:
    Balloon() : application(Resources()), frame(1), field(new QLineEdit) {
        frame.AddToolBar(1, "Bar");
        frame.setCentralWidget(field);
        frame.resize(600, 400);
        frame.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&frame));
        field->setFocus();
    }

    static const CResourceLibrary& Resources() {
        static const CResourceLibrary library = [] {
            CResourceLibrary made;
            made.AddTexts(TEXTS);
            made.AddToolbars(BARS);
            return made;
        }();
        return library;
    }

    static const QWidget* Shown() {
        for (const QWidget* window : QApplication::topLevelWidgets())
            if (window->windowType() == Qt::ToolTip && window->isVisible())
                return window;
        return nullptr;
    }

    // Its texts, each with a full stop.
    static std::string ShownTexts() {
        std::string texts;
        if (const QWidget* balloon = Shown())
            for (const QLabel* label : balloon->findChildren<QLabel*>())
                if (label->pixmap().isNull())
                    texts += label->text().toStdString() + ".";
        return texts;
    }

    // Where the balloon points: its highest or its lowest line.
    static bool PointsAt(QPoint point) {
        const QRect place = Shown() ? Shown()->geometry() : QRect();
        return place.left() <= point.x() && point.x() <= place.right() &&
               (place.top() == point.y() || place.bottom() + 1 == point.y());
    }

    static QPoint MiddleOf(const QWidget& widget) { return widget.mapToGlobal(widget.rect().center()); }

    CTestApplication application;
    CFrameWindow frame;
    QLineEdit* field;
};

TEST_F(Balloon, FindsTheButtonOrControlOfACommand) {
    ShowBalloonForCommand(START, {0, {"Ready"}, EIcon::Information});
    const QWidget& button = *frame.FindCommandControl(START);
    EXPECT_TRUE(PointsAt(button.mapToGlobal(QPoint(button.rect().center().x(), button.rect().bottom()))))
        << "at its edge, so that it can be pressed";

    field->setObjectName(QString::number(RATE_FIELD));
    ShowBalloonForCommand(RATE_FIELD, {0, {"The rate"}, EIcon::Information});
    EXPECT_TRUE(PointsAt(MiddleOf(*field)));
    EXPECT_EQ(ShownTexts(), "The rate.") << "one at a time";

    ShowBalloonForCommand(NO_CONTROL, {0, {"Nowhere"}, EIcon::Information});
    EXPECT_TRUE(PointsAt(MiddleOf(frame)));
    ShowBalloonAtWindow(nullptr, {0, {""}});
    EXPECT_FALSE(Shown());
}

TEST_F(Balloon, AWarningStaysUntilItIsClosed) {
    const auto press = [this](Qt::Key key) {
        QCoreApplication::processEvents();
        QTest::keyClick(field, key);
        QCoreApplication::processEvents();
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        QCoreApplication::processEvents();
        return ShownTexts();
    };
    ShowBalloonForCommand(START, {0, {"Other instrument"}});
    ShowBalloonForCommand(RATE_FIELD, {0, {"Few counts"}});
    ShowBalloonForCommand(RATE_FIELD, {0, {"Fewer counts"}});
    ShowBalloonForCommand(NO_CONTROL, {0, {"Finished"}, EIcon::Information});
    EXPECT_EQ(press(Qt::Key_A), "Other instrument.");
    EXPECT_EQ(field->text(), QStringLiteral("a")) << "the key does its work";
    ShowControlError(*field, {0, {"Wrong"}});
    EXPECT_EQ(ShownTexts(), "Wrong.");
    EXPECT_EQ(press(Qt::Key_B), "Other instrument.") << "it comes back";
    EXPECT_EQ(press(Qt::Key_Escape), "Fewer counts.") << "the latest about one thing";
    QTest::mouseClick(const_cast<QWidget*>(Shown()), Qt::LeftButton);
    EXPECT_EQ(press(Qt::Key_Shift), "Finished.");
    EXPECT_EQ(press(Qt::Key_C), "");
    EXPECT_EQ(field->text(), QStringLiteral("abc"));

    ShowBalloonForCommand(START, {0, {"Doubtful"}});
    EXPECT_EQ(ShownTexts(), "Doubtful.");
    ShowBalloonForCommand(RATE_FIELD, {});
    EXPECT_EQ(ShownTexts(), "Doubtful.") << "something else was taken back";
    ShowBalloonForCommand(START, {0, {"Wrong"}});
    EXPECT_EQ(ShownTexts(), "Wrong.") << "it takes the place of what was said of the same thing";
    ShowBalloonForCommand(START, {});
    EXPECT_EQ(ShownTexts(), "");
}

TEST_F(Balloon, TakesItsTitleFromTheTextOrTheIcon) {
    const struct {
        const char* text;
        int title;
        EIcon icon;
        const char* shown;
    } cases[] = {
        {"One\n\n\nTwo", BALLOON_TITLE_FIRST_LINE, EIcon::None, "One.Two."},
        {"One", BALLOON_TITLE_FIRST_LINE, EIcon::Stop, "One."},
        {"One\n", BALLOON_TITLE_FIRST_LINE, EIcon::Stop, "One."},
        {"One", BALLOON_TITLE_BY_ICON, EIcon::Warning, "Note.One."},
        {"One", BALLOON_TITLE_BY_ICON, EIcon::None, "One."},
        {"One\nTwo", START, EIcon::Information, "Start.One\nTwo."},
        {"One & 100 %", 0, EIcon::Information, "One & 100 %."},
    };
    for (const auto& row : cases) {
        ShowBalloonAtWindow(field, {0, {row.text}, row.icon, row.title});
        EXPECT_EQ(ShownTexts(), row.shown);
    }
}

TEST_F(Balloon, GoesWithTheNextKeyOrClick) {
    const auto show = [this] {
        ShowBalloonAtWindow(field, {0, {"Text"}});
        QCoreApplication::processEvents();
    };
    show();
    QTest::keyClick(field, Qt::Key_Shift);
    EXPECT_TRUE(Shown());
    QTest::keyClick(field, Qt::Key_A);
    EXPECT_FALSE(Shown());
    EXPECT_EQ(field->text(), QStringLiteral("a"));

    int returns = 0;
    QObject::connect(field, &QLineEdit::returnPressed, [&] { returns++; });
    show();
    QTest::keyClick(field, Qt::Key_Return);
    EXPECT_FALSE(Shown());
    EXPECT_EQ(returns, 1) << "the key does its work";

    show();
    QTest::mouseClick(field, Qt::LeftButton);
    EXPECT_FALSE(Shown());
}

TEST_F(Balloon, EscapeClosesATipWithItsDialogButAWarningAlone) {
    QDialog dialog(&frame);
    dialog.show();
    EXPECT_TRUE(QTest::qWaitForWindowActive(&dialog));
    for (const EIcon icon : {EIcon::Warning, EIcon::Information}) {
        ShowBalloonAtWindow(&dialog, {0, {"Text"}, icon});
        QCoreApplication::processEvents();
        QTest::keyClick(dialog.windowHandle(), Qt::Key_Escape);
        EXPECT_FALSE(Shown());
        EXPECT_EQ(dialog.isVisible(), icon == EIcon::Warning);
    }
}

// The click takes the focus from a field, which finds its text wrong.
TEST_F(Balloon, OutlivesTheClickThatLedToIt) {
    auto* button = new QPushButton;
    frame.statusBar()->addWidget(button);
    QCoreApplication::processEvents();
    QObject::connect(field, &QLineEdit::editingFinished, [this] { ShowControlError(*field, {0, {"Wrong"}}); });
    QTest::keyClicks(field, QStringLiteral("x"));
    QTest::mouseClick(button, Qt::LeftButton);
    EXPECT_EQ(ShownTexts(), "Wrong.");
}

TEST_F(Balloon, ShowsWhichCellIsWrong) {
    auto* list = new QTreeWidget;
    frame.setCentralWidget(list);
    list->setColumnCount(2);
    auto* first = new QTreeWidgetItem(list, {QStringLiteral("Fe"), QStringLiteral("12")});
    auto* second = new QTreeWidgetItem(list, {QStringLiteral("Cu"), QStringLiteral("x")});
    list->setCurrentItem(first);
    QCoreApplication::processEvents();

    ShowListCellError(*list, *second, 1, {0, {"Please enter a number."}});
    EXPECT_EQ(list->selectedItems(), QList{second});
    EXPECT_TRUE(list->hasFocus());
    EXPECT_TRUE(PointsAt(list->viewport()->mapToGlobal(list->visualRect(list->model()->index(1, 1)).center())));
}

} // namespace
