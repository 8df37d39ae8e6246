#pragma once

#include "platform/Document.h"

#include <memory>
#include <vector>

// The open documents of a program: at most one, which the next one replaces, or any number. The program says how one
// is made and shown. Handles the commands new, close, save, save as and the recent files.
class CDocuments : public CCommandTarget {
  public:
    enum class ELimit { One, Many };

    CDocuments(ELimit limit, CRecentFiles& recentFiles);
    ~CDocuments() override;

    // Null: failed or refused; what was open is still there.
    CDocument* NewDocument();
    // A file that is open already only comes to the front.
    CDocument* OpenDocument(const std::filesystem::path& path);
    // A recent file that the user has chosen, or what was dropped on the main window.
    virtual void OpenFiles(const std::vector<std::filesystem::path>& paths);

    // Without a question when `ask` is false. Where at most one is open, an empty one takes its place.
    bool CloseDocument(CDocument& document, bool ask = true);
    // All or none: a document that the user would give up is still there when a later question is answered with Cancel.
    // None takes the place of the last one: the program may end.
    bool CloseAll(bool ask = true);

    std::vector<CDocument*> OpenDocuments() const; // in the order in which they were opened
    CDocument* FindDocument(const std::filesystem::path& path) const;
    virtual CDocument* ActiveDocument() const { return m_documents.empty() ? nullptr : m_documents.back().get(); }

  protected:
    virtual std::unique_ptr<CDocument> MakeDocument() = 0;
    // A document without a window gets one; its window comes to the front.
    virtual void ShowDocument(CDocument& document) = 0;
    virtual void CloseWindows(CDocument& document) = 0;
    // For one of several files that is not open yet. It has no window until it is shown: hundreds take seconds.
    CDocument* ReadDocument(const std::filesystem::path& path);

  private:
    bool IsOpen(const CDocument& document) const;
    bool MakeRoom();
    CDocument* MakeNew();
    CDocument* TakeIn(std::unique_ptr<CDocument> document);
    void Remove(CDocument& document);

    ELimit m_limit;
    CRecentFiles& m_recentFiles;
    std::vector<std::shared_ptr<CDocument>> m_documents;
};
