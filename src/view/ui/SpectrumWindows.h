#pragma once

#include "document/OpenSpectra.h"
#include "view/MouseModes.h"
#include "view/ui/ChildFrame.h"
#include "view/ui/SpectrumPrinter.h"

// The open spectra, each in a child window of the main window, with what their plots share: the mouse mode, the
// printer, and the place of the splitter bar in new windows. That place is saved when this object goes.
class CSpectrumWindows : public COpenSpectra, public CMdiDocuments {
  public:
    CSpectrumWindows(const TServices& services, CMdiFrameWindow& frame, CRecentFiles& recentFiles);
    ~CSpectrumWindows() override;

    std::vector<CWyvDoc*> All() const override;
    CWyvDoc* Active() const override;
    void Activate(CWyvDoc& document) override;
    bool Close(CWyvDoc& document, bool ask = true) override;
    void Tile() override;
    void Tile(CWyvDoc& first, CWyvDoc& second) override;
    std::filesystem::path AskSavePath(const TSavePathRequest& request) override;
    void OpenFiles(const std::vector<std::filesystem::path>& paths) override { Open(paths); }

    // The document must be open. Where the user has not turned to it yet, its window is made, but not shown.
    CChildFrame& WindowOf(CWyvDoc& document);
    CMouseModes& Modes() const { return *m_modes; }
    CSpectrumPrinter& Printer() { return m_printer; }
    // In the order in which they were opened.
    void ActivateNextDocument();

  protected:
    CWyvDoc* NewWindow() override;
    CWyvDoc* Read(const std::filesystem::path& path) override;
    std::unique_ptr<CDocument> MakeDocument() override;
    CDocumentWindow* MakeWindow(CDocument& document) override;
    void ShowDocument(CDocument& document) override;
    void CloseWindows(CDocument& document) override;

  private:
    void FollowActiveWindow();
    Qt::Orientation TilingDirection() const;

    CMdiFrameWindow& m_frame;
    CMouseModes* m_modes; // a child of this object, so that it outlives the windows
    CSpectrumPrinter m_printer;
    double m_splitterFraction;
    QMetaObject::Connection m_activation;
};
