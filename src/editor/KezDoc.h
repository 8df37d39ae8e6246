#pragma once

#include "editor/OpenAlloysDb.h"
#include "platform/Document.h"

namespace Kez {

class CKezDoc;

// The database of a document: its changes are the document's.
class CKezDocDb : public COpenAlloysDb {
  public:
    CKezDocDb(const TEditorServices& services, CKezDoc& document) : COpenAlloysDb(services), m_document(document) {}

  protected:
    void OnChange(int changes) override;

  private:
    CKezDoc& m_document;
};

// The one document of the editor: an alloys database, or none. It is always saved where it came from.
class CKezDoc : public CDocument {
  public:
    // `open` says how opening comes to the database: it may also be a new one, or what was not saved.
    using TOpen = std::function<bool(COpenAlloysDb& db, const std::filesystem::path& path)>;
    CKezDoc(const TEditorServices& services, CRecentFiles& recentFiles, TOpen open);

    COpenAlloysDb* Db() const { return m_db.get(); } // null: none is open

    void SetPathName(const std::filesystem::path& path, bool addToRecentFiles = true) override;
    bool OnNewDocument() override;
    bool OnOpenDocument(const std::filesystem::path& path) override;
    bool OnSaveDocument(const std::filesystem::path& path) override;
    void OnCloseDocument() override { m_db.reset(); }
    bool DoSave(const std::filesystem::path& path) override;
    bool SaveModified() override;

  private:
    void OnMark(int command, EDbType type);

    TEditorServices m_services;
    TOpen m_open;
    std::unique_ptr<CKezDocDb> m_db;
};

} // namespace Kez
