#pragma once

#include "support/TestApplication.h"

#include "platform/ui/Dialog.h"

#include <QApplication>
#include <QLabel>
#include <QLayout>
#include <QPushButton>

#include <set>

// No text in the widget is cut, no control lies outside its parent, and none that a layout has placed on another.
inline void ExpectWhole(const QWidget& widget, const std::string& where) {
    std::vector<QRect> taken;
    for (const QWidget* child : widget.findChildren<QWidget*>(QString(), Qt::FindDirectChildrenOnly)) {
        if ((widget.layout() && child->isHidden()) || child->size().isEmpty() || child->isWindow())
            continue;
        const bool isOurs = child->objectName().toInt() != 0;
        const std::string what = where + ", control " + child->objectName().toStdString();
        EXPECT_TRUE(!isOurs || widget.rect().contains(child->geometry())) << what;
        for (const QRect& other : taken)
            EXPECT_FALSE(other.intersects(child->geometry())) << what;
        if (widget.layout() && widget.layout()->indexOf(child) >= 0)
            taken.push_back(child->geometry());
        ExpectWhole(*child, where);

        const auto* label = qobject_cast<const QLabel*>(child);
        const QString text = child->property("text").toString();
        if (!isOurs || text.isEmpty() || (!label && !qobject_cast<const QAbstractButton*>(child)))
            continue;
        const QSize needed = label && label->wordWrap() ? QSize(0, label->heightForWidth(label->width()))
                                                        : child->fontMetrics().size(Qt::TextShowMnemonic, text);
        const bool isPattern = label && text.contains(u'%'); // which the dialog fills
        EXPECT_TRUE(isPattern || child->width() >= needed.width()) << what << ": " << text.toStdString();
        EXPECT_GE(child->height(), needed.height()) << what << ": " << text.toStdString();
    }
}

inline void CollectControlIds(const TDialogPart& part, std::multiset<int>& ids) {
    ids.insert({part.control.id, part.arrows});
    for (const TDialogPart& inner : part.parts)
        CollectControlIds(inner, ids);
}

// What holds for every dialog of a resource library, whatever the font of the machine: it is whole, it fits a small
// screen, and no number stands twice.
inline void ExpectSoundDialogs(const CResourceLibrary& library) {
    static constexpr QSize ROOM(1366, 700); // without the title and the desktop's panel
    const CTestApplication application(library);
    const QFont usual = QApplication::font();
    for (const int points : {7, 9, 10, 14, 18}) {
        QFont font = usual;
        font.setPointSize(points);
        QApplication::setFont(font);
        for (const auto& [id, resource] : library.Dialogs()) {
            const std::string where = "dialog " + std::to_string(id) + " at " + std::to_string(points) + " points";
            CDialog dialog(id);
            dialog.resize(dialog.sizeHint());
            dialog.show();
            ExpectWhole(dialog, where);
            EXPECT_TRUE(points > 10 || dialog.size().boundedTo(ROOM) == dialog.size())
                << where << " is " << dialog.width() << " x " << dialog.height();
        }
    }
    QApplication::setFont(usual);

    for (const auto& [id, resource] : library.Dialogs()) {
        std::multiset<int> ids;
        CollectControlIds(resource->content, ids);
        for (const TControlResource& control : resource->controls)
            ids.insert(control.id);
        for (const int control : ids)
            EXPECT_TRUE(control <= 0 || ids.count(control) == 1) << "dialog " << id << ", control " << control;
    }
}
