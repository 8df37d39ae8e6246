#pragma once

#include "support/TestApplication.h"

#include "platform/ui/Dialog.h"
#include "platform/ui/QtText.h"

#include <QApplication>
#include <QLabel>
#include <QLayout>
#include <QPushButton>
#include <QTest>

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

// The Tab key reaches everything in the dialog that takes input, and brings it into view. Arrows do the rest among
// radio buttons.
inline void ExpectKeysReachAll(CDialog& dialog, const std::string& where) {
    std::set<const QWidget*> reached;
    for (QWidget* focus = dialog.focusWidget(); focus && reached.insert(focus).second; focus = dialog.focusWidget()) {
        EXPECT_FALSE(focus->visibleRegion().isEmpty())
            << where << ", control " << focus->objectName().toStdString() << " has the focus out of sight";
        for (int section = 0; section < 3 && dialog.focusWidget() == focus; ++section) // a date has three
            QTest::keyClick(focus, Qt::Key_Tab);
    }
    for (const QWidget* control : dialog.findChildren<QWidget*>()) {
        const bool takesInput = control->objectName().toInt() != 0 && control->isVisible() && control->isEnabled() &&
                                control->focusPolicy() & Qt::TabFocus && !control->focusProxy();
        EXPECT_TRUE(!takesInput || reached.contains(control))
            << where << ", no key reaches control " << control->objectName().toStdString();
    }
}

// The access keys of the menu bar also work in the main window's panes and floating windows, where they would take
// those of the controls.
inline void ExpectOwnAccessKeys(const CResourceLibrary& library, std::initializer_list<int> menuBars,
                                std::set<int> panes) {
    const CTestApplication application(library);
    std::set<QKeySequence> taken;
    for (const int menuBar : menuBars)
        for (const TMenuItem& menu : library.Menu(menuBar)->items)
            taken.insert(QKeySequence::mnemonic(QtText(menu.text)));
    for (const auto& [id, resource] : library.Dialogs()) {
        if (!HasStyle(resource->style, EStyle::Tool) && !panes.contains(id))
            continue;
        const CDialog dialog(id);
        for (const QWidget* control : dialog.findChildren<QWidget*>()) {
            const QString text = control->property("text").toString();
            const QKeySequence key = QKeySequence::mnemonic(text);
            EXPECT_TRUE(key.isEmpty() || !taken.contains(key))
                << "dialog " << id << ": \"" << text.toStdString() << "\" opens a menu of the main window";
        }
    }
}

// What holds for every dialog of a resource library, whatever the font of the machine: it is whole, it fits a small
// screen, the keyboard alone is enough, and no number stands twice.
inline void ExpectSoundDialogs(const CResourceLibrary& library) {
    static constexpr QSize ROOM(1366, 768);
    static constexpr int USUAL_TITLE = 68; // with the desktop's panel
    const CTestApplication application(library);
    const QFont usual = QApplication::font();
    for (const int points : {7, 9, 10, 15, 18}) {
        QFont font = usual;
        font.setPointSize(points);
        QApplication::setFont(font);
        for (const auto& [id, resource] : library.Dialogs()) {
            const std::string where = "dialog " + std::to_string(id) + " at " + std::to_string(points) + " points";
            CDialog dialog(id);
            dialog.show();
            ExpectWhole(dialog, where);
            const int title = points > 10 ? dialog.fontMetrics().height() : USUAL_TITLE;
            const bool fits = dialog.width() <= ROOM.width() && dialog.height() + title <= ROOM.height();
            EXPECT_TRUE(fits || HasStyle(resource->style, EStyle::Child)) // a pane has what its window gives it
                << where << " is " << dialog.width() << " x " << dialog.height();
            ExpectKeysReachAll(dialog, where);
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
