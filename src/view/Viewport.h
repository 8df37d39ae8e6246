#pragma once

#include <QPoint>
#include <QSize>

// A step on a scroll bar. Back is to the left or up.
enum class EScrollStep { LineBack, LineForward, PageBack, PageForward };

// Channels from the first to the last, both included.
struct TChannelSpan {
    int first = 0;
    int last = -1;
    bool operator==(const TChannelSpan&) const = default;

    bool Contains(int channel) const { return channel >= first && channel <= last; }
};

// The part of the count axis that is in the window: 0 is the top of the whole axis, 1 its bottom.
struct TVerticalWindow {
    double top = 0;
    double bottom = 1;
    bool operator==(const TVerticalWindow&) const = default;
};

// Which part of a spectrum a window shows, and the channel of the cursor. The plot is drawn in a scroll area that is
// ZoomX windows wide and ZoomY windows high. The first visible channel stands at the count axis, whatever the size of
// the window and of its left margin. Without channels nothing moves.
class CViewport {
  public:
    static constexpr int MAX_SCROLL_WIDTH = 32127; // pixels
    static constexpr int MAX_ZOOM_Y = 256;

    // Another count shows the whole spectrum, with the cursor in its middle.
    void SetChannelCount(int channels);
    void Resize(QSize size);
    void SetLeftMargin(int pixels) { m_leftMargin = pixels; }

    int ChannelCount() const { return m_channels; }
    QSize Size() const { return m_size; }
    int ZoomX() const { return m_zoomX; }
    // 0 is one step below 1: the count axis has room above the highest peak.
    int ZoomY() const { return m_zoomY; }
    // Whether the count axis follows the visible channels rather than the whole spectrum.
    bool IsScaledToVisible() const { return m_scaleToVisible; }
    TChannelSpan Visible() const { return m_visible; }
    TVerticalWindow VerticalWindow() const;
    int Cursor() const { return m_cursor; }

    QSize ScrollSize() const;
    int PlotWidth() const; // of all channels
    QPoint ScrollPosition() const;
    QPoint ScrollLimit() const;

    bool CanZoomInX() const { return m_hasRoomToZoom && HasChannelsToZoom(); }
    bool CanZoomOutX() const { return m_zoomX > 1; }
    bool CanZoomInY() const { return m_channels > 0 && !m_scaleToVisible && m_zoomY < MAX_ZOOM_Y; }
    bool CanZoomOutY() const { return m_channels > 0 && !m_scaleToVisible && m_zoomY > 0; }

    // Around the cursor.
    void ZoomInX();
    void ZoomOutX();
    // Around the middle of the visible channels. The cursor stays where it is.
    void ZoomInXAtCentre();
    void ZoomOutXAtCentre();
    // The band between two columns of the window comes to fill it, as far as the limits allow.
    void ZoomToBand(int fromX, int toX);
    // From the whole spectrum, so many steps in.
    void ZoomInOnChannel(int channel, int steps);
    // The lower edge of the window keeps its count.
    void ZoomInY();
    void ZoomOutY();
    void ToggleScaleToVisible();

    // A cursor that leaves the window comes back in its middle.
    void ScrollX(EScrollStep step);
    void ScrollXTo(int position);
    // A step back that passes the top leads to the bottom.
    void ScrollY(EScrollStep step);
    void ScrollYTo(int position);

    // A cursor that leaves the visible channels comes in at their other end.
    void StepCursor(int direction);
    void JumpCursor(int channels);
    void SetCursorFromX(int x);
    void CentreOnChannel(int channel);

    // Whether they differ in more than the cursor.
    bool ShowsOtherThan(CViewport other) const;

  private:
    bool operator==(const CViewport&) const = default;
    bool HasChannelsToZoom() const;
    bool DoubleZoomX();
    int MarginChannels() const;
    int VisibleCount() const;
    void Show(int first, int last);
    void ShowFrom(int first);
    void ShowAroundCursor();
    void ShowAroundMiddle();
    void FetchCursor();

    int m_channels = 0;
    QSize m_size{1, 1};
    int m_leftMargin = 0;
    int m_zoomX = 1;
    int m_zoomY = 1;
    bool m_hasRoomToZoom = true; // twice the scroll width is still allowed
    bool m_scaleToVisible = true;
    TChannelSpan m_visible;
    double m_leftEdge = 0; // the channel at the count axis; it has a fraction after a drag
    int m_scrollY = 0;
    int m_cursor = 0;
};
