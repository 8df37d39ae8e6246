#pragma once

#include "platform/Resources.h"

#include <QToolBar>

class CCommandRouter;

// A toolbar of numbered commands. Its number is its name in a saved layout of the window.
class CToolBarEx : public QToolBar {
    Q_OBJECT

  public:
    CToolBarEx(CCommandRouter& commands, const TToolbarResource& resource, QWidget* parent = nullptr);

    // Puts a control where a command's button is: tables keep places for combo boxes this way.
    void Place(int command, QWidget* control);
    // The button of a command or the control placed there; null when there is none to be seen.
    QWidget* FindControl(int command) const;

  protected:
    QAction* FindAction(int command) const;
};
