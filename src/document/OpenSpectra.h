#pragma once

#include "document/FileFailures.h"

#include <QObject>

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

class CAcquirer;
class CRecentFiles;
class CWyvDoc;
enum class EDoubt;
struct TServices;

// What a dialog for saving a spectrum starts with. It asks before a file is replaced.
struct TSavePathRequest {
    std::filesystem::path folder;
    std::string name;      // may be empty
    std::string extension; // with its dot, for a name that is typed without one
    int filterText = 0;    // the number of a text in the form "name|mask|"
};

// The open spectrum documents. This class numbers them and pairs twins; their windows are left to the class that
// derives from it. Whoever keeps a document across a dialog or a wait keeps its number and calls Find afterwards.
class COpenSpectra : public QObject {
    Q_OBJECT
    Q_MOC_INCLUDE("document/WyvDoc.h")

  public:
    COpenSpectra(const TServices& services, CRecentFiles& recentFiles);
    ~COpenSpectra() override;

    // In the order in which they were opened.
    virtual std::vector<CWyvDoc*> All() const = 0;
    // Null when none is open.
    virtual CWyvDoc* Active() const = 0;
    virtual void Activate(CWyvDoc& document) = 0;
    // False when the user keeps the document open. Its twin stays in any case.
    virtual bool Close(CWyvDoc& document, bool ask = true) = 0;
    // Arranges all windows, or these two alone, in the direction that the user prefers. The first comes to the left or
    // the top, and becomes the active one.
    virtual void Tile() = 0;
    virtual void Tile(CWyvDoc& first, CWyvDoc& second) = 0;
    // Empty when the user cancels.
    virtual std::filesystem::path AskSavePath(const TSavePathRequest& request) = 0;

    // An empty document of the kind that the active product measures first, or the light-element twin of `main`. It
    // becomes the active one.
    CWyvDoc* New(CWyvDoc* main = nullptr);
    // Opens the files with their twins, and tells the user of all that fail in one message. The last one that can be
    // read comes to the front, takes the place of the empty documents, and is tiled with its twin; a file that was open
    // already only comes to the front.
    void Open(const std::vector<std::filesystem::path>& files);

    // Null when no open document has the number or the file.
    CWyvDoc* Find(int documentNumber) const;
    CWyvDoc* FindByPath(const std::filesystem::path& path) const;
    void CloseEmptyDocumentsExcept(const CWyvDoc& kept);

    // The acquisition names itself here when it is made, and null when it goes. Without one nothing is being measured.
    void SetAcquirer(CAcquirer* acquirer) { m_acquirer = acquirer; }
    CAcquirer* Acquirer() const { return m_acquirer; }

    const TServices& Services() const { return m_services; }

  Q_SIGNALS:
    // The document is about to leave the list.
    void Closing(CWyvDoc* document);
    // Null when the last document has closed.
    void ActiveChanged(CWyvDoc* document);
    // The signals of these names of all documents.
    void Changed(CWyvDoc* document);
    void ProgressChanged(CWyvDoc* document);
    void ReportRequested(CWyvDoc* document);
    // For each doubt about a result that a document has got.
    void ResultDoubted(EDoubt doubt);
    void LegendRequested(bool visible);

  protected:
    // Both take a document from MakeSpectrumDocument, run its OnNewDocument or OnOpenDocument, and list it, as
    // CDocuments does. A new one becomes active; one that is read is not shown yet. Null after a failure.
    virtual CWyvDoc* NewWindow() = 0;
    virtual CWyvDoc* Read(const std::filesystem::path& path) = 0;

    std::unique_ptr<CWyvDoc> MakeSpectrumDocument();
    // To be called whenever Active may have changed.
    void OnActiveChanged();

  private:
    friend class CWyvDoc;

    CWyvDoc* ReadWithTwin(const std::filesystem::path& path);
    int NextDocumentNumber() { return ++m_documentCounter; }
    int NextUntitledNumber(int held);
    void ReleaseUntitledNumber(const CWyvDoc& document);

    const TServices& m_services;
    CRecentFiles& m_recentFiles;
    CAcquirer* m_acquirer = nullptr;
    const CWyvDoc* m_announced = nullptr; // the active document as ActiveChanged last told it
    int m_documentCounter = 0;
    int m_untitledCounter = 0;
    std::vector<TFileFailure> m_failures; // of the files that are being opened
};

// Measurements go on while a dialog is open, and a run may close a document or reset it for the next sample. This tells
// afterwards whether the document is still there with what it held before.
class CStillOpen {
  public:
    explicit CStillOpen(const CWyvDoc& document);
    explicit operator bool() const { return m_spectra.Find(m_number) != nullptr; }

  private:
    const COpenSpectra& m_spectra;
    int m_number;
};
