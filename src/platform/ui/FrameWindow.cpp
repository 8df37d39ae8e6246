#include "platform/ui/FrameWindow.h"

#include "platform/Defects.h"
#include "platform/Ids.h"
#include "platform/ui/Application.h"
#include "platform/ui/Documents.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/QtText.h"

#include <QCloseEvent>
#include <QLabel>
#include <QMenuBar>
#include <QMimeData>
#include <QStatusBar>
#include <QStatusTipEvent>
#include <QWhatsThis>

#include <algorithm>

CFrameWindow::CFrameWindow(int id) : m_commands(*this, [this] { return CommandRoute(); }), m_statusPane(new QLabel) {
    const auto hasHelp = [] { return Application().Help().HasTopics(); };
    OnCommand(ID_APP_EXIT, [this] { close(); });
    OnCommand(
        ID_HELP_CONTENTS, [] { Application().Help().ShowContents(); }, hasHelp);
    OnCommand(
        ID_HELP_INDEX, [] { Application().Help().ShowIndex(); }, hasHelp);
    OnCommand(
        ID_HELP, [] { Application().Help().ShowContents(); }, hasHelp);
    OnCommand(
        ID_HELP_DEFAULT, [] { Application().Help().ShowContents(); }, hasHelp);
    OnCommand(ID_HELP_WHAT_IS_THIS, [] { QWhatsThis::enterWhatsThisMode(); });
    OnToggleBar(ID_VIEW_STATUS_BAR, *statusBar());
    connect(&m_commands, &CCommandRouter::Updated, this, [this] { OnIdle(); });

    m_commands.FillMenuBar(*menuBar(), id);
    m_commands.SetAccelerators(id);
    setWindowIcon(LoadIcon(id));
    setWindowTitle(QtText(Application().Name()));

    m_statusPane->setTextFormat(Qt::PlainText);
    m_statusPane->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred); // a long text never widens the window
    statusBar()->addWidget(m_statusPane, 1);
    SetStatus({});
    if (!Application().MainWindow())
        Application().SetMainWindow(this);
}

CFrameWindow::~CFrameWindow() {
    if (Application().MainWindow() == this)
        Application().SetMainWindow(nullptr);
}

void CFrameWindow::AddCommandTarget(CCommandTarget& target) {
    std::erase_if(m_addedTargets, [](const auto& added) { return added.expired(); });
    for (const int id : target.HandledCommands()) {
        const auto handlesIt = [id](const auto& added) { return added.lock()->HandlesCommand(id); };
        if (HandlesCommand(id) || std::any_of(m_addedTargets.begin(), m_addedTargets.end(), handlesIt))
            ReportDefect(SafeFormat("Command %d has a handler in another target of the frame.", id));
    }
    m_addedTargets.push_back(target.Watch());
}

std::vector<CCommandTarget*> CFrameWindow::CommandRoute() {
    CDocument* document = m_documents ? m_documents->ActiveDocument() : nullptr;
    std::vector<CCommandTarget*> route = {ActiveView(), document, ActiveChild(), this};
    for (const auto& added : m_addedTargets)
        route.push_back(added.lock().get());
    route.insert(route.end(), {m_documents, &Application()});
    std::erase(route, nullptr);
    return route;
}

CToolBarEx* CFrameWindow::AddToolBar(int id, std::string_view title) {
    static constexpr TToolbarResource MISSING = {};
    const TToolbarResource* resource = CurrentResources().Toolbar(id);
    auto* bar = new CToolBarEx(m_commands, resource ? *resource : MISSING, this);
    bar->setWindowTitle(QtText(title));
    addToolBar(bar);
    return bar;
}

void CFrameWindow::OnToggleBar(CCommandTarget& owner, int command, QWidget& bar) {
    owner.OnCommand(
        command, [&bar] { bar.setVisible(bar.isHidden()); },
        [&bar] { return TCommandState{.checked = !bar.isHidden()}; });
}

void CFrameWindow::SetStatus(std::string_view text) {
    m_status = text.empty() ? LoadText(IDS_IDLE_MESSAGE) : std::string(text);
    m_statusPane->setText(QtText(m_status));
    m_statusPane->repaint(); // the work it tells of may keep the event loop waiting
}

QWidget* CFrameWindow::FindCommandControl(int id) const {
    for (const CToolBarEx* bar : findChildren<CToolBarEx*>())
        if (QWidget* control = bar->FindControl(id))
            return control;
    for (QWidget* control : findChildren<QWidget*>(QString::number(id)))
        if (control->isVisible())
            return control;
    return nullptr;
}

void CFrameWindow::SetDocuments(CDocuments* documents) {
    m_documents = documents;
    setAcceptDrops(documents);
}

void CFrameWindow::dragEnterEvent(QDragEnterEvent* event) {
    if (event->mimeData()->hasUrls())
        event->acceptProposedAction();
}

void CFrameWindow::dropEvent(QDropEvent* event) {
    std::vector<std::filesystem::path> files;
    for (const QUrl& url : event->mimeData()->urls())
        if (url.isLocalFile())
            files.push_back(url.toLocalFile().toStdString());
    m_documents->OpenFiles(files);
}

bool CFrameWindow::OnClose() {
    return !m_documents || m_documents->CloseAll();
}

void CFrameWindow::closeEvent(QCloseEvent* event) {
    event->setAccepted(OnClose());
}

void CFrameWindow::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_F1 && event->modifiers() == Qt::NoModifier)
        m_commands.Send(ID_HELP_CONTENTS);
    else
        QMainWindow::keyPressEvent(event);
}

bool CFrameWindow::event(QEvent* event) {
    if (event->type() != QEvent::StatusTip)
        return QMainWindow::event(event);
    const QString prompt = static_cast<QStatusTipEvent*>(event)->tip();
    m_statusPane->setText(prompt.isEmpty() ? QtText(m_status) : prompt);
    return true;
}

std::string WindowTitleOf(const CDocument& document) {
    return document.GetTitle() + (document.IsModified() ? "*" : "");
}
