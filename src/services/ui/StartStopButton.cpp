#include "services/ui/StartStopButton.h"

#include "platform/ui/CommandRouter.h"
#include "services/CommandIds.h"

#include <QAction>

CStartStopButton::CStartStopButton(CCommandRouter& commands, QWidget* parent) : QToolButton(parent) {
    setFocusPolicy(Qt::NoFocus); // the space bar pans the plot, and must never switch the tube on
    QAction* start = commands.Action(ID_MEASURE_START);
    QAction* stop = commands.Action(ID_MEASURE_STOP);
    const auto follow = [this, start, stop] { ShowCommand(stop->isEnabled() ? stop : start); };
    // A button drops all connections from an action that it gives up, so another object must listen.
    connect(stop, &QAction::enabledChanged, new QObject(this), follow);
    follow();
}

// The second half of a double click on Stop would switch the tube on again, and erase what has just been measured.
void CStartStopButton::mouseDoubleClickEvent(QMouseEvent*) {}

void CStartStopButton::ShowCommand(QAction* command) {
    removeAction(defaultAction());
    setDefaultAction(command);
    setObjectName(command->data().toString());
}
