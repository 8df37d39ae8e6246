#include "TestResources.h"

#include "platform/ui/Dialog.h"

#include <QAbstractButton>
#include <QApplication>
#include <QLabel>
#include <gtest/gtest.h>

// No text is cut, whatever the font of the machine.
TEST(Dialog, TextsFitTheirControls) {
    SetCurrentResources(TestResources());
    const QFont usual = QApplication::font();
    for (const int points : {7, 9, 10, 18}) {
        QFont font = usual;
        font.setPointSize(points);
        QApplication::setFont(font);
        for (const auto& [id, resource] : CurrentResources().Dialogs()) {
            const CDialog dialog(id);
            for (const QWidget* widget : dialog.findChildren<QWidget*>()) {
                const QString text = widget->property("text").toString();
                if (!qobject_cast<const QLabel*>(widget) && !qobject_cast<const QAbstractButton*>(widget))
                    continue;
                const QSize needed = widget->fontMetrics().size(Qt::TextShowMnemonic, text);
                EXPECT_GE(widget->width(), needed.width()) << id << " " << text.toStdString() << " " << points;
                EXPECT_GE(widget->height(), needed.height()) << id << " " << text.toStdString() << " " << points;
                EXPECT_LE(widget->geometry().right(), dialog.width()) << id << " " << text.toStdString();
            }
        }
    }
    QApplication::setFont(usual);
}
