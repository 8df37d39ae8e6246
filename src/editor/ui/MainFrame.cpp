#include "editor/ui/MainFrame.h"

#include "common/TextLists.h"
#include "editor-resources/Ids.h"
#include "editor/ui/AlloyEditorDialog.h"
#include "editor/ui/KezView.h"
#include "editor/ui/WindowPlace.h"
#include "platform/ui/Application.h"
#include "platform/ui/DialogTemplate.h"
#include "platform/ui/QtText.h"

#include <QLabel>
#include <QScreen>
#include <QSplitter>
#include <QStatusBar>

namespace Kez {

static constexpr const char* SECTION = "Appearance";

// In dialog units.
static constexpr QSize USUAL_SIZE = {640, 400}; // as wide as the usual columns and a scroll bar
static constexpr QSize LEAST_SIZE = {400, 197};
static constexpr int LEAST_LIST_HEIGHT = 49;
static constexpr int LEAST_EDITOR_HEIGHT = 70;
static constexpr int USUAL_EDITOR_HEIGHT = 126;

CMainFrame::CMainFrame(int mode)
    : CFrameWindow(mode), m_title(SplitStringList(LoadText(mode), "\n")[0]), m_counts(new QLabel),
      m_splitter(new QSplitter(Qt::Vertical)), m_editor(new CAlloyEditorDialog), m_view(new CKezView(*m_editor)) {
    OnToggleBar(ID_VIEW_TOOLBAR, *AddToolBar(mode, SplitStringList(LoadText(ID_VIEW_TOOLBAR), "\n")[1]));
    const QString longest = QtText(SafeFormat(LoadText(IDS_COUNT_SELECTED), 99999));
    m_counts->setMinimumWidth(m_counts->fontMetrics().horizontalAdvance(longest));
    statusBar()->addPermanentWidget(m_counts);

    const QSizeF unit = DialogUnit(*this);
    const auto height = [unit](int units) { return static_cast<int>(units * unit.height()); };
    const auto size = [&](QSize units) {
        return QSize(static_cast<int>(units.width() * unit.width()), height(units.height()));
    };
    setMinimumSize(size(LEAST_SIZE));
    resize(size(USUAL_SIZE).boundedTo(screen()->availableSize() * 0.9));
    m_view->setMinimumHeight(height(LEAST_LIST_HEIGHT));
    m_editor->setMinimumHeight(height(LEAST_EDITOR_HEIGHT));
    m_splitter->addWidget(m_view);
    m_splitter->addWidget(m_editor);
    m_splitter->setChildrenCollapsible(false);
    m_splitter->setStretchFactor(0, 1); // the list takes what the window gets or loses
    m_splitter->setStretchFactor(1, 0);
    setCentralWidget(m_splitter);
    RestoreWindowRect(*this, SECTION, WINDOW_PLACE);

    const int stored = Application().Settings().GetInt(SECTION, "Splitter");
    const int editor = stored < m_editor->minimumHeight() ? height(USUAL_EDITOR_HEIGHT) : stored;
    m_splitter->setSizes({this->height(), editor});
    m_view->setFocus();
}

CMainFrame::~CMainFrame() {
    SaveWindowRect(*this, SECTION, WINDOW_PLACE);
    (void)Application().Settings().SetInt(SECTION, "Splitter", m_editor->height());
}

void CMainFrame::ShowDocument(CKezDoc* document) {
    m_document = document;
    m_view->SetDocument(document);
    OnIdle();
}

CCommandTarget* CMainFrame::ActiveView() const {
    return m_view;
}

void CMainFrame::OnIdle() {
    if (m_document)
        setWindowTitle(QtText(WindowTitleOf(*m_document) + " - " + m_title));
    m_counts->setText(QtText(m_view->CountText()));
}

} // namespace Kez
