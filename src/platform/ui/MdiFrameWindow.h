#pragma once

#include "platform/ui/Documents.h"
#include "platform/ui/FrameWindow.h"

#include <QPointer>

class QMdiArea;
class QMdiSubWindow;

// What stands in the child window of a document: one or several views.
class CDocumentWindow : public QWidget, public CCommandTarget {
    Q_OBJECT

  public:
    explicit CDocumentWindow(CDocument& document) : m_document(document) {}

    CDocument& Document() const { return m_document; }
    virtual CCommandTarget* ActiveView() const { return nullptr; }

  private:
    CDocument& m_document;
};

// A main window with a child window for each document.
class CMdiFrameWindow : public CFrameWindow {
    Q_OBJECT

  public:
    explicit CMdiFrameWindow(int id);

    QMdiArea& Area() { return *m_area; }
    // The child windows, the active one first.
    QList<QMdiSubWindow*> ChildWindows() const;
    CDocumentWindow* ActiveWindow() const; // null when no document is open
    CDocumentWindow* FindWindow(const CDocument& document) const;

    // Beside or above one another, in the order of ChildWindows; only the first `count` when it is above 0.
    void Tile(Qt::Orientation orientation, int count = 0);

  protected:
    CCommandTarget* ActiveView() const override;
    CCommandTarget* ActiveChild() const override { return ActiveWindow(); }
    void OnIdle() override; // titles of the child windows

  private:
    QMdiArea* m_area;
};

// Documents in child windows of a main window, which knows them from now on. A window is made when its document is
// shown for the first time.
class CMdiDocuments : public CDocuments {
  public:
    CMdiDocuments(CMdiFrameWindow& frame, CRecentFiles& recentFiles);
    ~CMdiDocuments() override; // closes the windows of documents that are still open

    CDocument* ActiveDocument() const override;

  protected:
    // The window of an open document, which is made hidden when there is none yet.
    QMdiSubWindow& ChildOf(CDocument& document);
    // All documents, as CMdiFrameWindow::Tile does it.
    void TileAll(Qt::Orientation orientation);

    virtual CDocumentWindow* MakeWindow(CDocument& document) = 0;
    void ShowDocument(CDocument& document) override;
    void CloseWindows(CDocument& document) override;

  private:
    void BringToFront(QMdiSubWindow& child);
    void MakeAllWindows();
    void ActivateFormer();

    QPointer<CMdiFrameWindow> m_frame;
};
