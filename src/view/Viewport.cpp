#include "view/Viewport.h"

#include "common/Numbers.h"

#include <algorithm>
#include <cstdlib>

static constexpr int FEWEST_VISIBLE_CHANNELS = 64;
static constexpr int LONG_SPECTRUM = 2048; // with more channels the commands stop one step earlier
static constexpr int DEEPEST_BAND_ZOOM = 1000;
static constexpr int LINES_IN_WIDTH = 20;
static constexpr int PAGES_IN_WIDTH = 2;
static constexpr int LINES_IN_VERTICAL_PAGE = 10;

static bool IsBack(EScrollStep step) {
    return step == EScrollStep::LineBack || step == EScrollStep::PageBack;
}

static bool IsPage(EScrollStep step) {
    return step == EScrollStep::PageBack || step == EScrollStep::PageForward;
}

void CViewport::SetChannelCount(int channels) {
    if (channels == m_channels)
        return;
    m_channels = channels;
    m_zoomX = m_zoomY = 1;
    m_hasRoomToZoom = true;
    m_visible = {0, channels - 1};
    m_leftEdge = 0;
    m_scrollY = 0;
    m_cursor = channels / 2;
}

void CViewport::Resize(QSize size) {
    size = size.expandedTo({1, 1});
    m_scrollY = RoundToLong(static_cast<double>(m_scrollY) * size.height() / m_size.height());
    m_size = size;
}

TVerticalWindow CViewport::VerticalWindow() const {
    const double height = ScrollSize().height();
    return {m_scrollY / height, (m_scrollY + m_size.height()) / height};
}

QSize CViewport::ScrollSize() const {
    return {m_size.width() * m_zoomX, m_size.height() * std::max(m_zoomY, 1)};
}

int CViewport::PlotWidth() const {
    return std::max(ScrollSize().width() - m_leftMargin, 1);
}

QPoint CViewport::ScrollPosition() const {
    constexpr double ROUNDING_ERROR = 1e-6; // of the way from a pixel to its channel and back
    const int x = m_channels > 0 ? static_cast<int>(PlotWidth() * m_leftEdge / m_channels + ROUNDING_ERROR) : 0;
    return {std::min(x, ScrollLimit().x()), m_scrollY};
}

QPoint CViewport::ScrollLimit() const {
    const QSize hidden = ScrollSize() - m_size;
    return {hidden.width(), hidden.height()};
}

bool CViewport::HasChannelsToZoom() const {
    return m_channels / m_zoomX > (m_channels <= LONG_SPECTRUM ? 1 : 2) * FEWEST_VISIBLE_CHANNELS;
}

// False when the limit of the scroll width is reached.
bool CViewport::DoubleZoomX() {
    const bool doubles = m_channels / m_zoomX > FEWEST_VISIBLE_CHANNELS;
    m_zoomX = doubles ? 2 * m_zoomX : std::max(m_channels / FEWEST_VISIBLE_CHANNELS, 1);
    bool fits = true;
    for (; m_zoomX > 1 && ScrollSize().width() > MAX_SCROLL_WIDTH; m_zoomX /= 2)
        fits = false;
    return fits && 2 * ScrollSize().width() <= MAX_SCROLL_WIDTH;
}

int CViewport::MarginChannels() const {
    return m_channels * m_leftMargin / PlotWidth();
}

int CViewport::VisibleCount() const {
    return std::max(m_channels / m_zoomX - MarginChannels(), 1);
}

void CViewport::Show(int first, int last) {
    m_visible.first = m_zoomX > 1 ? std::clamp(first, 0, m_channels - 1) : 0;
    m_visible.last = m_zoomX > 1 ? std::clamp(last, m_visible.first, m_channels - 1) : m_channels - 1;
    m_leftEdge = m_visible.first;
}

void CViewport::ShowFrom(int first) {
    first = std::clamp(first, 0, m_channels - VisibleCount());
    Show(first, first + VisibleCount() - 1);
}

void CViewport::ShowAroundCursor() {
    const int64_t width = ScrollSize().width();
    const int64_t x = std::min<int64_t>(width * m_cursor / m_channels - m_size.width() / 2, ScrollLimit().x());
    ShowFrom(static_cast<int>(x * m_channels / width));
    m_cursor = std::clamp(m_cursor, m_visible.first, m_visible.last);
}

void CViewport::ShowAroundMiddle() {
    const int half = RoundToLong(static_cast<double>(m_size.width() - m_leftMargin) * m_channels / PlotWidth()) / 2;
    const int middle = RoundToLong((m_visible.first + m_visible.last) / 2.0);
    // At the ends of the spectrum the window still shows as many channels.
    const int first = std::max(std::min(middle - half, m_channels - 1 - 2 * half), 0);
    Show(first, first + 2 * half);
}

void CViewport::FetchCursor() {
    if (!m_visible.Contains(m_cursor))
        m_cursor = (m_visible.first + m_visible.last) / 2;
}

void CViewport::ZoomInX() {
    if (m_channels == 0)
        return;
    m_hasRoomToZoom = DoubleZoomX();
    ShowAroundCursor();
}

void CViewport::ZoomOutX() {
    if (!CanZoomOutX())
        return;
    m_zoomX /= 2;
    m_hasRoomToZoom = true;
    ShowAroundCursor();
}

void CViewport::ZoomInXAtCentre() {
    if (!HasChannelsToZoom())
        return;
    m_hasRoomToZoom = DoubleZoomX();
    ShowAroundMiddle();
}

void CViewport::ZoomOutXAtCentre() {
    if (!CanZoomOutX())
        return;
    m_zoomX /= 2;
    m_hasRoomToZoom = true;
    ShowAroundMiddle();
}

void CViewport::ZoomToBand(int fromX, int toX) {
    if (m_channels == 0)
        return;
    SetCursorFromX((fromX + toX) / 2);
    const int zoom = fromX == toX ? DEEPEST_BAND_ZOOM : ScrollSize().width() / std::abs(fromX - toX);
    m_zoomX = std::max(zoom / 2, 1);
    m_hasRoomToZoom = zoom < 2 || DoubleZoomX();
    ShowAroundCursor();
}

void CViewport::ZoomInOnChannel(int channel, int steps) {
    if (m_channels == 0)
        return;
    m_zoomX = 1;
    for (int step = 0; step < steps; ++step) {
        m_cursor = std::clamp(channel, 0, m_channels - 1);
        ZoomInX();
    }
}

void CViewport::ZoomInY() {
    if (m_zoomY >= MAX_ZOOM_Y)
        return;
    m_scaleToVisible = false;
    m_zoomY = std::max(2 * m_zoomY, 1);
    ScrollYTo(2 * m_scrollY + m_size.height());
}

void CViewport::ZoomOutY() {
    m_scaleToVisible = false;
    m_zoomY /= 2;
    ScrollYTo((m_scrollY - m_size.height()) / 2);
}

void CViewport::ToggleScaleToVisible() {
    m_scaleToVisible = !m_scaleToVisible;
    m_zoomY = 1;
    m_scrollY = 0;
}

void CViewport::ScrollX(EScrollStep step) {
    if (!CanZoomOutX())
        return;
    const int distance = m_channels / m_zoomX / (IsPage(step) ? PAGES_IN_WIDTH : LINES_IN_WIDTH);
    ShowFrom(m_visible.first + (IsBack(step) ? -distance : distance));
    FetchCursor();
}

void CViewport::ScrollXTo(int position) {
    if (!CanZoomOutX())
        return;
    const double edge = static_cast<double>(std::clamp(position, 0, ScrollLimit().x())) * m_channels / PlotWidth();
    ShowFrom(BoundedIndex(edge, m_channels));
    m_leftEdge = edge;
    FetchCursor();
}

void CViewport::ScrollY(EScrollStep step) {
    const int limit = ScrollLimit().y();
    if (IsBack(step) ? m_scrollY == 0 : m_scrollY >= limit - 1)
        return;
    const int distance = m_zoomY * (IsPage(step) ? LINES_IN_VERTICAL_PAGE : 1);
    const int position = m_scrollY + (IsBack(step) ? -distance : distance);
    ScrollYTo(position < 0 ? limit : position);
}

void CViewport::ScrollYTo(int position) {
    m_scrollY = std::clamp(position, 0, ScrollLimit().y());
}

void CViewport::StepCursor(int direction) {
    if (m_channels == 0)
        return;
    if (direction < 0)
        m_cursor = m_cursor <= m_visible.first ? m_visible.last : m_cursor - 1;
    else
        m_cursor = m_cursor >= m_visible.last ? m_visible.first : m_cursor + 1;
}

void CViewport::JumpCursor(int channels) {
    if (m_channels == 0)
        return;
    m_cursor += channels;
    if (channels < 0 && m_cursor < m_visible.first)
        m_cursor += m_visible.last - m_visible.first;
    else if (channels > 0 && m_cursor > m_visible.last)
        m_cursor -= m_visible.last - m_visible.first;
    m_cursor = std::clamp(m_cursor, 0, m_channels - 1);
}

void CViewport::SetCursorFromX(int x) {
    if (m_channels == 0)
        return;
    const double pixel = ScrollPosition().x() + x + 1 - m_leftMargin;
    m_cursor = BoundedIndex(RoundToLong(pixel * m_channels / PlotWidth()), m_channels);
}

void CViewport::CentreOnChannel(int channel) {
    if (m_channels == 0)
        return;
    m_cursor = std::clamp(channel, 0, m_channels - 1);
    const int half = m_channels / m_zoomX / 2;
    const int first = std::max(m_cursor - half, 0);
    const int last = first == 0 ? VisibleCount() : m_cursor + half - MarginChannels();
    if (last < m_channels)
        Show(first, last);
    else
        ShowFrom(m_channels);
}

bool CViewport::ShowsOtherThan(CViewport other) const {
    other.m_cursor = m_cursor;
    return other != *this;
}
