#pragma once

#include "support/TestApplication.h"

#include "platform/ui/Dialog.h"

#include <QApplication>
#include <QLabel>
#include <QPushButton>

#include <set>

// What holds for every dialog of a resource library, whatever the font of the machine: no text is cut, no control lies
// outside, no number stands twice.
inline void ExpectSoundDialogs(const CResourceLibrary& library) {
    const CTestApplication application(library);
    const QFont usual = QApplication::font();
    for (const int points : {7, 9, 10, 18}) {
        QFont font = usual;
        font.setPointSize(points);
        QApplication::setFont(font);
        for (const auto& [id, resource] : library.Dialogs()) {
            const CDialog dialog(id);
            for (const QWidget* widget : dialog.findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly)) {
                const std::string where = "dialog " + std::to_string(id) + ", control " +
                                          widget->objectName().toStdString() + ", " + std::to_string(points) +
                                          " points";
                EXPECT_TRUE(dialog.rect().contains(widget->geometry()) || widget->size().isEmpty()) << where;
                const auto* label = qobject_cast<const QLabel*>(widget);
                if (!label && !qobject_cast<const QAbstractButton*>(widget))
                    continue;
                const QString text = widget->property("text").toString();
                const QSize needed = label && label->wordWrap()
                                         ? QSize(0, label->heightForWidth(label->width()))
                                         : widget->fontMetrics().size(Qt::TextShowMnemonic, text);
                EXPECT_GE(widget->width(), needed.width()) << where << ": " << text.toStdString();
                EXPECT_GE(widget->height(), needed.height()) << where << ": " << text.toStdString();
            }
        }
    }
    QApplication::setFont(usual);

    for (const auto& [id, resource] : library.Dialogs()) {
        std::set<int> numbers;
        for (const TControlResource& control : resource->controls)
            EXPECT_TRUE(control.id == -1 || numbers.insert(control.id).second) << id << ": " << control.id;
    }
}
