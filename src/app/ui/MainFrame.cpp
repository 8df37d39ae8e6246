#include "app/ui/MainFrame.h"

#include "app/Ids.h"
#include "app/ProgramActions.h"
#include "app/ui/BarLayout.h"
#include "app/ui/CustomBar.h"
#include "app/ui/ProductBox.h"
#include "common/Ids.h"
#include "common/UserSettings.h"
#include "document/WyvDoc.h"
#include "platform/ui/Application.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"
#include "platform/ui/WindowPlacement.h"
#include "products/ProductSession.h"
#include "services/Changes.h"
#include "services/CommandIds.h"
#include "services/ProgramWorkplace.h"
#include "services/Services.h"

#include <QAbstractEventDispatcher>
#include <QApplication>
#include <QDockWidget>
#include <QLabel>
#include <QLayout>
#include <QMenuBar>
#include <QScreen>
#include <QStatusBar>

#include <cmath>

namespace {

constexpr const char* PLACE = "Main window";

constexpr QSize ICON_SIZE = {24, 24};

struct TButtonBar {
    int id;
    int title;
    int command;
    bool beginsRow = false;
};

constexpr TButtonBar BUTTON_BARS[] = {
    {IDR_MAIN_BAR, IDS_MAIN_BAR, ID_VIEW_MAIN_BAR},
    {IDR_DISPLAY_BAR, IDS_DISPLAY_BAR, ID_VIEW_DISPLAY_BAR},
    {IDR_PRODUCT_BAR, IDS_PRODUCT_BAR, ID_VIEW_PRODUCT_BAR, true},
    {IDR_ANALYSIS_BAR, IDS_ANALYSIS_BAR, ID_VIEW_ANALYSIS_BAR},
    {IDR_MOUSE_BAR, IDS_MOUSE_BAR, ID_VIEW_MOUSE_BAR},
};

} // namespace

CMainFrame::CMainFrame(const TServices& services)
    : CMdiFrameWindow(services.workplace.GetLaunchMode() == ELaunchMode::Operator ? IDR_OPERATOR_FRAME
                                                                                  : IDR_MAIN_FRAME),
      m_services(services), m_productBox(new CProductBox(services)),
      m_instrumentPane(AddPane(IDC_PANE_INSTRUMENT, 125)), m_activityPane(AddPane(IDC_PANE_ACTIVITY, 200)),
      m_elementsPane(AddPane(IDC_PANE_ELEMENTS, 190)) {
    setWindowIcon(LoadIcon(IDB_PROGRAM));
    if (services.workplace.GetLaunchMode() == ELaunchMode::Normal)
        RemoveHomeMenuItems();
    CreateBars();
    ShowActivity(LoadText(IDS_ACTIVITY_STARTING));
    // The symbols of the elements come from the reference database.
    for (const auto signal : {&CChanges::Products, &CChanges::Processing})
        connect(&services.changes, signal, this, [this] { m_shownElements.reset(); });

    // The commands rest under a modal dialog, but a measurement goes on, and a run opens other spectra.
    connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::aboutToBlock, this, [this] {
        if (QApplication::activeModalWidget()) {
            CMdiFrameWindow::OnIdle();
            UpdateCaption();
        }
    });

    OnCommand(ID_RESET_BAR_LAYOUT, [this] { ResetBarLayout(); });
    OnCommand(
        ID_DOUBLE_SIZE_BUTTONS, [this] { ToggleDoubleSizeButtons(); },
        [this] { return TCommandState{.checked = Get(m_services.settings, DOUBLE_SIZE_BUTTONS)}; });
    OnCommand(ID_HELP_FIRST_STEPS, [] { Application().Help().ShowTopic(IDH_FIRST_STEPS); });
    OnCommand(ID_HELP_KEYS, [] { Application().Help().ShowTopic(IDH_KEYS); });
}

bool CMainFrame::IsOperator() const {
    return m_services.workplace.GetLaunchMode() == ELaunchMode::Operator;
}

CSettings CMainFrame::BarSettings() const {
    return m_services.settings.Section(IsOperator() ? "ToolbarsInfoPowerless" : "ToolbarsInfo");
}

// A menu hides by itself the separator that is left over.
void CMainFrame::RemoveHomeMenuItems() {
    for (const QAction* title : menuBar()->actions())
        for (const QAction* item : title->menu()->actions())
            if (item->menu() && item->text().startsWith(u"@home"))
                delete item->menu();
}

void CMainFrame::CreateBars() {
    const bool isDoubleSize = !IsOperator() && Get(m_services.settings, DOUBLE_SIZE_BUTTONS);
    setIconSize(isDoubleSize ? 2 * ICON_SIZE : ICON_SIZE);
    if (isDoubleSize || IsOperator()) {
        static constexpr double LARGE_TEXT = 1.4;
        QFont large = font();
        large.setPointSizeF(LARGE_TEXT * large.pointSizeF());
        m_productBox->setFont(large);
    }

    for (const TButtonBar& row : BUTTON_BARS) {
        CToolBarEx* bar = m_buttonBars.emplace_back(AddToolBar(row.id, LoadText(row.title)));
        OnToggleBar(row.command, *bar);
        if (row.id == IDR_PRODUCT_BAR && !IsOperator())
            bar->Place(ID_PRODUCT_BOX_PLACE, m_productBox);
    }
    m_operatorPanel = new CCustomBar(*this);
    addToolBar(m_operatorPanel);
    OnToggleBar(ID_VIEW_OPERATOR_PANEL, *m_operatorPanel);
    if (IsOperator())
        m_operatorPanel->AddMeasuringControls(m_productBox);
}

QLabel* CMainFrame::AddPane(int id, int width) {
    auto* pane = new QLabel;
    pane->setObjectName(QString::number(id));
    pane->setTextFormat(Qt::PlainText);
    pane->setMinimumWidth(width);
    pane->setIndent(fontMetrics().height() / 2);
    statusBar()->addPermanentWidget(pane);
    return pane;
}

void CMainFrame::RestoreLayout() {
    if (!RestoreWindowRect(*this, PROPERTIES_SECTION, RectNames(PLACE)))
        resize(screen()->availableSize() * 0.85);
    if (Get(m_services.settings, MAXIMIZE_MAIN_WINDOW))
        setWindowState(Qt::WindowMaximized);
    if (!RestoreBarLayout(*this, BarSettings()))
        ApplyDefaultBarLayout();
    if (IsOperator())
        for (QWidget* bar : FindBars(*this))
            bar->setVisible(bar == m_operatorPanel);
    Commands().Update();
}

void CMainFrame::ApplyDefaultBarLayout() {
    // A bar that is added again leaves its former place.
    const auto dock = [this](QToolBar* bar, bool beginsRow) {
        removeToolBarBreak(bar);
        addToolBar(Qt::TopToolBarArea, bar);
        if (beginsRow)
            insertToolBarBreak(bar);
    };
    for (size_t i = 0; i < m_buttonBars.size(); i++)
        dock(m_buttonBars[i], BUTTON_BARS[i].beginsRow);
    dock(m_operatorPanel, true);
    m_operatorPanel->hide();
    for (QWidget* bar : FindBars(*this)) {
        if (auto* pane = qobject_cast<QDockWidget*>(bar)) {
            pane->setFloating(false);
            addDockWidget(Qt::RightDockWidgetArea, pane);
        }
    }
    Q_EMIT DefaultLayoutApplied();
}

void CMainFrame::ResetBarLayout() {
    for (QWidget* bar : FindBars(*this))
        bar->show();
    statusBar()->show();
    ApplyDefaultBarLayout();
}

// That menu would show an operator the hidden bars.
QMenu* CMainFrame::createPopupMenu() {
    return IsOperator() ? nullptr : CMdiFrameWindow::createPopupMenu();
}

void CMainFrame::ToggleDoubleSizeButtons() {
    const bool isOn = !Get(m_services.settings, DOUBLE_SIZE_BUTTONS);
    if (const TStatus stored = Set(m_services.settings, DOUBLE_SIZE_BUTTONS, isOn))
        m_services.questions.Tell({isOn ? IDS_DOUBLE_SIZE_ON : IDS_DOUBLE_SIZE_OFF, {}, EIcon::None});
    else
        m_services.questions.Tell(stored.Error());
}

// The pane is widened and painted at once: the work that it tells of may keep the event loop waiting.
static void ShowAtOnce(QStatusBar& bar, QLabel& pane, std::string_view text) {
    pane.setText(QtText(text));
    bar.layout()->activate();
    bar.repaint();
}

void CMainFrame::ShowInstrument(std::string_view caption) {
    ShowAtOnce(*statusBar(), *m_instrumentPane, caption);
}

void CMainFrame::ShowProgress(const CWyvDoc* document) {
    if (IsOperator())
        m_operatorPanel->ShowProgress(document);
}

void CMainFrame::ShowActivity(std::string_view text) {
    const std::string value = text.empty() ? LoadText(IDS_ACTIVITY_NONE) : std::string(text);
    ShowAtOnce(*statusBar(), *m_activityPane, SafeFormat(LoadText(IDS_ACTIVITY_FORMAT), value));
}

void CMainFrame::UpdateCaption() {
    std::string caption = LoadText(IDS_MAIN_TITLE);
    if (const auto* document = ActiveWindow() ? dynamic_cast<const CWyvDoc*>(&ActiveWindow()->Document()) : nullptr) {
        caption = SafeFormat("%s - %s", WindowTitleOf(*document), caption);
        if (document->IsAcquiring())
            caption = SafeFormat("%d%% - %s", std::lround(document->Incoming().Progress().percent), caption);
    }
    setWindowTitle(QtText(caption));
}

void CMainFrame::OnIdle() {
    CMdiFrameWindow::OnIdle();
    UpdateCaption();
    if (const TElementList& elements = m_services.elementSelection.elements; elements != m_shownElements) {
        m_shownElements = elements;
        m_elementsPane->setText(QtText(DescribeElementSelection(elements, m_services.products.Database())));
    }
}

bool CMainFrame::OnClose() {
    {
        const CSettings::CGroup group(m_services.settings);
        SaveBarLayout(*this, BarSettings());
        SaveWindowRect(*this, PROPERTIES_SECTION, RectNames(PLACE));
        (void)Set(m_services.settings, MAXIMIZE_MAIN_WINDOW, isMaximized());
    }
    Q_EMIT Closing();
    if (!CMdiFrameWindow::OnClose() || (mayEnd && !mayEnd()))
        return false;
    Q_EMIT Closed();
    return true;
}
