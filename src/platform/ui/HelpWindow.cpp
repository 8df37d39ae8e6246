#include "platform/ui/HelpWindow.h"

#include "platform/ui/ListLook.h"
#include "platform/ui/QtText.h"

#include <QApplication>
#include <QFile>
#include <QFileInfo>
#include <QKeyEvent>
#include <QRegularExpression>
#include <QScreen>
#include <QSplitter>
#include <QStyle>
#include <QTextBrowser>
#include <QToolBar>
#include <QTreeWidget>
#include <QVBoxLayout>
#include <QWindow>

#include <algorithm>

static constexpr int LIST_CHARACTERS = 46;
static constexpr int PAGE_CHARACTERS = 115;
static constexpr int PAGE_LINES = 40;
static constexpr int PAGE_NAME = Qt::UserRole; // of a row in the list

// The one look of all pages. It names no colour, so that it suits light and dark desktops.
static constexpr const char* STYLE_SHEET = "h3 { margin-top: 18px; margin-bottom: 4px; }"
                                           "p, pre, ul, ol, table { margin-top: 6px; margin-bottom: 6px; }"
                                           "li { margin-bottom: 4px; }"
                                           "td, th { padding: 3px 14px 3px 0; }"
                                           "th { text-align: left; }";

static QString TextOf(const QString& path) {
    QFile file(path);
    return file.open(QFile::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

static QString TitleOf(const QString& path) {
    static const QRegularExpression title(QStringLiteral("<title>(.*?)</title>"),
                                          QRegularExpression::DotMatchesEverythingOption);
    return title.match(TextOf(path)).captured(1).trimmed();
}

static QString PathOf(const std::filesystem::path& folder, const QString& page) {
    return QtText(folder.string()) + u'/' + page + QStringLiteral(".html");
}

std::vector<THelpPage> HelpPages(const std::filesystem::path& folder) {
    std::vector<THelpPage> pages;
    if (folder.empty())
        return pages;
    QString subject;
    for (const QString& line : TextOf(QtText((folder / "contents.txt").string())).split(u'\n')) {
        const QString text = line.trimmed();
        if (text.isEmpty())
            continue;
        if (line.front().isSpace())
            pages.push_back({subject, text, TitleOf(PathOf(folder, text))});
        else
            subject = text;
    }
    return pages;
}

namespace {

class CHelpWindow : public QSplitter {
  public:
    CHelpWindow(std::filesystem::path folder, QWidget* parent)
        : QSplitter(parent), m_folder(std::move(folder)), m_list(new QTreeWidget(this)), m_page(new QTextBrowser) {
        setWindowFlag(Qt::Dialog);
        setAttribute(Qt::WA_DeleteOnClose);
        setChildrenCollapsible(false);
        ApplyListLook(*m_list);
        m_list->setHeaderHidden(true);
        m_page->setOpenExternalLinks(true);
        m_page->setWordWrapMode(QTextOption::WordWrap); // a table never breaks the name of a setting
        m_page->document()->setDocumentMargin(fontMetrics().height());
        m_page->document()->setDefaultStyleSheet(QtText(STYLE_SHEET));

        auto* history = new QToolBar;
        history->setIconSize(QSize(1, 1) * style()->pixelMetric(QStyle::PM_SmallIconSize));
        AddStep(*history, QStyle::SP_ArrowBack, QKeySequence::Back, &QTextBrowser::backward,
                &QTextBrowser::backwardAvailable);
        AddStep(*history, QStyle::SP_ArrowForward, QKeySequence::Forward, &QTextBrowser::forward,
                &QTextBrowser::forwardAvailable);
        auto* column = new QVBoxLayout(new QWidget(this));
        column->setContentsMargins({});
        column->setSpacing(0);
        column->addWidget(history);
        column->addWidget(m_page);

        connect(m_list, &QTreeWidget::currentItemChanged, this, [this](const QTreeWidgetItem* row) {
            if (const QString name = row ? row->data(0, PAGE_NAME).toString() : QString(); !name.isEmpty())
                Open(name);
        });
        connect(m_list, &QTreeWidget::itemClicked, this, [](QTreeWidgetItem* row) { row->setExpanded(true); });
        connect(m_page, &QTextBrowser::sourceChanged, this, [this](const QUrl& page) {
            m_shown = QFileInfo(page.fileName()).completeBaseName();
            FollowPage();
        });

        const int character = fontMetrics().averageCharWidth();
        const int line = fontMetrics().height();
        const QSize room = screen()->availableSize() - QSize(0, 2 * line); // less the title
        resize(QSize((LIST_CHARACTERS + PAGE_CHARACTERS) * character, PAGE_LINES * line).boundedTo(room));
        setSizes({LIST_CHARACTERS * character, PAGE_CHARACTERS * character});
        setStretchFactor(1, 1);
    }

    void Show(std::vector<THelpPage> pages, EHelpOrder order, const QString& name) {
        const bool isKnown = std::ranges::find(pages, name, &THelpPage::name) != pages.end();
        const QString shown = isKnown ? name : pages.front().name;
        FillList(std::move(pages), order);
        show();
        Open(shown);
        FollowPage();
        // Letters typed in the index lead to a title; elsewhere the keys scroll the page.
        order == EHelpOrder::Title ? m_list->setFocus() : m_page->setFocus();
        activateWindow();
    }

  protected:
    // Later, when the window is on the screen: the desktop keeps it above the one that it belongs to at that moment.
    bool event(QEvent* event) override {
        if (event->type() == QEvent::WindowBlocked)
            QMetaObject::invokeMethod(
                this, [this] { FollowDialogs(); }, Qt::QueuedConnection);
        return QSplitter::event(event);
    }

    void keyPressEvent(QKeyEvent* event) override {
        if (event->matches(QKeySequence::Cancel))
            close();
        else if (event->key() == Qt::Key_F1)
            ShowHelpWindow(m_folder, EHelpOrder::Subject);
    }

  private:
    // The help can be read step by step while dialogs come and go: Qt lets a window live that belongs to the dialog.
    void FollowDialogs() {
        QWindow* dialog = QGuiApplication::modalWindow();
        windowHandle()->setTransientParent(dialog || !parentWidget() ? dialog : parentWidget()->windowHandle());
        if (dialog)
            connect(dialog, &QObject::destroyed, this, &CHelpWindow::FollowDialogs, Qt::UniqueConnection);
    }

    void AddStep(QToolBar& bar, QStyle::StandardPixmap picture, QKeySequence::StandardKey key,
                 void (QTextBrowser::*step)(), void (QTextBrowser::*available)(bool)) {
        QAction* action = bar.addAction(style()->standardIcon(picture), {}, m_page, step);
        action->setShortcut(key);
        action->setToolTip(action->shortcut().toString(QKeySequence::NativeText));
        action->setEnabled(false);
        connect(m_page, available, action, &QAction::setEnabled);
    }

    void FillList(std::vector<THelpPage> pages, EHelpOrder order) {
        if (order == EHelpOrder::Title)
            std::ranges::sort(
                pages, [](const THelpPage& a, const THelpPage& b) { return a.title.localeAwareCompare(b.title) < 0; });
        m_list->clear();
        m_list->setRootIsDecorated(order == EHelpOrder::Subject);
        QFont bold = m_list->font();
        bold.setBold(true);
        QTreeWidgetItem* subject = m_list->invisibleRootItem();
        for (const THelpPage& page : pages) {
            if (order == EHelpOrder::Subject && subject->text(0) != page.subject) {
                subject = new QTreeWidgetItem(m_list, {page.subject});
                subject->setFont(0, bold);
            }
            (new QTreeWidgetItem(subject, {page.title}))->setData(0, PAGE_NAME, page.name);
        }
    }

    void Open(const QString& name) {
        if (name != m_shown)
            m_page->setSource(QUrl::fromLocalFile(PathOf(m_folder, name)));
    }

    void FollowPage() {
        setWindowTitle(m_page->documentTitle());
        for (QTreeWidgetItemIterator row(m_list); *row; ++row)
            if ((*row)->data(0, PAGE_NAME).toString() == m_shown) {
                m_list->setCurrentItem(*row);
                m_list->scrollToItem(*row);
            }
    }

    std::filesystem::path m_folder;
    QTreeWidget* m_list;
    QTextBrowser* m_page;
    QString m_shown; // the browser's own source is still the former one while it signals a new one
};

} // namespace

// There is one, of the main window.
static CHelpWindow& HelpWindow(const std::filesystem::path& folder) {
    for (QWidget* window : QApplication::topLevelWidgets())
        if (auto* open = dynamic_cast<CHelpWindow*>(window); open && open->isVisible())
            return *open;
    QWidget* main = QApplication::activeWindow();
    while (main && main->parentWidget())
        main = main->parentWidget();
    return *new CHelpWindow(folder, main);
}

void ShowHelpWindow(const std::filesystem::path& folder, EHelpOrder order, std::string_view page) {
    std::vector<THelpPage> pages = HelpPages(folder);
    std::erase_if(pages, [](const THelpPage& listed) { return listed.title.isEmpty(); });
    if (!pages.empty())
        HelpWindow(folder).Show(std::move(pages), order, QtText(page));
}
