#pragma once

#include "../../support/Controls.h"

#include "options/Ids.h"
#include "options/ui/SAPrefsDialog.h"

inline CSAPrefsSubDlg& PageOf(const CSAPrefsDialog& dialog, int id) {
    int index = 0;
    while (dialog.GetPage(index)->Id() != id)
        ++index;
    return static_cast<CSAPrefsSubDlg&>(*dialog.GetPage(index));
}

// The user clicks the title of a page in the tree. The page is shown then, unless the former one refuses to be left.
inline void ClickTitle(CSAPrefsDialog& dialog, int page) {
    auto* tree = dialog.Control<QTreeWidget>(IDC_OPTIONS_TREE);
    tree->setCurrentItem(tree->findItems(QtText(PageOf(dialog, page).GetTitle()), Qt::MatchExactly).at(0));
    QCoreApplication::sendPostedEvents(&dialog, QEvent::MetaCall);
}

inline CSAPrefsSubDlg& Visit(CSAPrefsDialog& dialog, int page) {
    ClickTitle(dialog, page);
    EXPECT_EQ(dialog.GetCurrentPageId(), page);
    return PageOf(dialog, page);
}
