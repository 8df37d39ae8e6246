#include "common/ui/ClipboardText.h"
#include "common/ui/ComboLists.h"
#include "common/ui/StyledText.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QTest>
#include <gtest/gtest.h>

TEST(ComboLists, OnlyPiecesThatAreEndedBecomeRows) {
    for (const auto& [text, rows] : {std::pair{"fixed|auto|", 2}, {"fixed||auto", 1}, {"fixed", 0}, {"", 0}}) {
        QComboBox box;
        FillComboFromList(text, '|', box);
        EXPECT_EQ(box.count(), rows) << text;
        EXPECT_EQ(box.itemText(0).toStdString(), rows ? "fixed" : "");
    }
}

TEST(ClipboardText, APictureIsNoText) {
    QGuiApplication::clipboard()->setImage(QImage(2, 2, QImage::Format_RGB32));
    EXPECT_EQ(GetClipboardText(), std::nullopt);
    QGuiApplication::clipboard()->setText(QStringLiteral("µ\t1\r\n"));
    EXPECT_EQ(GetClipboardText(), "µ\t1\r\n");
}

TEST(StyledText, ChangesOnlyWhatIsGiven) {
    QLabel label;
    const QFont usual = label.font();
    ApplyStyledStatic(label, {.textColor = 0x0000C0});
    EXPECT_EQ(label.font(), usual);
    ApplyStyledStatic(label, {.size = -1050, .flags = TEXT_BOLD});
    EXPECT_EQ(label.font().pointSizeF(), 10.5);
    EXPECT_EQ(label.font().family(), usual.family());
    EXPECT_TRUE(label.font().bold());
    EXPECT_EQ(label.palette().color(label.foregroundRole()), QColor(0xC0, 0, 0));
}
