#include "options/ui/ApplicationPages.h"

#include "common/ui/ColorButton.h"
#include "document/Ids.h"
#include "options/Ids.h"
#include "platform/ui/QtText.h"
#include "services/Ids.h"

#include <QColorDialog>
#include <QListWidget>
#include <QPainter>

#include <cmath>

CViewPropertyPage::CViewPropertyPage(CSAPrefsDialog& dialog, TViewOptions& options)
    : CSAPrefsSubDlg(IDD_PAGE_VIEW, IDS_PAGE_VIEW, dialog), m_options(options) {
    OnCommand(IDC_SHOWING_LABELS, [this] { UpdateData(); });
    OnCommand(IDC_SHOWING_DEFAULTS, [this] {
        m_options = DefaultViewOptions();
        UpdateData(false);
    });
}

void CViewPropertyPage::DoDataExchange(CDataExchange& exchange) {
    exchange.Radio(IDC_SHOWING_NAMES, m_options.view.elementRepresentation);
    exchange.Radio(IDC_SHOWING_POINTS, m_options.drawMode);
    exchange.Check(IDC_SHOWING_LOG_SCALE, m_options.view.logScale);
    exchange.Check(IDC_SHOWING_LABELS, m_options.view.showLabels);
    exchange.Check(IDC_SHOWING_LABEL_BOXES, m_options.view.showLabelBoxes);
    exchange.Check(IDC_SHOWING_SCALE, m_options.view.showScale);
    exchange.Check(IDC_SHOWING_GRID, m_options.view.showGrid);
    exchange.Check(IDC_SHOWING_AUTO_SAVE, m_options.autoSave);
    exchange.Check(IDC_SHOWING_SUBTRACT_BACKGROUND, m_options.subtractBackground);
    exchange.Check(IDC_SHOWING_VERTICAL_TILING, m_options.verticalTiling);
    exchange.Check(IDC_SHOWING_ALL_MESSAGES, m_options.showAllMessages);
    Enable({IDC_SHOWING_LABEL_BOXES}, m_options.view.showLabels);
}

CScalePage::CScalePage(CSAPrefsDialog& dialog, TScaleSettings& scale)
    : CSAPrefsSubDlg(IDD_PAGE_SCALE, IDS_PAGE_SCALE, dialog), m_scale(scale) {
    for (const int id : {IDC_SCALING_ON, IDC_SCALING_LIVE_TIME, IDC_SCALING_REAL_TIME, IDC_SCALING_MAXIMUM,
                         IDC_SCALING_RANGE, IDC_SCALING_BACKGROUND})
        OnCommand(id, [this] {
            // A wrong range must be corrected before its fields go grey, so the buttons go back.
            if (!UpdateData()) {
                CDataExchange back(*this, false);
                ExchangeChoice(back);
            }
        });
    OnCommand(IDC_SCALING_DEFAULTS, [this] {
        m_scale = {};
        UpdateData(false);
    });
}

void CScalePage::DoDataExchange(CDataExchange& exchange) {
    ExchangeRange(exchange, IDC_SCALING_RANGE_FROM, m_scale.range.from, IDC_SCALING_RANGE_TO, m_scale.range.to);
    ExchangeRange(exchange, IDC_SCALING_BACKGROUND_FROM, m_scale.backgroundRange.from, IDC_SCALING_BACKGROUND_TO,
                  m_scale.backgroundRange.to);
    ExchangeChoice(exchange);
}

void CScalePage::ExchangeChoice(CDataExchange& exchange) {
    exchange.Check(IDC_SCALING_ON, m_scale.on);
    exchange.Radio(IDC_SCALING_LIVE_TIME, m_scale.by);
    Enable({IDC_SCALING_KINDS}, m_scale.on);
    Enable({IDC_SCALING_RANGE_FROM, IDC_SCALING_RANGE_TO}, m_scale.Is(ERelativeScale::RangeMean));
    Enable({IDC_SCALING_BACKGROUND_FROM, IDC_SCALING_BACKGROUND_TO}, m_scale.Is(ERelativeScale::BackgroundRangeMean));
}

void CSampleWnd::paintEvent(QPaintEvent*) {
    static constexpr int MARGIN = 10;
    static constexpr int GRID_CELLS = 6;
    static constexpr int SAMPLES = 100;
    const int w = width();
    const int h = height();
    const int base = h - MARGIN;
    // The peak stands in the middle and leaves a little room above.
    const auto heightAt = [h](int sample) { return h * std::exp(-2 * std::pow((sample - 50) / 25.0, 2)) / 1.1; };

    QPainter painter(this);
    painter.fillRect(rect(), m_colors[EDisplayColor::InactiveBackground]);
    painter.fillRect(2 * MARGIN, 0, w - 4 * MARGIN, h, m_colors[EDisplayColor::Background]);
    painter.fillRect(w - MARGIN, 0, MARGIN, h, m_colors[EDisplayColor::DisabledBackground]);

    painter.setPen(m_colors[EDisplayColor::Grid]);
    for (int line = 0; line <= GRID_CELLS; line++) {
        painter.drawLine(0, h - h / GRID_CELLS * line, w, h - h / GRID_CELLS * line);
        painter.drawLine(w / GRID_CELLS * line, 0, w / GRID_CELLS * line, h);
    }

    painter.setPen(m_colors[EDisplayColor::Histogram]);
    for (int sample = 0; sample < SAMPLES; sample += 2) {
        const int x = w * sample / SAMPLES;
        const int y = static_cast<int>(base - heightAt(sample));
        painter.fillRect(x, y, 2, 2, m_colors[EDisplayColor::Spectrum]);
        if (y + 2 < base)
            painter.drawLine(x, y + 2, x, base);
    }

    painter.setPen(m_colors[EDisplayColor::Pointer]);
    painter.drawLine(w / 2, 0, w / 2, h);

    painter.setPen(m_colors[EDisplayColor::KlmPointer]);
    for (const auto& [x, divisor] : {std::pair(w / 3, 1), {w / 2 + w / 6 - 4, 2}, {w / 2 + w / 3 - 4, 3}})
        painter.drawLine(x, static_cast<int>(base - heightAt(SAMPLES / 3) / divisor), x, base);

    painter.setPen(m_colors[EDisplayColor::Text]);
    painter.drawText(w / 2 + 15, MARGIN + fontMetrics().ascent(), QtText("Cu Kβ"));
}

// In the order of EDisplayColor.
static constexpr int COLOUR_NAMES[DISPLAY_COLOR_COUNT] = {
    IDS_COLOUR_BACKGROUND,
    IDS_COLOUR_INACTIVE_BACKGROUND,
    IDS_COLOUR_DISABLED_BACKGROUND,
    IDS_SPECTRUM,
    IDS_COLOUR_HISTOGRAM,
    IDS_COLOUR_POINTER,
    IDS_COLOUR_KLM_POINTER,
    IDS_COLOUR_TEXT,
    IDS_COLOUR_GRID,
    IDS_COLOUR_SELECTED_ELEMENT,
};

CColorsSettings::CColorsSettings(CSAPrefsDialog& dialog, TDisplayColors& colors)
    : CSAPrefsSubDlg(IDD_PAGE_COLOURS, IDS_PAGE_COLOURS, dialog), m_colors(colors),
      m_button(*Place(IDC_COLOURS_BUTTON, new CColorButton)),
      m_sample(*Place(IDC_COLOURS_SAMPLE, new CSampleWnd(colors))) {
    auto* list = Control<QListWidget>(IDC_COLOURS_LIST);
    for (const int name : COLOUR_NAMES)
        list->addItem(QtText(LoadText(name)));
    list->setCurrentRow(0);
    m_button.SetDefaultText(QtText(LoadText(IDS_COLOUR_DEFAULT)));
    m_button.SetCustomText(QtText(LoadText(IDS_MORE_COLOURS)));
    ShowColors();

    connect(list, &QListWidget::currentRowChanged, this, &CColorsSettings::ShowColors);
    connect(list, &QListWidget::itemDoubleClicked, this, [this] {
        if (const QColor color = QColorDialog::getColor(m_colors[Selected()], this); color.isValid())
            Take(color);
    });
    connect(&m_button, &CColorButton::Selected, this,
            [this] { Take(m_button.GetColor().isValid() ? m_button.GetColor() : m_button.GetDefaultColor()); });
    OnCommand(IDC_COLOURS_DEFAULTS, [this] {
        m_colors = DefaultDisplayColors();
        ShowColors();
    });
}

EDisplayColor CColorsSettings::Selected() const {
    return static_cast<EDisplayColor>(std::max(0, Control<QListWidget>(IDC_COLOURS_LIST)->currentRow()));
}

void CColorsSettings::Take(const QColor& color) {
    m_colors[Selected()] = color;
    ShowColors();
}

// With an outline, for colours like that of the list itself. The selection does not tint it.
static QIcon Swatch(const QColor& color, const QWidget& list) {
    const int side = list.fontMetrics().height();
    QPixmap picture(side, side);
    picture.fill(list.palette().color(QPalette::Dark));
    QPainter(&picture).fillRect(1, 1, side - 2, side - 2, color);
    QIcon icon(picture);
    icon.addPixmap(picture, QIcon::Selected);
    return icon;
}

void CColorsSettings::ShowColors() {
    const auto* list = Control<QListWidget>(IDC_COLOURS_LIST);
    for (int row = 0; row < list->count(); row++)
        list->item(row)->setIcon(Swatch(m_colors.all[row], *list));
    m_button.SetDefaultColor(DefaultDisplayColors()[Selected()]);
    m_button.SetColor(m_colors[Selected()]);
    m_sample.update();
}
