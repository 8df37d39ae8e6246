#pragma once

#include "support/Windows.h"

#include "periodic/Ids.h"
#include "periodic/ui/PeriodicTable.h"

#include <QFileDialog>
#include <QLabel>
#include <QTreeWidget>

// A step of a CDialogScript: the user toggles these elements in the periodic table and closes it.
inline std::function<void(CPeriodicTable&)> Toggle(TElementList elements) {
    return [elements](CPeriodicTable& table) {
        for (const int32_t number : elements)
            table.SetElementSelected(number, !table.IsElementSelected(number));
        Click(table, IDOK);
    };
}

// A step of a CDialogScript: the user names this file in a file dialog.
inline std::function<void(QFileDialog&)> NameFile(std::filesystem::path file) {
    return [file](QFileDialog& dialog) {
        dialog.findChild<QTreeView*>()->clearSelection();
        dialog.findChild<QLineEdit*>()->setText(QtText(file.string()));
        static_cast<QDialog&>(dialog).accept();
    };
}

// Types into a cell of a list that is edited in place, and leaves the field open.
inline void TypeIntoCell(QTreeWidget& list, int row, const char* text) {
    list.setCurrentItem(list.topLevelItem(row));
    QTest::keyClick(&list, Qt::Key_F2);
    const QList<QLineEdit*> fields = list.findChildren<QLineEdit*>();
    ASSERT_FALSE(fields.empty());
    fields.back()->setText(QtText(text));
}

// The text of the balloon that is shown; empty when there is none.
inline std::string BalloonText() {
    std::string text;
    for (const QWidget* window : QApplication::topLevelWidgets())
        if (window->windowType() == Qt::ToolTip && window->isVisible())
            for (const QLabel* label : window->findChildren<QLabel*>())
                text += label->text().toStdString();
    return text;
}
