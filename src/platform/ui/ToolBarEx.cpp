#include "platform/ui/ToolBarEx.h"

#include "platform/ui/CommandRouter.h"

#include <QAction>

CToolBarEx::CToolBarEx(CCommandRouter& commands, const TToolbarResource& resource, QWidget* parent) : QToolBar(parent) {
    setObjectName(QString::number(resource.id));
    for (const int command : resource.commands) {
        if (command)
            addAction(commands.Action(command));
        else
            addSeparator();
    }
}

QAction* CToolBarEx::FindAction(int command) const {
    for (QAction* action : actions())
        if (action->data().toInt() == command)
            return action;
    return nullptr;
}

void CToolBarEx::Place(int command, QWidget* control) {
    QAction* place = FindAction(command);
    QAction* placed = insertWidget(place, control);
    placed->setData(command);
    removeAction(place);
}

QWidget* CToolBarEx::FindControl(int command) const {
    QAction* action = FindAction(command);
    QWidget* control = action ? widgetForAction(action) : nullptr;
    return control && control->isVisible() ? control : nullptr;
}
