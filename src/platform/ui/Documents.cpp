#include "platform/ui/Documents.h"

#include "platform/Files.h"
#include "platform/ui/QtText.h"

#include <QFontMetrics>
#include <QGuiApplication>
#include <QObject>

#include <algorithm>
#include <iterator>
#include <set>

namespace {

// A closed document may have asked for its end itself: it stays at least until the event loop is reached again.
class CClosedDocument : public QObject {
  public:
    explicit CClosedDocument(std::shared_ptr<CDocument> document) : m_document(std::move(document)) { deleteLater(); }

  private:
    std::shared_ptr<CDocument> m_document;
};

} // namespace

static std::string MenuText(size_t index, const std::filesystem::path& path) {
    const QFontMetrics metrics(QGuiApplication::font());
    QString name = metrics.elidedText(QtText(path.string()), Qt::ElideMiddle, 60 * metrics.averageCharWidth());
    name.replace(u'&', QStringLiteral("&&"));
    return (index < 9 ? "&" : "") + std::to_string(index + 1) + " " + name.toStdString();
}

// Not when it is in use, or on a disk that is not there now.
static bool IsGone(const std::filesystem::path& path) {
    std::error_code ignored;
    return std::filesystem::is_directory(path.parent_path(), ignored) &&
           std::filesystem::status(path, ignored).type() == std::filesystem::file_type::not_found;
}

static void Save(CDocument& document, const std::filesystem::path& path) {
    const auto alive = document.KeepAlive();
    document.DoSave(path);
}

static bool MayClose(CDocument& document) {
    const auto alive = document.KeepAlive();
    return document.SaveModified();
}

CDocuments::CDocuments(ELimit limit, CRecentFiles& recentFiles) : m_limit(limit), m_recentFiles(recentFiles) {
    const auto hasDocument = [this] { return ActiveDocument() != nullptr; };
    OnCommand(ID_FILE_NEW, [this] { NewDocument(); });
    OnCommand(
        ID_FILE_CLOSE, [this] { CloseDocument(*ActiveDocument()); }, hasDocument);
    OnCommand(
        ID_FILE_SAVE, [this] { Save(*ActiveDocument(), ActiveDocument()->GetPathName()); }, hasDocument);
    OnCommand(
        ID_FILE_SAVE_AS, [this] { Save(*ActiveDocument(), {}); }, hasDocument);
    OnCommands(
        ID_FILE_RECENT_FIRST, ID_FILE_RECENT_LAST,
        [this](int id) { OpenFiles({m_recentFiles.Paths()[id - ID_FILE_RECENT_FIRST]}); },
        [this](int id) -> TCommandState {
            const size_t index = id - ID_FILE_RECENT_FIRST;
            if (index < m_recentFiles.Paths().size())
                return {.text = MenuText(index, m_recentFiles.Paths()[index])};
            return {.enabled = false, .visible = index == 0}; // the first one says that there are none
        });
}

CDocuments::~CDocuments() = default;

bool CDocuments::IsOpen(const CDocument& document) const {
    return std::any_of(m_documents.begin(), m_documents.end(),
                       [&](const auto& other) { return other.get() == &document; });
}

bool CDocuments::MakeRoom() {
    return m_limit == ELimit::Many || m_documents.empty() || MayClose(*m_documents.front());
}

CDocument* CDocuments::TakeIn(std::unique_ptr<CDocument> document) {
    if (m_limit == ELimit::One && !m_documents.empty())
        Remove(*m_documents.front());
    return m_documents.emplace_back(std::move(document)).get();
}

CDocument* CDocuments::MakeNew() {
    std::unique_ptr<CDocument> document = MakeDocument();
    if (!document->OnNewDocument())
        return nullptr;
    CDocument* taken = TakeIn(std::move(document));
    ShowDocument(*taken);
    return taken;
}

CDocument* CDocuments::NewDocument() {
    return MakeRoom() ? MakeNew() : nullptr;
}

CDocument* CDocuments::OpenDocument(const std::filesystem::path& path) {
    CDocument* open = FindDocument(path);
    CDocument* document = open ? open : ReadDocument(path);
    if (document)
        ShowDocument(*document);
    return document;
}

void CDocuments::OpenFiles(const std::vector<std::filesystem::path>& paths) {
    for (const std::filesystem::path& path : paths)
        OpenDocument(path);
}

CDocument* CDocuments::ReadDocument(const std::filesystem::path& path) {
    if (!MakeRoom())
        return nullptr;
    std::unique_ptr<CDocument> document = MakeDocument();
    if (!document->OnOpenDocument(path)) {
        if (IsGone(path))
            m_recentFiles.Remove(path);
        return nullptr;
    }
    document->SetPathName(path);
    return TakeIn(std::move(document));
}

// A document may have closed while its own question or that of another was waiting for an answer.
void CDocuments::Remove(CDocument& document) {
    if (!IsOpen(document))
        return;
    const std::shared_ptr<CDocument> closing = document.shared_from_this();
    CloseWindows(document);
    document.OnCloseDocument(); // may wait for something, and the list may change meanwhile
    std::erase(m_documents, closing);
    new CClosedDocument(closing); // ends itself
}

bool CDocuments::CloseDocument(CDocument& document, bool ask) {
    const auto alive = document.KeepAlive();
    if (ask && IsOpen(document) && !document.SaveModified())
        return false;
    if (!IsOpen(document))
        return true; // closed before, or while its question was open
    if (m_limit == ELimit::One)
        return MakeNew() != nullptr;
    Remove(document);
    return true;
}

bool CDocuments::CloseAll(bool ask) {
    // Others may open or close while a question is open or a document closes.
    std::set<std::shared_ptr<CDocument>> agreed;
    while (!m_documents.empty()) {
        using TEntry = std::shared_ptr<CDocument>;
        const auto isToAsk = [&](const TEntry& document) { return ask && !agreed.contains(document); };
        // Where the question about one of two documents serves both, but not that about the other, it comes first.
        const auto isServedLater = [&](const TEntry& document) {
            return std::ranges::any_of(m_documents, [&](const TEntry& other) {
                return isToAsk(other) && document->IsSavedWith(*other) && !other->IsSavedWith(*document);
            });
        };
        const auto next = std::ranges::find_if(
            m_documents, [&](const TEntry& document) { return isToAsk(document) && !isServedLater(document); });
        if (next == m_documents.end())
            Remove(*m_documents.front());
        else if (const auto document = *agreed.insert(*next).first; !document->SaveModified())
            return false;
        else if (document->IsModified()) // the user gives it up, and with it what would have been saved with it
            std::ranges::copy_if(m_documents, std::inserter(agreed, agreed.end()),
                                 [&](const auto& other) { return other->IsSavedWith(*document); });
    }
    return true;
}

std::vector<CDocument*> CDocuments::OpenDocuments() const {
    std::vector<CDocument*> documents;
    for (const auto& document : m_documents)
        documents.push_back(document.get());
    return documents;
}

CDocument* CDocuments::FindDocument(const std::filesystem::path& path) const {
    for (const auto& document : m_documents)
        if (!document->GetPathName().empty() && SamePath(document->GetPathName(), path))
            return document.get();
    return nullptr;
}
