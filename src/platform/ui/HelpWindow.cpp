#include "platform/ui/HelpWindow.h"

#include "platform/ui/QtText.h"

#include <QApplication>
#include <QDir>
#include <QFile>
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

std::vector<THelpTopic> HelpTopics(const std::filesystem::path& folder) {
    std::vector<THelpTopic> topics;
    const QDir files(QtText(folder.string()));
    for (const QFileInfo& file : files.entryInfoList({QStringLiteral("*.html")}, QDir::Files))
        if (const int number = file.completeBaseName().toInt())
            topics.push_back({number, TitleOf(file.filePath())});
    return topics;
}

namespace {

class CHelpWindow : public QSplitter {
  public:
    CHelpWindow(const std::filesystem::path& folder, EHelpOrder order, QWidget* parent)
        : QSplitter(parent), m_list(new QListWidget(this)), m_page(new QTextBrowser(this)) {
        setWindowFlag(Qt::Window);
        setAttribute(Qt::WA_DeleteOnClose);
        m_page->setOpenExternalLinks(true);
        std::vector<THelpTopic> topics = HelpTopics(folder);
        std::sort(topics.begin(), topics.end(), [order](const THelpTopic& a, const THelpTopic& b) {
            return order == EHelpOrder::Name ? a.title.localeAwareCompare(b.title) < 0 : a.number < b.number;
        });
        for (const THelpTopic& topic : topics) {
            auto* item = new QListWidgetItem(topic.title, m_list);
            item->setData(Qt::UserRole, topic.number);
        }
        connect(m_list, &QListWidget::currentItemChanged, this, [this, folder](const QListWidgetItem* item) {
            const std::string name = std::to_string(item->data(Qt::UserRole).toInt()) + ".html";
            m_page->setSource(QUrl::fromLocalFile(QtText((folder / name).string())));
            setWindowTitle(item->text());
        });
        resize(900, 600);
        setSizes({250, 650});
    }

    void ShowTopic(int number) {
        m_list->setCurrentRow(0);
        for (int row = 0; row < m_list->count(); ++row)
            if (m_list->item(row)->data(Qt::UserRole).toInt() == number)
                m_list->setCurrentRow(row);
        show();
        activateWindow();
    }

  private:
    QListWidget* m_list;
    QTextBrowser* m_page;
};

} // namespace

void ShowHelpWindow(const std::filesystem::path& folder, EHelpOrder order, int topic) {
    if (folder.empty() || HelpTopics(folder).empty())
        return;
    // As a child of the window in front it can be used while a dialog waits for its answer.
    QWidget* front = QApplication::activeWindow();
    if (auto* open = dynamic_cast<CHelpWindow*>(front))
        return open->ShowTopic(topic);
    for (QObject* child : front ? front->children() : QObjectList())
        if (auto* open = dynamic_cast<CHelpWindow*>(child))
            open->close();
    (new CHelpWindow(folder, order, front))->ShowTopic(topic);
}
