#include "common/ui/ColorButton.h"
#include "common/Colors.h"

#include <QApplication>
#include <QTest>
#include <QToolButton>
#include <gtest/gtest.h>

namespace {

class ColorButton : public testing::Test {
  protected:
    ColorButton() {
        button.SetDefaultColor(QColor(1, 2, 3));
        QObject::connect(&button, &CColorButton::Selected, [this] { choices++; });
        button.show();
        EXPECT_TRUE(QTest::qWaitForWindowActive(&button));
    }

    // Opens the colours, presses the keys and tells the name of what has the focus.
    std::string Press(const std::vector<Qt::Key>& keys) {
        button.click();
        QWidget* popup = QApplication::activePopupWidget();
        for (const Qt::Key key : keys)
            QTest::keyClick(popup->focusWidget(), key);
        const auto* entry =
            QApplication::activePopupWidget() ? qobject_cast<QToolButton*>(popup->focusWidget()) : nullptr;
        const QString name = !entry ? QString() : entry->text().isEmpty() ? entry->toolTip() : entry->text();
        if (entry)
            QTest::keyClick(popup, Qt::Key_Escape);
        EXPECT_FALSE(QApplication::activePopupWidget());
        return name.toStdString();
    }

    CColorButton button;
    int choices = 0;
};

TEST_F(ColorButton, KeysLeadThroughAllColours) {
    button.SetColor(QColor(0, 0, 0));
    const struct {
        std::vector<Qt::Key> keys;
        const char* entry;
    } cases[] = {
        {{}, "Black"},
        {{Qt::Key_Right}, "Brown"},
        {{Qt::Key_Left}, "Automatic"},
        {{Qt::Key_Left, Qt::Key_Left}, "More Colors..."},
        {{Qt::Key_Left, Qt::Key_Left, Qt::Key_Up}, "White"},
        {{Qt::Key_Left, Qt::Key_Left, Qt::Key_Down}, "Automatic"},
        {{Qt::Key_Down, Qt::Key_Down}, "Red"},
        {{Qt::Key_Down, Qt::Key_Down, Qt::Key_Left}, "Grey - 40"},
        {{Qt::Key_Right, Qt::Key_Up}, "Automatic"},
        {{Qt::Key_Down, Qt::Key_Down, Qt::Key_Down, Qt::Key_Down, Qt::Key_Down}, "More Colors..."},
    };
    for (const auto& row : cases)
        EXPECT_EQ(Press(row.keys), row.entry);
    EXPECT_EQ(choices, 0);
    EXPECT_EQ(button.GetColor(), QColor(0, 0, 0));

    button.SetCustomText({});
    EXPECT_EQ(Press({Qt::Key_Left, Qt::Key_Left}), "White");
}

TEST_F(ColorButton, ReportsAChoice) {
    button.SetColor(QColor(255, 0, 0));
    Press({Qt::Key_Right, Qt::Key_Return});
    EXPECT_EQ(NumberOfColor(button.GetColor()), 0x5BADFF);
    EXPECT_EQ(choices, 1);
    Press({Qt::Key_Up, Qt::Key_Up, Qt::Key_Up, Qt::Key_Space});
    EXPECT_EQ(button.GetColor(), QColor(1, 2, 3));
    EXPECT_EQ(Press({}), "Automatic");

    button.SetColor(ColorFromNumber(NO_COLOR));
    EXPECT_EQ(Press({}), "More Colors...");
    EXPECT_EQ(NumberOfColor(button.GetColor()), NO_COLOR);
}

} // namespace
