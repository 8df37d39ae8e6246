#include "view/ui/ChildFrame.h"

#include "common/Numbers.h"
#include "document/WyvDoc.h"
#include "platform/ui/Pictures.h"
#include "view/Ids.h"
#include "view/ui/SpectrumWindows.h"
#include "view/ui/StaticWyvView.h"
#include "view/ui/WyvView.h"

#include <QKeyEvent>
#include <QScreen>
#include <QShortcut>
#include <QSplitter>
#include <QVBoxLayout>

static constexpr double SAME_FRACTION = 0.01;
static constexpr double SHARE_OF_SCREEN = 0.8;

CChildFrame::CChildFrame(CWyvDoc& document, CSpectrumWindows& windows, double fraction)
    : CDocumentWindow(document), m_splitter(new QSplitter(Qt::Vertical)),
      m_view(new CWyvView(document, windows.Modes())), m_commands(std::make_unique<CViewCommands>(*m_view, windows)),
      m_fraction(fraction) {
    m_view->setMinimumHeight(1);
    m_splitter->addWidget(m_view);
    m_splitter->addWidget(new CStaticWyvView(*m_view));
    m_splitter->setCollapsible(1, false);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(m_splitter);
    setFocusProxy(m_view);

    for (QWidget* watched : std::initializer_list<QWidget*>{m_splitter, m_splitter->handle(1), m_view})
        watched->installEventFilter(this);
    connect(m_splitter, &QSplitter::splitterMoved, this, [this] {
        if (SharedHeight() > 0)
            SetFraction(std::min(static_cast<double>(m_splitter->sizes().front()) / SharedHeight(), 1.0));
    });
    // As a plain key it would never arrive: the area of the windows takes it for an order of its own.
    new QShortcut(Qt::CTRL | Qt::Key_Tab, this, this, &CChildFrame::NextRequested, Qt::WidgetWithChildrenShortcut);

    connect(&document, &CWyvDoc::Changed, this, &CChildFrame::UpdateIcon);
    UpdateIcon();
}

QSize CChildFrame::sizeHint() const {
    return screen()->size() * SHARE_OF_SCREEN;
}

void CChildFrame::UpdateIcon() {
    const int icon = m_view->GetDocument().IsLight() ? IDB_LIGHT_SPECTRUM : IDB_MAIN_SPECTRUM;
    if (std::exchange(m_icon, icon) == icon)
        return;
    setWindowIcon(LoadIcon(icon));
    if (parentWidget())
        parentWidget()->setWindowIcon(windowIcon());
}

int CChildFrame::SharedHeight() const {
    return m_splitter->height() - m_splitter->handleWidth() - OVERVIEW_HEADER_HEIGHT;
}

void CChildFrame::ApplyFraction() {
    const int plot = RoundToLong(SharedHeight() * m_fraction);
    if (SharedHeight() > 0)
        m_splitter->setSizes({plot, SharedHeight() - plot + OVERVIEW_HEADER_HEIGHT});
}

void CChildFrame::SetFraction(double fraction) {
    m_fraction = fraction;
    Q_EMIT FractionChanged(fraction);
}

void CChildFrame::OnToggleSplitter() {
    SetFraction(std::abs(m_fraction - USUAL_FRACTION) > SAME_FRACTION ? USUAL_FRACTION : 1);
    ApplyFraction();
}

// The keys are claimed before they can become shortcuts of other windows.
bool CChildFrame::TakeWindowKey(QKeyEvent& key) {
    if (key.modifiers() != Qt::ControlModifier || (key.key() != Qt::Key_F4 && key.key() != Qt::Key_F6))
        return false;
    key.accept();
    if (key.type() != QEvent::KeyPress)
        return true;
    if (key.key() == Qt::Key_F4)
        parentWidget()->close();
    else
        Q_EMIT NextRequested();
    return true;
}

bool CChildFrame::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if (watched == m_view && (type == QEvent::ShortcutOverride || type == QEvent::KeyPress))
        return TakeWindowKey(*static_cast<QKeyEvent*>(event));
    if (watched == m_splitter && type == QEvent::Resize)
        ApplyFraction();
    if (qobject_cast<QSplitterHandle*>(watched) && type == QEvent::MouseButtonDblClick &&
        static_cast<QMouseEvent*>(event)->button() == Qt::LeftButton) {
        OnToggleSplitter();
        return true;
    }
    return false;
}
