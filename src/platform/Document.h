#pragma once

#include "platform/Commands.h"
#include "platform/Questions.h"
#include "platform/RecentFiles.h"

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

// A window that shows a document.
class CDocumentView {
  public:
    virtual ~CDocumentView() = default;
    virtual void OnUpdate(int hint) = 0; // 0: everything has changed
};

// What a program opens, shows and saves, without its windows. An operation that gives false has failed or was refused:
// the user knows, and the document is as it was.
class CDocument : public CCommandTarget, public std::enable_shared_from_this<CDocument> {
  public:
    CDocument(CQuestions& questions, CRecentFiles& recentFiles) : m_questions(questions), m_recentFiles(recentFiles) {}

    // Empty until the document has a file. With a file, its name becomes the title.
    const std::filesystem::path& GetPathName() const { return m_path; }
    virtual void SetPathName(const std::filesystem::path& path, bool addToRecentFiles = true);
    const std::string& GetTitle() const { return m_title; }
    void SetTitle(std::string title) { m_title = std::move(title); }
    bool IsModified() const { return m_modified; }
    void SetModifiedFlag(bool modified = true) { m_modified = modified; }

    virtual bool OnNewDocument() { return true; }
    virtual bool OnOpenDocument(const std::filesystem::path& path) = 0;
    virtual bool OnSaveDocument(const std::filesystem::path& path) = 0;
    // Lets go of files and locks. The document lives on until no code of its own can be running.
    virtual void OnCloseDocument() {}

    // Saves to the given file, without one where AskSavePath says.
    virtual bool DoSave(const std::filesystem::path& path);
    // Asked before the document closes: offers to save what is not saved.
    virtual bool SaveModified();
    // Whether saving the other one saves this one too: when both close, one question serves both.
    virtual bool IsSavedWith(const CDocument&) const { return false; }

    // Any question runs the event loop, in which the document may be closed. Whoever goes on with the document after a
    // question holds this meanwhile. The document's own commands, DoSave and SaveModified do.
    std::shared_ptr<const void> KeepAlive() const override { return weak_from_this().lock(); }

    void AddView(CDocumentView& view) { m_views.push_back(&view); }
    void RemoveView(CDocumentView& view) { std::erase(m_views, &view); }
    void UpdateAllViews(int hint);

  protected:
    CQuestions& Questions() const { return m_questions; }
    virtual std::filesystem::path AskSavePath() { return {}; } // empty: cancelled

  private:
    CQuestions& m_questions;
    CRecentFiles& m_recentFiles;
    std::filesystem::path m_path;
    std::string m_title;
    std::vector<CDocumentView*> m_views;
    bool m_modified = false;
};
