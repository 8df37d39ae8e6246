#include "app/ui/CustomBar.h"

#include "app/Ids.h"
#include "platform/ui/FrameWindow.h"
#include "platform/ui/QtText.h"
#include "services/CommandIds.h"
#include "services/ui/StartStopButton.h"

#include <QLabel>
#include <QVBoxLayout>

namespace {

constexpr QSize ICON_SIZE = {40, 40};

struct TAlias {
    int button;
    int command;
};

constexpr TAlias ALIASES[] = {
    {ID_OPERATOR_AUTOMATIC, ID_ANALYSE_AUTOMATICALLY},
    {ID_OPERATOR_MARKED_ELEMENTS, ID_ANALYSE_MARKED_ELEMENTS},
    {ID_OPERATOR_BY_CALIBRATION, ID_ANALYSE_BY_CALIBRATION},
    {ID_OPERATOR_PERIODIC_TABLE, ID_PERIODIC_TABLE},
    {ID_OPERATOR_ADJUST, ID_ADJUST_COEFFICIENTS},
    {ID_OPERATOR_SAVE, ID_SAVE_SPECTRUM},
};

} // namespace

CCustomBar::CCustomBar(CFrameWindow& frame)
    : CToolBarEx(frame.Commands(), *CurrentResources().Toolbar(IDR_OPERATOR_PANEL), &frame), m_frame(frame) {
    setWindowTitle(QtText(LoadText(IDS_OPERATOR_PANEL)));
    setIconSize(ICON_SIZE);
    setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
    for (const TAlias& alias : ALIASES)
        frame.OnCommand(
            alias.button, [&frame, alias] { frame.Commands().Send(alias.command); },
            [&frame, alias] { return frame.Commands().State(alias.command); });
}

void CCustomBar::AddMeasuringControls(QWidget* productBox) {
    auto* product = new QWidget;
    auto* layout = new QVBoxLayout(product);
    layout->setAlignment(Qt::AlignVCenter);
    layout->addWidget(new QLabel(productBox->accessibleName()));
    layout->addWidget(productBox);
    product->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);

    auto* startAndStop = new CStartStopButton(m_frame.Commands());
    startAndStop->setAutoRaise(true);
    startAndStop->setIconSize(iconSize());
    startAndStop->setToolButtonStyle(toolButtonStyle());
    startAndStop->setMinimumWidth(2 * ICON_SIZE.width());

    QAction* first = actions().front();
    insertWidget(first, product);
    insertWidget(first, startAndStop);
    insertSeparator(first);
}
