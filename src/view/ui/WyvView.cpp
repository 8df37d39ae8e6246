#include "view/ui/WyvView.h"

#include "document/WyvDoc.h"
#include "platform/Resources.h"
#include "platform/ui/QtText.h"
#include "products/ProductSession.h"
#include "services/Changes.h"
#include "services/Services.h"
#include "view/Ids.h"

#include <QScrollBar>

static constexpr int TEXT_SIZE = 12; // pixels
static constexpr int TAIL_SIZE = 10;

CWyvView::CWyvView(CWyvDoc& document, CMouseModes& modes, QWidget* parent)
    : QAbstractScrollArea(parent), m_document(document), m_modes(modes), m_fonts(TEXT_SIZE, TAIL_SIZE) {
    setFrameShape(QFrame::NoFrame);
    setFocusPolicy(Qt::StrongFocus);
    setWhatsThis(QtText(LoadText(IDS_PLOT_POPUP)));
    setContextMenuPolicy(Qt::PreventContextMenu);
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    viewport()->setMouseTracking(true);
    ConnectScrollBar(*horizontalScrollBar(), &CViewport::ScrollX, &CViewport::ScrollXTo);
    ConnectScrollBar(*verticalScrollBar(), &CViewport::ScrollY, &CViewport::ScrollYTo);

    const CChanges* changes = &document.Services().changes;
    connect(&document, &CWyvDoc::Changed, this, &CWyvView::ReadDocument);
    connect(&document, &CWyvDoc::ProgressChanged, this, [this] {
        if (m_plot.content.tubeVoltage && m_plot.content.tubeVoltage != m_document.GetSpectrum().voltage)
            ReadDocument();
    });
    connect(changes, &CChanges::Display, this, &CWyvView::ReadSettings);
    // The product says whether the tube's voltage counts, and its database where the lines lie.
    for (const auto signal : {&CChanges::Products, &CChanges::Acquisition, &CChanges::Processing})
        connect(changes, signal, this, &CWyvView::ReadDocument);
    connect(&modes, &CMouseModes::Changed, this, &CWyvView::FollowModes);

    m_plot.viewport.Resize(viewport()->size());
    ReadSettings();
    FollowModes();
}

void CWyvView::ReadSettings() {
    m_colors = ReadDisplayColors(m_document.Services().settings);
    m_plot.settings = ReadViewSettings(m_document.Services().settings);
    ReadDocument();
}

void CWyvView::SetSettings(const TViewSettings& settings) {
    m_plot.settings = settings;
    Identify();
    LayOut();
}

void CWyvView::ReadDocument() {
    m_plot.content = MakePlotContent(m_document);
    m_plot.viewport.SetChannelCount(m_plot.content.channels);
    m_plot.all = ComputeExtremes(m_plot.content, {0, m_plot.content.channels - 1});
    m_hasNewContent = true;
    const int number = m_document.GetDocumentNumber();
    const bool isOtherMeasurement = std::exchange(m_documentNumber, number) != number;
    if ((isOtherMeasurement || m_plot.content.isEmpty) && m_modes.IsPicking(m_document))
        m_modes.EndPicking();
    Identify();
    LayOut();
}

void CWyvView::LayOut() {
    m_plot.visible = ComputeExtremes(m_plot.content, m_plot.viewport.Visible());
    m_layout = LayOutWindow(m_plot, m_fonts.Measure());
    viewport()->update();
    Q_EMIT PlotChanged();
    UpdateScrollBars();
}

void CWyvView::Identify() {
    const CWyvDatabase* database = m_document.Services().products.Database().Get();
    std::optional<TIdentifiedElement> element;
    if (database && m_identifiedSeries != SERIES_NONE && m_plot.content.channels > 0)
        element = IdentifyElementAtCursor(*database, m_plot.viewport.Cursor(), m_plot.content.calibration,
                                          m_identifiedSeries, m_plot.settings.elementRepresentation);
    if (element == m_element)
        return;
    for (const auto& shown : {m_element, element})
        for (const TIdentifiedLine& line : shown ? shown->lines : std::vector<TIdentifiedLine>())
            UpdateColumn(line.channel);
    m_element = std::move(element);
}

void CWyvView::UpdateColumn(double channel) {
    viewport()->update(m_layout.geometry.X(channel) - 1, 0, 4, viewport()->height());
}

void CWyvView::FollowViewport(const CViewport& before) {
    const bool hasCursorMoved = before.Cursor() != m_plot.viewport.Cursor();
    if (hasCursorMoved)
        Identify();
    if (m_plot.viewport.ShowsOtherThan(before)) {
        LayOut();
    } else if (hasCursorMoved) {
        UpdateColumn(before.Cursor());
        UpdateColumn(m_plot.viewport.Cursor());
        Q_EMIT CursorChanged();
    }
}

void CWyvView::FollowModes() {
    if (m_drag && m_drag->tool != m_modes.Tool())
        CancelDrag();
    ShowCursor(m_drag ? Qt::LeftButton : Qt::NoButton);
    if (m_identifiedSeries == m_modes.IdentifiedSeries())
        return;
    m_identifiedSeries = m_modes.IdentifiedSeries();
    Identify();
    viewport()->update();
    Q_EMIT CursorChanged();
}

void CWyvView::resizeEvent(QResizeEvent*) {
    Move(&CViewport::Resize, viewport()->size());
}

void CWyvView::ConnectScrollBar(QScrollBar& bar, void (CViewport::*step)(EScrollStep),
                                void (CViewport::*scrollTo)(int)) {
    static constexpr std::pair<int, EScrollStep> STEPS[] = {
        {QAbstractSlider::SliderSingleStepSub, EScrollStep::LineBack},
        {QAbstractSlider::SliderSingleStepAdd, EScrollStep::LineForward},
        {QAbstractSlider::SliderPageStepSub, EScrollStep::PageBack},
        {QAbstractSlider::SliderPageStepAdd, EScrollStep::PageForward},
    };
    connect(&bar, &QScrollBar::actionTriggered, this, [this, step](int action) {
        for (const auto& [known, kind] : STEPS)
            if (action == known) {
                Move(step, kind);
                UpdateScrollBars(); // takes back the bar's own step, also when nothing has moved
            }
    });
    connect(&bar, &QScrollBar::valueChanged, this, [this, scrollTo](int value) { Move(scrollTo, value); });
}

// A bar that comes or goes resizes the plot, which leads here again.
void CWyvView::UpdateScrollBars() {
    const CViewport& shown = m_plot.viewport;
    const auto set = [](QScrollBar& bar, int limit, int page, int position) {
        constexpr int LINES_IN_PAGE = 20; // for the wheel over the bar
        const QSignalBlocker blocker(bar);
        bar.setRange(0, limit);
        bar.setPageStep(page);
        bar.setSingleStep(std::max(page / LINES_IN_PAGE, 1));
        bar.setSliderPosition(position);
        bar.setValue(position);
    };
    set(*horizontalScrollBar(), shown.ScrollLimit().x(), shown.Size().width(), shown.ScrollPosition().x());
    set(*verticalScrollBar(), shown.ScrollLimit().y(), shown.Size().height(), shown.ScrollPosition().y());

    const auto policy = [](int zoom) { return zoom > 1 ? Qt::ScrollBarAlwaysOn : Qt::ScrollBarAlwaysOff; };
    if (horizontalScrollBarPolicy() != policy(shown.ZoomX()))
        setHorizontalScrollBarPolicy(policy(shown.ZoomX()));
    if (verticalScrollBarPolicy() != policy(shown.ZoomY()))
        setVerticalScrollBarPolicy(policy(shown.ZoomY()));
}
