#pragma once

#include "services/DisplayColors.h"
#include "view/Identification.h"
#include "view/MouseModes.h"
#include "view/ui/PlotPainter.h"

#include <QAbstractScrollArea>

class CWyvDoc;

// The plot of one document. It follows the document and the user's settings by itself, and takes mouse and keys.
class CWyvView : public QAbstractScrollArea {
    Q_OBJECT

  public:
    CWyvView(CWyvDoc& document, CMouseModes& modes, QWidget* parent = nullptr);

    CWyvDoc& GetDocument() const { return m_document; }
    CMouseModes& Modes() const { return m_modes; }
    const TPlot& Plot() const { return m_plot; }
    const TPlotLayout& Layout() const { return m_layout; }
    const TDisplayColors& Colors() const { return m_colors; }
    // None also while no lines are looked for.
    const std::optional<TIdentifiedElement>& ElementAtCursor() const { return m_element; }

    // For this window only.
    void SetSettings(const TViewSettings& settings);

    // Runs an operation of the viewport, and shows what has changed: Move(&CViewport::CentreOnChannel, 300).
    template<class... TArguments>
    void Move(void (CViewport::*operation)(TArguments...), std::type_identity_t<TArguments>... arguments) {
        const CViewport before = m_plot.viewport;
        (m_plot.viewport.*operation)(arguments...);
        FollowViewport(before);
    }

  Q_SIGNALS:
    void PlotChanged();
    // The cursor's channel or the element there, when the plot has stayed the same.
    void CursorChanged();
    // With the pointer or the peak picker. The first click has placed the cursor.
    void DoubleClicked();

  protected:
    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int, int) override {} // the bars move the viewport, which repaints
    bool event(QEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

  private:
    // The left button is held with the hand or the zoom tool.
    struct TDrag {
        EMouseTool tool;
        QPoint start;
        QPoint end;
        QPoint scroll; // where a pan has come to
    };

    void ReadSettings();
    void ReadDocument();
    void FollowViewport(const CViewport& before);
    void FollowModes();
    void LayOut();
    void Identify();
    void UpdateColumn(double channel);
    void ConnectScrollBar(QScrollBar& bar, void (CViewport::*step)(EScrollStep), void (CViewport::*scrollTo)(int));
    void UpdateScrollBars();

    void Paint(QPainter& painter, const QRect& area) const;
    TPlotLook Look() const;
    void DrawCursorAndLines(CPlotPainter& plot) const;
    void DrawBand(QPainter& painter) const;
    QRect BandRect() const;
    QRegion PointerTicks() const;

    void SetPointer(std::optional<QPoint> point);
    void BeginDrag(QPoint point);
    void Pan(QPoint point);
    void StretchBand(QPoint point);
    void FinishDrag(QPoint point);
    void CancelDrag();
    void ShowCursor(Qt::MouseButton held = Qt::NoButton);
    void TurnWheel(bool towardsUser, int x);
    bool TakeKey(const QKeyEvent& key);

    CWyvDoc& m_document;
    int m_documentNumber = 0; // of the measurement that is shown
    CMouseModes& m_modes;
    TPlot m_plot;
    TPlotLayout m_layout;
    TDisplayColors m_colors;
    CPlotFonts m_fonts;
    ESeries m_identifiedSeries = SERIES_NONE;
    std::optional<TIdentifiedElement> m_element;
    bool m_hasNewContent = false; // since the last paint

    std::optional<QPoint> m_pointer; // where the ticks on the axes mark it
    std::optional<TDrag> m_drag;
    int m_wheelAngle = 0; // what is left of less than one notch
};
