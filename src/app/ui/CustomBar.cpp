#include "app/ui/CustomBar.h"

#include "app/Ids.h"
#include "document/WyvDoc.h"
#include "platform/ui/FrameWindow.h"
#include "platform/ui/QtText.h"
#include "services/CommandIds.h"
#include "services/ui/StartStopButton.h"

#include <QLabel>
#include <QProgressBar>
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
    for (const TAlias& alias : ALIASES) {
        frame.OnCommand(
            alias.button, [&frame, alias] { frame.Commands().Send(alias.command); },
            [&frame, alias] { return frame.Commands().State(alias.command); });
        // What the program has to say of the command is said at this button.
        widgetForAction(FindAction(alias.button))->setObjectName(QString::number(alias.command));
    }
}

static QWidget* WithLabel(QLabel* label, QWidget* control) {
    auto* column = new QWidget;
    auto* layout = new QVBoxLayout(column);
    layout->setAlignment(Qt::AlignVCenter);
    layout->addWidget(label);
    layout->addWidget(control);
    column->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
    return column;
}

void CCustomBar::AddMeasuringControls(QWidget* productBox) {
    m_progress = new QProgressBar;
    m_progress->setFont(productBox->font());
    m_progress->setFixedWidth(4 * ICON_SIZE.width());
    m_remaining = new QLabel;

    auto* startAndStop = new CStartStopButton(m_frame.Commands());
    startAndStop->setAutoRaise(true);
    startAndStop->setIconSize(iconSize());
    startAndStop->setToolButtonStyle(toolButtonStyle());
    startAndStop->setMinimumWidth(2 * ICON_SIZE.width());

    QAction* first = actions().front();
    insertWidget(first, WithLabel(new QLabel(productBox->accessibleName()), productBox));
    insertWidget(first, startAndStop);
    insertWidget(first, WithLabel(m_remaining, m_progress));
    insertSeparator(first);
    ShowProgress(nullptr);
}

void CCustomBar::ShowProgress(const CWyvDoc* document) {
    const TAcquisitionStatus status = document ? document->Incoming().Status() : TAcquisitionStatus();
    m_progress->setValue(status.progress);
    m_progress->setEnabled(status.isProgressValid);
    m_remaining->setText(QtText(SafeFormat(LoadText(IDS_TIME_LEFT), status.remainingTime)));
}
