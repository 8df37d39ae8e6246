#include "services/ui/StartStopButton.h"

#include "platform/ui/CommandRouter.h"
#include "resources/WyvRes.h"
#include "services/CommandIds.h"
#include "support/TestApplication.h"

#include <QMouseEvent>

TEST(StartStopButton, StopsExactlyWhileAMeasurementRuns) {
    const CTestApplication application(WyvRes());
    bool isRunning = false;
    CCommandTarget measurement;
    measurement.OnCommand(
        ID_MEASURE_START, [&] { isRunning = true; }, [&] { return !isRunning; });
    measurement.OnCommand(
        ID_MEASURE_STOP, [&] { isRunning = false; }, [&] { return isRunning; });
    QWidget window;
    CCommandRouter commands(window, [&] { return std::vector{&measurement}; });
    CStartStopButton button(commands);

    for (const bool expected : {true, false, true}) {
        button.click();
        commands.Update();
        EXPECT_EQ(isRunning, expected);
        EXPECT_EQ(button.objectName().toInt(), expected ? ID_MEASURE_STOP : ID_MEASURE_START);
    }

    // A double click stops, and starts nothing.
    const QPointF middle = button.rect().center();
    for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease, QEvent::MouseButtonDblClick,
                                    QEvent::MouseButtonRelease}) {
        QMouseEvent event(type, middle, middle, Qt::LeftButton, {}, {});
        QCoreApplication::sendEvent(&button, &event);
        commands.Update();
    }
    EXPECT_FALSE(isRunning);
}
