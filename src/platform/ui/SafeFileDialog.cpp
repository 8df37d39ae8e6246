#include "platform/ui/SafeFileDialog.h"

#include "platform/Resources.h"
#include "platform/ui/Application.h"
#include "platform/ui/QtText.h"
#include "platform/ui/WindowQuestions.h"

#include <QDir>
#include <QFileDialog>
#include <QFileIconProvider>
#include <QMimeDatabase>
#include <QRegularExpression>
#include <QStandardPaths>

#include <map>

namespace {

// The icons and kinds of files. Qt's own provider opens each file to find out what it is, and looking a name up in the
// table of kinds takes as long as all else. A dialog asks for every file of the folder, also for those that its filter
// hides, so each extension is looked up once. It asks on the windows' thread alone, as themes of icons need it, and to
// its end, so that this must outlive it.
class CFileKinds : public QFileIconProvider {
  public:
    QIcon icon(const QFileInfo& file) const override { return file.isDir() ? m_folder : KindOf(file).icon; }
    QString type(const QFileInfo& file) const override {
        return file.isDir() ? QFileIconProvider::type(file) : KindOf(file).name;
    }

  private:
    struct TKind {
        QIcon icon;
        QString name;
    };

    const TKind& KindOf(const QFileInfo& file) const {
        const auto [kind, isNew] = m_kinds.try_emplace(file.suffix());
        if (isNew) {
            const QMimeType type = QMimeDatabase().mimeTypeForFile(file, QMimeDatabase::MatchExtension);
            const QIcon general = QIcon::fromTheme(type.genericIconName(), m_file);
            kind->second = {QIcon::fromTheme(type.iconName(), general), type.comment()};
        }
        return kind->second;
    }

    const QIcon m_folder = QFileIconProvider::icon(Folder);
    const QIcon m_file = QFileIconProvider::icon(File);
    mutable std::map<QString, TKind> m_kinds;
};

} // namespace

CSafeFileDialog::CSafeFileDialog(EFileDialog kind, std::string_view defaultExtension, std::filesystem::path file,
                                 std::string_view filter, QWidget* parent)
    : m_kind(kind), m_extension(defaultExtension.substr(defaultExtension.rfind('.') + 1)), m_file(std::move(file)),
      m_filter(filter), m_parent(parent) {}

QStringList NameFilters(std::string_view filter) {
    static const QRegularExpression masksAtEnd(QStringLiteral(R"(\s*\([^()]*\)\s*$)"));
    const QStringList parts = QtText(filter).split(u'|');
    QStringList filters;
    for (qsizetype i = 0; i + 1 < parts.size() && !parts[i].isEmpty(); i += 2) {
        QString masks = parts[i + 1];
        masks.replace(u';', u' ').replace(QStringLiteral("*.*"), QStringLiteral("*"));
        filters.append(QString(parts[i]).remove(masksAtEnd) + QStringLiteral(" (") + masks + u')');
    }
    return filters;
}

// Whoever chooses another kind of file gets its extension.
static void TakeExtension(QFileDialog& dialog, const QString& filter) {
    static const QRegularExpression mask(QStringLiteral(R"(\*\.(\w+)(?=[^()]*\)$))"));
    QStringList extensions;
    for (const QRegularExpressionMatch& match : mask.globalMatch(filter))
        extensions.append(match.captured(1));
    if (!extensions.isEmpty() && !extensions.contains(dialog.defaultSuffix(), Qt::CaseInsensitive))
        dialog.setDefaultSuffix(extensions.first());
}

static QString DocumentsFolder() {
    const QString documents = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    return QDir(documents).exists() ? documents : QDir::homePath();
}

int CSafeFileDialog::DoModal() {
    std::error_code ignored;
    const std::filesystem::path folder = m_file.has_parent_path() ? m_file.parent_path() : m_folder;
    const bool hasFolder = std::filesystem::is_directory(folder, ignored);
    const QStringList filters = NameFilters(m_filter);
    CFileKinds kinds;
    // With its folder from the beginning: else Qt lists the last one first.
    QFileDialog dialog(m_parent ? m_parent : Application().FrontWindow(), QtText(m_title),
                       hasFolder ? QtText(folder.string()) : QString());
    dialog.setIconProvider(&kinds);
    dialog.setAcceptMode(m_kind == EFileDialog::Save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog.setFileMode(m_kind == EFileDialog::Save          ? QFileDialog::AnyFile
                       : m_kind == EFileDialog::OpenSeveral ? QFileDialog::ExistingFiles
                                                            : QFileDialog::ExistingFile);
    dialog.setNameFilters(filters);
    if (m_filterIndex >= 1 && m_filterIndex <= filters.size())
        dialog.selectNameFilter(filters[m_filterIndex - 1]);
    if (m_extension != "*")
        dialog.setDefaultSuffix(QtText(m_extension));
    const auto takeExtension = [&dialog](const QString& filter) { TakeExtension(dialog, filter); };
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, takeExtension);
    takeExtension(dialog.selectedNameFilter());

    if (!hasFolder && dialog.directory() == QDir::current()) // where the program was started means nothing to the user
        dialog.setDirectory(DocumentsFolder());
    if (hasFolder || !m_file.has_parent_path())
        dialog.selectFile(QtText(m_file.filename().string()));

    const CQuestionCursor cursor;
    if (dialog.exec() != QDialog::Accepted)
        return IDCANCEL;
    m_filterIndex = static_cast<int>(filters.indexOf(dialog.selectedNameFilter())) + 1;
    m_paths.clear();
    for (const QString& path : dialog.selectedFiles())
        m_paths.emplace_back(path.toStdString());
    return IDOK;
}

std::optional<std::filesystem::path> BrowseForFolder(QWidget* owner, const std::filesystem::path& folder,
                                                     std::string_view title) {
    CFileKinds kinds;
    QFileDialog dialog(owner ? owner : Application().FrontWindow(), QtText(title), QtText(folder.string()));
    dialog.setIconProvider(&kinds);
    dialog.setFileMode(QFileDialog::Directory);
    dialog.setOption(QFileDialog::ShowDirsOnly);
    const CQuestionCursor cursor;
    if (dialog.exec() != QDialog::Accepted)
        return {};
    return dialog.selectedFiles().first().toStdString();
}
