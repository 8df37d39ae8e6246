#include "periodic/ui/PeriodicTable.h"

#include "common/Numbers.h"
#include "common/ui/ListRows.h"
#include "periodic/Ids.h"
#include "platform/ui/QtText.h"
#include "services/Ids.h"
#include "xraydata/Symbols.h"

#include <QScrollBar>
#include <QTreeWidget>

// The database holds lower ones for what is not known.
static constexpr double LOWEST_TEMPERATURE = -300;

// Dark red would be lost on a dark desktop.
static QColor CorrectedColor(const QPalette& palette) {
    return palette.color(QPalette::Base).lightness() >= 128 ? QColor(192, 0, 0) : QColor(255, 110, 110);
}

// Replaces the rows and leaves the list at the row where it was, and scrolled as it was.
static void Refill(QTreeWidget& list, const QList<QTreeWidgetItem*>& rows) {
    const int position = list.verticalScrollBar()->value();
    const int current = list.currentIndex().row();
    list.clear();
    list.addTopLevelItems(rows);
    list.setCurrentItem(list.topLevelItem(current));
    list.doItemsLayout();
    list.verticalScrollBar()->setValue(position);
}

CPeriodicTable::EPanel CPeriodicTable::Panel() const {
    if (IsChecked(IDC_PERIODIC_SHOW_COEFFICIENTS))
        return PANEL_COEFFICIENTS;
    return IsChecked(IDC_PERIODIC_SHOW_PROPERTIES) ? PANEL_PROPERTIES : PANEL_LINES;
}

void CPeriodicTable::UpdateControls() {
    SetIndex(IDC_PERIODIC_ELEMENT, m_current == 0 ? 0 : 1);
    SetIndex(IDC_PERIODIC_PANELS, Panel());
    const bool isBalance = m_current == LIGHT_BALANCE;
    Show({IDC_PERIODIC_STRANGER}, !isBalance);
    Show({IDC_PERIODIC_STRANGER_LABEL, IDC_PERIODIC_STRANGER_VALUE}, isBalance || IsChecked(IDC_PERIODIC_STRANGER));
}

void CPeriodicTable::ReadElement() {
    TResult<TElementData> element = m_editor.ReadElement(m_current);
    m_element = element ? std::move(*element) : TElementData();
    if (!element)
        Report(element.Error());
}

void CPeriodicTable::ShowElementInfo() {
    ReadElement();
    SetText(IDC_PERIODIC_SYMBOL, ElementSymbol(m_current));
    SetText(IDC_PERIODIC_NAME, m_element.properties ? m_element.properties->Name : "");
    ShowProperties();
    ShowCoefficients();
    ShowLines();
    m_lines.scrollToTop();
}

// Hydrogen's row describes the unmeasured rest of a sample, which has no such properties.
void CPeriodicTable::ShowProperties() {
    if (!m_element.properties || m_current == LIGHT_BALANCE) {
        m_properties.clear();
        return;
    }
    const TChemicalProperties& element = *m_element.properties;
    const auto temperature = [](double value, int decimals) {
        return value < LOWEST_TEMPERATURE ? "" : SafeFormat("%.*f %s", decimals, value, LoadText(IDS_UNIT_CELSIUS));
    };
    const std::pair<int, std::string> properties[] = {
        {IDS_ATOMIC_WEIGHT, FormatDoubleFixed(element.AtWt, 3)},
        {IDS_DENSITY, element.Density < 0 ? "" : FormatDoubleFixed(element.Density, 2) + " g/cm3"},
        {IDS_MELTING_POINT, temperature(element.Melt, 2)},
        {IDS_BOILING_POINT, temperature(element.Boil, 1)},
        {IDS_FILLING_ORBITAL, element.FillOrbital},
        {IDS_OXIDATION_STATES, element.OxStates},
        {IDS_CRYSTAL_STRUCTURE, element.Xtal},
        {IDS_ANALYTICAL_SERIES, SeriesName(element.Klead ? SERIES_K : SERIES_L)},
        {IDS_COMPOUND_FORMULA, element.AssocGrossFormula},
        {IDS_COMPOUND_NAME, element.AssocPrint}};
    static_assert(std::extent_v<decltype(properties)> == ROW_COMPOUND + 1);

    QList<QTreeWidgetItem*> rows;
    for (const auto& [label, value] : properties)
        rows << new QTreeWidgetItem({QtText(LoadText(label)), QtText(value)});
    Refill(m_properties, rows);
}

void CPeriodicTable::ShowCoefficient(int id, double value) {
    ShowReal(id, value, FormatDoubleTrimmed(value));
}

void CPeriodicTable::ShowCoefficients() {
    const std::optional<TChemicalProperties>& element = m_element.properties;
    SetCaption(IDC_PERIODIC_STRANGER_LABEL,
               LoadText(m_current == LIGHT_BALANCE ? IDS_BALANCE_ATOMIC_NUMBER : IDS_STRANGER_COEFFICIENT));
    ShowCoefficient(IDC_PERIODIC_COEFFICIENT, element ? element->ConcentrationCoeff : 0);
    ShowCoefficient(IDC_PERIODIC_STRANGER_VALUE, element ? element->Stranger : 0);
    SetChecked(IDC_PERIODIC_STRANGER, element && IsStranger(m_current, element->Stranger));
}

void CPeriodicTable::ShowLines() {
    const QColor corrected = CorrectedColor(m_lines.palette());
    QList<QTreeWidgetItem*> rows;
    for (const TXrayRecord& line : m_element.lines) {
        auto* row = new QTreeWidgetItem({QtText(line.Line), QtText(FormatDoubleFixed(line.Energy, 3)),
                                         QtText(FormatDoubleFixed(line.NewProbability * 100, 3)), QtText(line.Edge)});
        rows << row;
        row->setData(COLUMN_LINE, Qt::UserRole, line.Xkey);
        Tick(*row, line.Use, COLUMN_LINE);

        if (!line.Use) {
            for (int column = COLUMN_LINE; column <= COLUMN_EDGE; ++column)
                row->setForeground(column, m_lines.palette().placeholderText());
        } else if (const TLineOriginal* original = m_editor.FindLineOriginal(line.Xkey)) {
            if (!IsSameEnergy(ValuesOfLine(line), *original))
                row->setForeground(COLUMN_ENERGY, corrected);
            if (!IsSameProbability(ValuesOfLine(line), *original))
                row->setForeground(COLUMN_PROBABILITY, corrected);
        }
    }
    Refill(m_lines, rows);
}
