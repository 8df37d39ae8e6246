#pragma once

#include "options/ApplicationOptions.h"
#include "options/ui/SAPrefsDialog.h"

class CColorButton;

class CViewPropertyPage : public CSAPrefsSubDlg {
  public:
    CViewPropertyPage(CSAPrefsDialog& dialog, TViewOptions& options);

  protected:
    void DoDataExchange(CDataExchange& exchange) override;

  private:
    TViewOptions& m_options;
};

class CScalePage : public CSAPrefsSubDlg {
  public:
    CScalePage(CSAPrefsDialog& dialog, TScaleSettings& scale);

  protected:
    void DoDataExchange(CDataExchange& exchange) override;

  private:
    void ExchangeChoice(CDataExchange& exchange);

    TScaleSettings& m_scale;
};

// A peak with everything that a plot can show, in the colours that are being chosen.
class CSampleWnd : public QWidget {
  public:
    explicit CSampleWnd(const TDisplayColors& colors) : m_colors(colors) {}

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    const TDisplayColors& m_colors;
};

class CColorsSettings : public CSAPrefsSubDlg {
  public:
    CColorsSettings(CSAPrefsDialog& dialog, TDisplayColors& colors);

  private:
    EDisplayColor Selected() const;
    void Take(const QColor& color);
    void ShowColors();

    TDisplayColors& m_colors;
    CColorButton& m_button;
    CSampleWnd& m_sample;
};
