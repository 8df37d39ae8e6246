#include "document/ui/DocumentCommands.h"

#include "common/UserSettings.h"
#include "document/Ids.h"
#include "document/OpenSpectra.h"
#include "document/WyvDoc.h"
#include "document/ui/ComentDlg.h"
#include "document/ui/CompareBar.h"
#include "document/ui/SnapshotExport.h"
#include "platform/ui/FrameWindow.h"
#include "platform/ui/WindowPlacement.h"
#include "services/CommandIds.h"
#include "services/Services.h"

static constexpr const char* LEGEND = "Legend";

CDocumentCommands::CDocumentCommands(COpenSpectra& spectra, CFrameWindow& frame)
    : m_spectra(spectra), m_frame(frame), m_legend(new CCompareBar(spectra, &frame)) {
    const auto active = [this]() -> CWyvDoc& { return *m_spectra.Active(); };
    const auto hasDocument = [this] { return m_spectra.Active() != nullptr; };
    const auto comparing = [=] { return hasDocument() && active().Comparison().IsDisplayOn(); };

    // clang-format off
    OnCommand(ID_SAVE_SPECTRUM, [=] { active().Save(); }, hasDocument);
    OnCommand(ID_SPECTRUM_PROPERTIES, [=, this] { EditSpectrumProperties(&m_frame, active()); }, hasDocument);
    OnCommand(ID_EXPORT_SNAPSHOT,
              [=, this] {
                  const TServices& services = m_spectra.Services();
                  ExportSnapshot(services.questions, active().GetProperties().snapshot, &m_frame,
                                 ProposeSnapshotPath(active(), services.settings));
              },
              [=] { return hasDocument() && active().GetProperties().snapshot.HasData(); });
    OnCommand(ID_CLEAR_ELEMENTS, [this] { OnClearElements(); },
              [=] { return hasDocument() && !active().GetMarkedElements().empty(); });
    OnCommand(ID_COMPARE_DISPLAY, [=] { active().SetComparisonShown(!comparing()); },
              [=] { return TCommandState{.enabled = hasDocument(), .checked = comparing()}; });
    OnCommand(ID_COMPARE_LEGEND, [this] { ShowCompareLegend(!m_legend->isVisible()); },
              [this] { return TCommandState{.checked = m_legend->isVisible()}; });
    // clang-format on

    connect(&spectra, &COpenSpectra::LegendRequested, this, &CDocumentCommands::ShowCompareLegend);
}

CDocumentCommands::~CDocumentCommands() {
    delete m_legend;
}

void CDocumentCommands::OnClearElements() {
    CWyvDoc& document = *m_spectra.Active();
    const CStillOpen stillOpen(document);
    const TMessageText question{IDS_CLEAR_ELEMENTS_QUESTION, {}, EIcon::Question};
    if (!m_spectra.Services().questions.Confirm(question) || !stillOpen)
        return;
    document.MarkElements({});
}

void CDocumentCommands::ShowCompareLegend(bool show) {
    // Until the user has moved it, it stands in the upper right corner of the spectra, where they have the fewest
    // peaks.
    if (show && !std::exchange(m_isLegendPlaced, true) &&
        !RestoreWindowRect(*m_legend, COMPARE_SECTION, RectNames(LEGEND))) {
        const QWidget& area = m_frame.centralWidget() ? *m_frame.centralWidget() : m_frame;
        const int margin = m_legend->fontMetrics().height();
        const int belowTitle = 3 * margin; // the buttons of a spectrum's window stay free
        m_legend->resize(m_legend->sizeHint());
        m_legend->move(area.mapToGlobal(QPoint(area.width() - m_legend->width() - margin, belowTitle)));
        MoveClearOfOthers(*m_legend);
    }
    m_legend->setVisible(show);
}

void CDocumentCommands::RestoreLegend() {
    ShowCompareLegend(Get(m_spectra.Services().settings, SHOW_LEGEND));
}

void CDocumentCommands::SaveLegend() const {
    (void)Set(m_spectra.Services().settings, SHOW_LEGEND, m_legend->isVisible());
    if (m_isLegendPlaced)
        SaveWindowRect(*m_legend, COMPARE_SECTION, RectNames(LEGEND));
}
