#include "reports/ReportColumns.h"

#include "common/FindBy.h"
#include "common/Numbers.h"
#include "common/UserSettings.h"
#include "periodic/Ids.h"
#include "platform/Resources.h"
#include "reports/Ids.h"

#include <functional>
#include <limits>
#include <numeric>

static constexpr int INDIVIDUAL_WIDTH = 70;

namespace {

// A column with its part of the rows.
template<class TRow>
struct TColumnOf : TReportColumn {
    using TCell = std::function<std::string(const TRow&)>;
    TCell cell;
    std::vector<TCell> numbers; // that decide its order; without them the cells' texts do
};

} // namespace

int PlaceOfColumn(std::span<const TReportColumn> columns, int id) {
    const auto found = std::ranges::find(columns, id, &TReportColumn::id);
    return found == columns.end() ? -1 : static_cast<int>(found - columns.begin());
}

static std::vector<TColumnOf<TReportDisplayRow>> ConcentrationColumns(const TReportData& data,
                                                                      ECellAlignment elementAlignment) {
    using enum ECellAlignment;
    using TRow = TReportDisplayRow;
    // The individual results need the room of two others.
    const auto alone = [&](int width) { return data.individualCaptions.empty() ? width : 0; };
    std::vector<TColumnOf<TRow>> columns = {
        {{CONC_NUMBER, LoadText(IDS_REPORT_ATOMIC_NUMBER), Centre, 60}, &TRow::numberText, {&TRow::numberText}},
        {{CONC_ELEMENT, LoadText(IDS_COLUMN_ELEMENT), elementAlignment, 87 + alone(5)}, &TRow::nameText},
        {{CONC_LINE, LoadText(IDS_REPORT_SERIES), Centre, alone(80)}, &TRow::lineText},
        {{CONC_INTENSITY, data.intensityCaption, Right, alone(125)}, &TRow::intensityText, {&TRow::intensityText}},
    };
    for (int i = 0; const std::string& caption : data.individualCaptions) {
        const auto cell = [i](const TRow& row) { return row.individualTexts[i]; };
        columns.push_back({{CONC_FIRST_INDIVIDUAL + i++, caption, Right, INDIVIDUAL_WIDTH, true}, cell, {cell}});
    }
    columns.push_back({{CONC_VALUE, data.concentrationCaption, Right, 135},
                       &TRow::cellText,
                       {&TRow::concentrationText, &TRow::secondText}});
    return columns;
}

static std::vector<TColumnOf<TReportComplianceRow>> ComplianceColumns(const TReportData& data,
                                                                      ECellAlignment elementAlignment) {
    using enum ECellAlignment;
    const auto text = [](std::string TComplianceRow::*member) {
        return [member](const TReportComplianceRow& row) { return row.texts.*member; };
    };
    using TTexts = TComplianceRow;
    return {
        {{COMP_NUMBER, LoadText(IDS_REPORT_ATOMIC_NUMBER), Centre, 55}, text(&TTexts::number), {text(&TTexts::number)}},
        {{COMP_ELEMENT, LoadText(IDS_COLUMN_ELEMENT), elementAlignment, 75}, text(&TTexts::element)},
        {{COMP_ACCEPTED, data.standardAcceptedCaption, Centre, 110}, text(&TTexts::passedLimits)},
        {{COMP_MEASURED, data.standardConcCaption, Right, 105}, text(&TTexts::value), {text(&TTexts::concentration)}},
        {{COMP_VERDICT, LoadText(IDS_REPORT_ELEMENT_VERDICT), Centre, 90}, text(&TTexts::marking)},
    };
}

template<class TRow>
static TReportList MakeList(const std::vector<TColumnOf<TRow>>& columns, const std::vector<TRow>& rows) {
    TReportList list{{columns.begin(), columns.end()}, {}};
    for (const TRow& row : rows)
        for (std::vector<std::string>& cells = list.rows.emplace_back(); const TColumnOf<TRow>& column : columns)
            cells.push_back(column.cell(row));
    return list;
}

TReportList MakeReportList(EReportPage page, const TReportData& data, bool showsSymbols) {
    const ECellAlignment alignment = showsSymbols ? ECellAlignment::Centre : ECellAlignment::Left;
    return page == EReportPage::Compliance ? MakeList(ComplianceColumns(data, alignment), data.complianceRows)
                                           : MakeList(ConcentrationColumns(data, alignment), data.displayRows);
}

template<class TRow>
static void SortRows(std::span<TRow> rows, const std::vector<TColumnOf<TRow>>& columns, TSortMode mode) {
    const TColumnOf<TRow>* column = FindBy(columns, &TReportColumn::id, mode.column);
    if (!column)
        return;
    mode.Sort(rows, [column](const TRow& row) {
        std::vector<double> numbers;
        for (const auto& number : column->numbers) // a text that is no number comes before all numbers
            numbers.push_back(ParseDouble(number(row)).value_or(std::numeric_limits<double>::lowest()));
        return std::pair(numbers, numbers.empty() ? column->cell(row) : "");
    });
}

void SortDisplayRows(TReportData& data) {
    std::span<TReportDisplayRow> rows = data.displayRows;
    if (const size_t fixed = data.outputSettings.fixedElements.size(); fixed > 0 && !data.outputSettings.sortFixed) {
        std::ranges::stable_sort(rows, {}, &TReportDisplayRow::fixedIndex);
        rows = rows.subspan(std::min(fixed, rows.size()));
    }
    SortRows(rows, ConcentrationColumns(data, {}), data.concSortMode);
}

void SortComplianceRows(TReportData& data) {
    SortRows(std::span(data.complianceRows), ComplianceColumns(data, {}), data.compSortMode);
}

// All individual results are as wide as the first.
static std::string WidthSetting(EReportPage page, std::span<const TReportColumn> columns, const TReportColumn& column) {
    const auto individuals = std::ranges::count(columns, true, &TReportColumn::isIndividual);
    const int id = column.isIndividual ? CONC_FIRST_INDIVIDUAL : column.id;
    return page == EReportPage::Compliance ? SafeFormat("Comp Column%d", id)
           : individuals == 0              ? SafeFormat("Conc Column%d", id)
                                           : SafeFormat("Avg%d Column%d", individuals, id);
}

static std::vector<int> UsualWidths(std::span<const TReportColumn> columns, int room) {
    std::vector<int> widths;
    for (const TReportColumn& column : columns)
        widths.push_back(column.width);
    const int total = std::accumulate(widths.begin(), widths.end(), 0);
    if (total < room || std::ranges::none_of(columns, &TReportColumn::isIndividual))
        for (int& width : widths)
            width = width * room / total;
    return widths;
}

std::vector<int> LoadColumnWidths(const CSettings& settings, EReportPage page, std::span<const TReportColumn> columns,
                                  int room) {
    const std::vector<int> usual = UsualWidths(columns, room);
    std::vector<int> widths;
    for (size_t i = 0; i < columns.size(); i++)
        widths.push_back(
            std::max(settings.GetInt(REPORT_SECTION, WidthSetting(page, columns, columns[i]), usual[i]), 0));
    const bool showsNothing = std::all_of(widths.begin(), widths.end() - 1, std::logical_not());
    return page == EReportPage::Compliance && showsNothing ? usual : widths;
}

TStatus SaveColumnWidths(CSettings& settings, EReportPage page, std::span<const TReportColumn> columns,
                         std::span<const int> widths) {
    CSettings::CGroup group(settings);
    for (size_t i = 0; i < columns.size(); i++)
        if (!columns[i].isIndividual || columns[i].id == CONC_FIRST_INDIVIDUAL)
            (void)settings.SetInt(REPORT_SECTION, WidthSetting(page, columns, columns[i]), widths[i]);
    return group.End();
}

int ExtraWidthForIndividuals(size_t individuals, int spare) {
    static constexpr int fitting = 3; // into the window as it is
    return INDIVIDUAL_WIDTH * std::max(std::min(static_cast<int>(individuals) - fitting, spare / INDIVIDUAL_WIDTH), 0);
}
