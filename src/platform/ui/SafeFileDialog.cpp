#include "platform/ui/SafeFileDialog.h"

#include "platform/Resources.h"
#include "platform/ui/Application.h"
#include "platform/ui/QtText.h"
#include "platform/ui/WindowQuestions.h"

#include <QDir>
#include <QFileDialog>
#include <QRegularExpression>
#include <QStandardPaths>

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
    QFileDialog dialog(m_parent ? m_parent : Application().FrontWindow(), QtText(m_title));
    dialog.setAcceptMode(m_kind == EFileDialog::Save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog.setFileMode(m_kind == EFileDialog::Save          ? QFileDialog::AnyFile
                       : m_kind == EFileDialog::OpenSeveral ? QFileDialog::ExistingFiles
                                                            : QFileDialog::ExistingFile);
    const QStringList filters = NameFilters(m_filter);
    dialog.setNameFilters(filters);
    if (m_filterIndex >= 1 && m_filterIndex <= filters.size())
        dialog.selectNameFilter(filters[m_filterIndex - 1]);
    if (m_extension != "*")
        dialog.setDefaultSuffix(QtText(m_extension));
    const auto takeExtension = [&dialog](const QString& filter) { TakeExtension(dialog, filter); };
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, takeExtension);
    takeExtension(dialog.selectedNameFilter());

    std::error_code ignored;
    const std::filesystem::path folder = m_file.has_parent_path() ? m_file.parent_path() : m_folder;
    const bool hasFolder = std::filesystem::is_directory(folder, ignored);
    if (hasFolder)
        dialog.setDirectory(QtText(folder.string()));
    else if (dialog.directory() == QDir::current()) // where the program was started means nothing to the user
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
    const CQuestionCursor cursor;
    const QString chosen = QFileDialog::getExistingDirectory(owner ? owner : Application().FrontWindow(), QtText(title),
                                                             QtText(folder.string()));
    if (chosen.isEmpty())
        return {};
    return chosen.toStdString();
}
