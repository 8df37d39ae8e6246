#include "common/ui/BalloonMsg.h"

#include "common/Ids.h"
#include "platform/ui/Application.h"
#include "platform/ui/DialogItems.h"
#include "platform/ui/FrameWindow.h"
#include "platform/ui/Pictures.h"

#include <QAbstractButton>
#include <QApplication>
#include <QGridLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPainter>
#include <QPointer>
#include <QScreen>
#include <QStyle>
#include <QTimer>
#include <QTreeWidget>
#include <QWindow>

#include <chrono>
#include <deque>

using namespace std::chrono_literals;

static constexpr int TAIL = 12;        // height of what points at the control
static constexpr int TAIL_INSET = 24;  // from the balloon's left edge, where there is room
static constexpr int WIDEST_TEXT = 60; // mean characters
static constexpr auto LONGEST_WITHOUT_INPUT = 30s;
static constexpr auto TIME_TO_READ = 8s;

namespace {

struct TBalloonTexts {
    std::string title;
    std::string body;
};

class CXBalloonMsg : public QWidget {
  public:
    enum class EKind { Answer, Notice, Warning }; // the last two are the first one of the queue

    CXBalloonMsg(const TBalloonTexts& texts, EIcon icon, QWidget& owner, EKind kind);

    EKind Kind() const { return m_kind; }
    // Until it goes by itself; negative while a warning waits for a sign that somebody is there.
    std::chrono::milliseconds TimeLeft() const { return m_end.remainingTimeAsDuration(); }
    void EndAfter(std::chrono::milliseconds time) { m_end.start(time); }
    void PointAt(const QRect& target);

  protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

  private:
    QLabel* MakeLabel(const std::string& text);
    void OnInput();

    EKind m_kind;
    bool m_takesEscape; // a tip or good news goes together with the window that Escape closes
    QTimer m_end;
    QPolygon m_outline;
};

// What comes unasked at the main window. The first one is shown as soon as there is a place for it.
class CNoticeQueue : public QObject {
  public:
    explicit CNoticeQueue(CFrameWindow& main);

    void Add(int command, const TMessageText& message);
    void RemoveFirst();
    // The first one has made way, and comes back for the rest of its time.
    void KeepFirst(std::chrono::milliseconds timeLeft) { m_notices.front().timeLeft = timeLeft; }

  private:
    void ShowFirst();

    struct TNotice {
        int command;
        TMessageText message;
        std::chrono::milliseconds timeLeft = -1ms; // as its balloon last told it
    };
    CFrameWindow& m_main;
    std::deque<TNotice> m_notices;
};

} // namespace

static QPointer<CXBalloonMsg> Balloon;
static QPointer<CNoticeQueue> Notices;

// The user has read it. HideBalloon only makes way: a notice comes back.
static void CloseBalloon() {
    const bool isNotice = Balloon && Balloon->Kind() != CXBalloonMsg::EKind::Answer;
    HideBalloon();
    if (isNotice && Notices)
        Notices->RemoveFirst();
}

static TBalloonTexts SplitTexts(const TMessageText& message) {
    std::string text = FormatMessageText(message);
    if (message.title == BALLOON_TITLE_FIRST_LINE) {
        const size_t end = text.find('\n');
        const size_t body = text.find_first_not_of('\n', end);
        return {text.substr(0, end), body == std::string::npos ? "" : text.substr(body)};
    }
    int title = message.title;
    if (title == BALLOON_TITLE_BY_ICON)
        title = message.icon == EIcon::Information ? IDS_TITLE_INFORMATION
                : message.icon == EIcon::Warning   ? IDS_TITLE_WARNING
                : message.icon == EIcon::Stop      ? IDS_TITLE_ERROR
                                                   : 0;
    return {title ? LoadText(title) : "", std::move(text)};
}

CXBalloonMsg::CXBalloonMsg(const TBalloonTexts& texts, EIcon icon, QWidget& owner, EKind kind)
    : QWidget(&owner, Qt::ToolTip), m_kind(kind), m_takesEscape(kind != EKind::Answer || icon != EIcon::Information) {
    setAttribute(Qt::WA_ShowWithoutActivating);
    auto* layout = new QGridLayout(this);
    const QIcon picture = StandardIcon(icon);
    if (!picture.isNull()) {
        auto* label = new QLabel;
        const int size = style()->pixelMetric(QStyle::PM_SmallIconSize);
        label->setPixmap(picture.pixmap(size));
        layout->addWidget(label, 0, 0, Qt::AlignTop);
    }
    if (!texts.title.empty()) {
        QLabel* title = MakeLabel(texts.title);
        title->setFont(CreateBoldFont(font()));
        layout->addWidget(title, 0, 1);
    }
    if (!texts.body.empty())
        layout->addWidget(MakeLabel(texts.body), texts.title.empty() ? 0 : 1, 1);
    layout->setColumnStretch(1, 1);

    // The click or key that has led to this message still goes its way.
    QTimer::singleShot(0, this, [this] { qApp->installEventFilter(this); });
    m_end.callOnTimeout(this, CloseBalloon);
    if (kind != EKind::Warning)
        m_end.start(LONGEST_WITHOUT_INPUT);
}

QLabel* CXBalloonMsg::MakeLabel(const std::string& text) {
    auto* label = new QLabel(BreakableText(text));
    label->setTextFormat(Qt::PlainText);
    label->setForegroundRole(QPalette::ToolTipText);
    const int widest = fontMetrics().averageCharWidth() * WIDEST_TEXT;
    if (label->sizeHint().width() > widest) {
        label->setWordWrap(true);
        label->setFixedWidth(widest);
    }
    return label;
}

// Below the target where there is room, else above it.
void CXBalloonMsg::PointAt(const QRect& target) {
    const QPoint point = target.center();
    const QScreen* there = QGuiApplication::screenAt(point);
    const QRect screen = (there ? there : QGuiApplication::primaryScreen())->availableGeometry();
    const QSize size = layout()->totalSizeHint() + QSize(0, TAIL);
    const int width = size.width();
    const int height = size.height();
    const bool isBelow = target.bottom() + height <= screen.bottom();
    const int left = std::max(screen.left(), std::min(point.x() - TAIL_INSET, screen.right() - width));
    setGeometry(left, isBelow ? target.bottom() : target.top() - height, width, height);

    const int tip = std::clamp(point.x() - left, TAIL, std::max(TAIL, width - TAIL));
    m_outline = {{QPoint(0, TAIL),
                  {tip - TAIL / 2, TAIL},
                  {tip, 0},
                  {tip + TAIL / 2, TAIL},
                  {width, TAIL},
                  {width, height},
                  {0, height}}};
    QMargins margins = layout()->contentsMargins();
    if (isBelow) {
        margins.setTop(margins.top() + TAIL);
    } else {
        margins.setBottom(margins.bottom() + TAIL);
        m_outline = QTransform(1, 0, 0, -1, 0, height).map(m_outline);
    }
    layout()->setContentsMargins(margins);
    setMask(m_outline);
}

void CXBalloonMsg::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setPen(QPen(palette().toolTipText(), 2)); // the outer half is masked
    painter.setBrush(palette().toolTipBase());
    painter.drawPolygon(m_outline);
}

static bool IsModifier(int key) {
    return key == Qt::Key_Shift || key == Qt::Key_Control || key == Qt::Key_Alt || key == Qt::Key_AltGr ||
           key == Qt::Key_Meta;
}

// A warning may have come in the middle of somebody's work, so it stays for a while.
void CXBalloonMsg::OnInput() {
    if (m_kind != EKind::Warning)
        CloseBalloon();
    else if (!m_end.isActive())
        m_end.start(TIME_TO_READ);
}

bool CXBalloonMsg::eventFilter(QObject* watched, QEvent* event) {
    switch (event->type()) {
    case QEvent::ShortcutOverride: // comes before the key press, which does not follow when the key is a shortcut
    case QEvent::KeyPress: {
        const int key = static_cast<QKeyEvent*>(event)->key();
        const bool takesKey = key == Qt::Key_Escape && m_takesEscape;
        if (takesKey && event->type() == QEvent::ShortcutOverride)
            event->accept(); // the key press is to come here
        else if (takesKey)
            CloseBalloon();
        else if (!IsModifier(key))
            OnInput();
        return takesKey;
    }
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
        watched == this ? CloseBalloon() : OnInput();
        return false;
    case QEvent::WindowDeactivate:
    case QEvent::Move:
    case QEvent::Resize:
    case QEvent::Hide:
        if (watched == parentWidget())
            HideBalloon();
        return false;
    default:
        return false;
    }
}

static void Show(const QWidget& control, QPoint point, const TMessageText& message, CXBalloonMsg::EKind kind) {
    HideBalloon();
    const TBalloonTexts texts = SplitTexts(message);
    if (texts.title.empty() && texts.body.empty())
        return;
    Balloon = new CXBalloonMsg(texts, message.icon, *control.window(), kind);
    // A balloon takes the clicks on what it covers, and a button that it points at may well be the next to be pressed.
    const bool isButton = qobject_cast<const QAbstractButton*>(&control);
    Balloon->PointAt(isButton ? QRect(control.mapToGlobal(QPoint()), control.size()) : QRect(point, point));
    Balloon->show();
}

void ShowBalloonAtWindow(const QWidget* control, const TMessageText& message, std::optional<QPoint> point) {
    if (!control || !control->isVisible()) {
        control = Application().MainWindow();
        point = {};
    }
    if (control)
        Show(*control, control->mapToGlobal(point.value_or(control->rect().center())), message,
             CXBalloonMsg::EKind::Answer);
}

static bool IsWarning(const TMessageText& message) {
    return message.icon == EIcon::Warning || message.icon == EIcon::Stop;
}

CNoticeQueue::CNoticeQueue(CFrameWindow& main) : QObject(&main), m_main(main) {
    connect(qApp, &QGuiApplication::focusWindowChanged, this, &CNoticeQueue::ShowFirst, Qt::QueuedConnection);
}

void CNoticeQueue::Add(int command, const TMessageText& message) {
    const bool isFirstShown = Balloon && Balloon->Kind() != CXBalloonMsg::EKind::Answer;
    const bool takesBack = message.text == 0 && message.arguments.empty();
    if (isFirstShown &&
        (m_notices.front().command == command || (!takesBack && !IsWarning(m_notices.front().message)))) {
        HideBalloon();
        m_notices.pop_front();
    }
    const auto unseen = m_notices.begin() + (Balloon && isFirstShown);
    m_notices.erase(
        std::remove_if(unseen, m_notices.end(), [command](const TNotice& notice) { return notice.command == command; }),
        m_notices.end());
    if (takesBack)
        return ShowFirst();
    m_notices.push_back({command, message});
    ShowFirst();
    if (!QApplication::activeWindow())
        QApplication::alert(&m_main);
}

void CNoticeQueue::RemoveFirst() {
    m_notices.pop_front();
    ShowFirst();
}

void CNoticeQueue::ShowFirst() {
    const auto showAfterwards = [this] {
        connect(Balloon, &QObject::destroyed, this, &CNoticeQueue::ShowFirst,
                static_cast<Qt::ConnectionType>(Qt::QueuedConnection | Qt::UniqueConnection));
    };
    if (Balloon)
        return showAfterwards();
    if (m_notices.empty() || m_main.isMinimized() || !QApplication::activeWindow() || QApplication::activeModalWidget())
        return;
    const TNotice notice = m_notices.front();
    const bool wasRead = 0ms <= notice.timeLeft && notice.timeLeft < LONGEST_WITHOUT_INPUT - TIME_TO_READ;
    if (wasRead && !IsWarning(notice.message))
        return RemoveFirst();
    const QWidget* control = m_main.FindCommandControl(notice.command);
    if (!control || !control->isVisible())
        control = &m_main;
    Show(*control, control->mapToGlobal(control->rect().center()), notice.message,
         IsWarning(notice.message) ? CXBalloonMsg::EKind::Warning : CXBalloonMsg::EKind::Notice);
    if (!Balloon)
        return RemoveFirst();
    if (notice.timeLeft >= 0ms)
        Balloon->EndAfter(notice.timeLeft);
    showAfterwards();
}

void ShowBalloonForCommand(int command, const TMessageText& message) {
    CFrameWindow* main = Application().MainWindow();
    if (main && !Notices)
        Notices = new CNoticeQueue(*main);
    if (main)
        Notices->Add(command, message);
}

void ShowControlError(QWidget& control, const TMessageText& message, std::optional<QPoint> point) {
    control.setFocus();
    TMessageText error = message;
    error.icon = EIcon::Warning;
    error.title = BALLOON_TITLE_FIRST_LINE;
    ShowBalloonAtWindow(&control, error, point);
}

void ShowFieldError(QWidget& control, int text) {
    ShowControlError(control, {text});
}

void ShowListCellError(QTreeWidget& list, QTreeWidgetItem& item, int column, const TMessageText& message) {
    list.setCurrentItem(&item);
    const QRect cell = list.visualRect(list.indexFromItem(&item, column));
    ShowControlError(list, message, list.viewport()->mapTo(&list, cell.center()));
}

bool IsBalloonShown() {
    return Balloon && Balloon->isVisible();
}

void HideBalloon() {
    if (!Balloon)
        return;
    if (Notices && Balloon->Kind() != CXBalloonMsg::EKind::Answer)
        Notices->KeepFirst(Balloon->TimeLeft());
    qApp->removeEventFilter(Balloon);
    Balloon->hide();
    Balloon->deleteLater(); // it may be handling an event
    Balloon = nullptr;
}
