#pragma once

#include "platform/ui/Dialog.h"
#include "regression/AccuracyPlot.h"

struct TDisplayColors;

// Calculated against certified concentrations, over the line on which both are equal and bands of one and two combined
// errors. Red points are further from that line than their certified error, grey ones are left out of the fit.
class CAccuracyControl : public QWidget {
    Q_OBJECT

  public:
    CAccuracyControl();

    void SetAccuracyColours(const TDisplayColors& colors); // those of the spectra, instead of its own
    void SetData(TAccuracyData data);
    const TAccuracyData& Data() const { return m_data; }
    // The plot is the largest square that fits into the upper left corner.
    int Side() const { return std::min(width(), height()); }

    QSize sizeHint() const override;

  Q_SIGNALS:
    void SampleClicked(const std::string& sample); // for each of the points under the mouse
    void DoubleClicked();                          // beside all points and marks

  protected:
    void paintEvent(QPaintEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

  private:
    bool Click(const QMouseEvent& event); // false: it has hit nothing
    void ShowTip(QPoint mouse);

    TAccuracyData m_data;
    QColor m_background{0, 0, 128};
    QColor m_line{Qt::cyan};
    QColor m_points{Qt::yellow};
};

// The plot as large as the screen allows, with the formula of the fit.
class CAccuracyControlDlg : public CDialog {
  public:
    CAccuracyControlDlg(QWidget* parent, std::string_view title, std::string_view formula, bool usesFpaOutput);

    CAccuracyControl& Plot() const { return *m_plot; }

  protected:
    bool OnInitDialog() override;

  private:
    CAccuracyControl* m_plot;
};
