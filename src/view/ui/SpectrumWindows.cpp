#include "view/ui/SpectrumWindows.h"

#include "common/UserSettings.h"
#include "document/WyvDoc.h"
#include "platform/ui/Application.h"
#include "platform/ui/SafeFileDialog.h"
#include "services/CommandIds.h"
#include "services/Services.h"

#include <QMdiArea>
#include <QMdiSubWindow>

static double ReadSplitterFraction(const CSettings& settings) {
    const std::optional<double> stored = ParseDouble(Get(settings, SPLITTER_POSITION));
    return stored && *stored >= 0 && *stored <= 1 ? *stored : CChildFrame::USUAL_FRACTION;
}

CSpectrumWindows::CSpectrumWindows(const TServices& services, CMdiFrameWindow& frame, CRecentFiles& recentFiles)
    : COpenSpectra(services, recentFiles), CMdiDocuments(frame, recentFiles), m_frame(frame),
      m_modes(new CMouseModes(services.questions, this)), m_printer(services.questions),
      m_splitterFraction(ReadSplitterFraction(services.settings)),
      m_activation(connect(&frame.Area(), &QMdiArea::subWindowActivated, this, [this] { FollowActiveWindow(); })) {
    RemoveCommand(ID_FILE_NEW);
    OnCommand(ID_FILE_NEW, [this] { New(); });
    OnCommand(ID_FILE_PRINT_SETUP, [this] { m_printer.SetUp(&m_frame); });
}

CSpectrumWindows::~CSpectrumWindows() {
    disconnect(m_activation);
    // Nobody is left to be told of a failure, and it costs only the place of a bar.
    (void)Set(Services().settings, SPLITTER_POSITION, SafeFormat("%f", m_splitterFraction));
}

std::vector<CWyvDoc*> CSpectrumWindows::All() const {
    std::vector<CWyvDoc*> all;
    for (CDocument* document : OpenDocuments())
        all.push_back(static_cast<CWyvDoc*>(document));
    return all;
}

CWyvDoc* CSpectrumWindows::Active() const {
    return static_cast<CWyvDoc*>(ActiveDocument());
}

CChildFrame& CSpectrumWindows::WindowOf(CWyvDoc& document) {
    return *static_cast<CChildFrame*>(ChildOf(document).widget());
}

void CSpectrumWindows::Activate(CWyvDoc& document) {
    ShowDocument(document);
}

void CSpectrumWindows::ActivateNextDocument() {
    const std::vector<CWyvDoc*> all = All();
    if (const auto active = std::ranges::find(all, Active()); active != all.end())
        Activate(active + 1 == all.end() ? *all.front() : *active[1]);
}

bool CSpectrumWindows::Close(CWyvDoc& document, bool ask) {
    return CloseDocument(document, ask);
}

Qt::Orientation CSpectrumWindows::TilingDirection() const {
    return IsVerticalTiling(Services().settings) ? Qt::Horizontal : Qt::Vertical;
}

void CSpectrumWindows::Tile() {
    TileAll(TilingDirection());
}

// The frame tiles the windows that were active last, the active one first.
void CSpectrumWindows::Tile(CWyvDoc& first, CWyvDoc& second) {
    Activate(second);
    Activate(first);
    m_frame.Tile(TilingDirection(), 2);
}

std::filesystem::path CSpectrumWindows::AskSavePath(const TSavePathRequest& request) {
    CSafeFileDialog dialog(EFileDialog::Save, request.extension, request.name, LoadText(request.filterText),
                           Application().FrontWindow());
    dialog.SetFolder(request.folder);
    return dialog.DoModal() == IDOK ? dialog.GetPathName() : std::filesystem::path();
}

CWyvDoc* CSpectrumWindows::NewWindow() {
    return static_cast<CWyvDoc*>(NewDocument());
}

CWyvDoc* CSpectrumWindows::Read(const std::filesystem::path& path) {
    return static_cast<CWyvDoc*>(ReadDocument(path));
}

std::unique_ptr<CDocument> CSpectrumWindows::MakeDocument() {
    return MakeSpectrumDocument();
}

CDocumentWindow* CSpectrumWindows::MakeWindow(CDocument& document) {
    auto& spectrum = static_cast<CWyvDoc&>(document);
    auto* window = new CChildFrame(spectrum, *this, m_splitterFraction);
    connect(window, &CChildFrame::FractionChanged, this, [this](double fraction) { m_splitterFraction = fraction; });
    connect(window, &CChildFrame::NextRequested, this, [this] { ActivateNextDocument(); });
    return window;
}

// The area says nothing of its windows while the main window is hidden or another program is in front.
void CSpectrumWindows::ShowDocument(CDocument& document) {
    CMdiDocuments::ShowDocument(document);
    m_frame.FindWindow(document)->setFocus();
    FollowActiveWindow();
}

void CSpectrumWindows::CloseWindows(CDocument& document) {
    if (m_modes->IsPicking(static_cast<CWyvDoc&>(document)))
        m_modes->EndPicking();
    CMdiDocuments::CloseWindows(document);
    FollowActiveWindow();
}

void CSpectrumWindows::FollowActiveWindow() {
    if (const auto* window = static_cast<CChildFrame*>(m_frame.ActiveWindow()))
        m_splitterFraction = window->Fraction();
    OnActiveChanged();
}
