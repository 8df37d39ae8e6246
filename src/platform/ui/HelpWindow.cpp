#include "platform/ui/HelpWindow.h"

#include "platform/Resources.h"
#include "platform/ui/ListLook.h"
#include "platform/ui/QtText.h"

#include <QApplication>
#include <QFile>
#include <QFileInfo>
#include <QKeyEvent>
#include <QListWidget>
#include <QRegularExpression>
#include <QSplitter>
#include <QTextBrowser>

#include <algorithm>

static QString TitleOf(const QString& path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return {};
    static const QRegularExpression title(QStringLiteral("<title>(.*?)</title>"),
                                          QRegularExpression::DotMatchesEverythingOption);
    return title.match(QString::fromUtf8(file.readAll())).captured(1).trimmed();
}

static QString PathOf(const std::filesystem::path& folder, const QString& page) {
    return QtText(folder.string()) + u'/' + page + QStringLiteral(".html");
}

std::vector<THelpPage> HelpPages(const std::filesystem::path& folder) {
    std::vector<THelpPage> pages;
    for (const auto& [topic, page] : CurrentResources().HelpPages()) {
        const QString name = QtText(page);
        const auto isIt = [&](const THelpPage& other) { return other.name == name; };
        if (!folder.empty() && std::none_of(pages.begin(), pages.end(), isIt) && QFile::exists(PathOf(folder, name)))
            pages.push_back({name, TitleOf(PathOf(folder, name))});
    }
    return pages;
}

namespace {

class CHelpWindow : public QSplitter {
  public:
    CHelpWindow(const std::filesystem::path& folder, std::vector<THelpPage> pages, QWidget* parent)
        : QSplitter(parent), m_pages(std::move(pages)), m_list(new QListWidget(this)), m_page(new QTextBrowser(this)) {
        setWindowFlag(Qt::Window);
        setAttribute(Qt::WA_DeleteOnClose);
        ApplyListLook(*m_list);
        m_list->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        m_page->setOpenExternalLinks(true);
        m_page->document()->setDocumentMargin(fontMetrics().height());
        for (const THelpPage& page : m_pages)
            m_list->addItem(page.title);
        connect(m_list, &QListWidget::currentRowChanged, this, [this, folder](int row) {
            if (row < 0)
                return;
            if (m_pages[row].name != ShownPage())
                m_page->setSource(QUrl::fromLocalFile(PathOf(folder, m_pages[row].name)));
            setWindowTitle(m_pages[row].title);
        });
        connect(m_page, &QTextBrowser::sourceChanged, this, [this] { Select(ShownPage()); }); // by a link
        resize(900, 600);
        setSizes({250, 650});
        setStretchFactor(1, 1);
    }

    void ShowPage(const QString& name) {
        if (!Select(name))
            m_list->setCurrentRow(0);
        show();
        activateWindow();
    }

  protected:
    void keyPressEvent(QKeyEvent* event) override {
        if (event->matches(QKeySequence::Cancel))
            close();
    }

  private:
    QString ShownPage() const { return QFileInfo(m_page->source().toLocalFile()).completeBaseName(); }

    bool Select(const QString& name) {
        const auto page =
            std::find_if(m_pages.begin(), m_pages.end(), [&](const THelpPage& other) { return other.name == name; });
        if (page != m_pages.end())
            m_list->setCurrentRow(static_cast<int>(page - m_pages.begin()));
        return page != m_pages.end();
    }

    std::vector<THelpPage> m_pages;
    QListWidget* m_list;
    QTextBrowser* m_page;
};

} // namespace

void ShowHelpWindow(const std::filesystem::path& folder, EHelpOrder order, std::string_view page) {
    std::vector<THelpPage> pages = HelpPages(folder);
    if (pages.empty())
        return;
    if (order == EHelpOrder::Title)
        std::sort(pages.begin(), pages.end(),
                  [](const THelpPage& a, const THelpPage& b) { return a.title.localeAwareCompare(b.title) < 0; });
    // As a child of the window in front it can be used while a dialog waits for its answer.
    QWidget* front = QApplication::activeWindow();
    if (auto* open = dynamic_cast<CHelpWindow*>(front))
        return open->ShowPage(QtText(page));
    for (QObject* child : front ? front->children() : QObjectList())
        if (auto* open = dynamic_cast<CHelpWindow*>(child))
            open->close();
    (new CHelpWindow(folder, std::move(pages), front))->ShowPage(QtText(page));
}
