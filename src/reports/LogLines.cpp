#include "reports/LogLines.h"

#include "common/FindBy.h"
#include "platform/Resources.h"
#include "platform/Text.h"
#include "xraydata/Symbols.h"

CLogLines::CLogLines(const TMeasurementLogSettings& settings, TCsvFormat format) {
    SetFormat(format);
    const TLogConcFormat* concFormat = FindLogConcFormat(settings.ConcFormat);
    for (const TLogColumn& column : settings.ColumnSet()) {
        if (column.hidden)
            continue;
        if (column.id == ELogColumn::UserFields) {
            for (const std::string& name : settings.UserFields)
                m_cells.push_back({.column = column.id, .header = name, .userField = name});
        } else if (column.id != ELogColumn::Elements) {
            m_cells.push_back({column.id, LoadText(column.header)});
        } else if (concFormat) {
            for (const int32_t element : settings.Elements)
                for (size_t i = 0; i < concFormat->headers.size(); i++)
                    m_cells.push_back({.column = column.id,
                                       .header = SafeFormat(LoadText(concFormat->headers[i]), ElementSymbol(element)),
                                       .element = element,
                                       .isSecond = i > 0});
        }
    }
}

void CLogLines::SetFormat(const TCsvFormat& format) {
    m_format = format;
    m_format.lineEnd.clear();
}

bool CLogLines::HasCells(ELogColumn column) const {
    return FindBy(m_cells, &TCell::column, column) != nullptr;
}

std::string CLogLines::Header() const {
    TCsvRow row;
    for (const TCell& cell : m_cells)
        row.push_back(cell.column == ELogColumn::UserFields ? TextCell(cell.header) : TCsvCell{cell.header});
    return CsvFormatLine(row, m_format).text;
}

std::string CLogLines::Line(const TLogEntry& entry) const {
    TCsvRow row;
    for (const TCell& cell : m_cells)
        row.push_back(ValueCell(cell, entry));
    return CsvFormatLine(row, m_format).text;
}

bool CLogLines::IsComputedLine(std::string_view line) const {
    const TCsvRow row = CsvParseLine(line, m_format);
    for (size_t i = 0; i < m_cells.size() && i < row.size(); i++)
        if (m_cells[i].column == ELogColumn::AcqId)
            return ParseInt(row[i].text) == 0;
    return false;
}

// Names of samples, grades and standards come from files that anybody may have made. A text that holds the separator
// cannot be written as ="text", and a spreadsheet would compute a formula.
TCsvCell CLogLines::TextCell(std::string text) const {
    const bool isProtected = WouldSpreadsheetChange(text);
    if (text.find_first_of("=+-@") == 0 && text.find(m_format.listSeparator) != text.npos)
        text.insert(0, 1, '\'');
    return {std::move(text), isProtected};
}

TCsvCell CLogLines::NumberCell(std::string_view text) const {
    return {ConvertDecimalPoint(text, m_format.decimalSymbol)};
}

TCsvCell CLogLines::ValueCell(const TCell& cell, const TLogEntry& entry) const {
    switch (cell.column) {
    case ELogColumn::AcqId:
        return {std::to_string(entry.AcqId)};
    case ELogColumn::DateTime:
        return {entry.DateTime};
    case ELogColumn::SampleName:
        return TextCell(entry.SampleName);
    case ELogColumn::UserFields: {
        // A value that came with a spectrum file was never checked against its field.
        const TUserField* field = FindUserField(entry.UserFields, cell.userField);
        const std::string value = GetUserFieldValue(entry.UserFieldValues, cell.userField);
        const bool isNumber = field && IsNumericUserFieldType(field->type) && (value.empty() || ParseDouble(value));
        return isNumber ? NumberCell(value) : TextCell(value);
    }
    case ELogColumn::Comment:
        return TextCell(entry.Comment);
    case ELogColumn::Slot:
        return TextCell(entry.Slot);
    case ELogColumn::RealTime:
        return NumberCell(entry.RealTime);
    case ELogColumn::LiveTime:
        return NumberCell(entry.LiveTime);
    case ELogColumn::Product:
        return TextCell(entry.Product);
    case ELogColumn::Unit:
        return TextCell(entry.Unit);
    case ELogColumn::Alloy:
        return TextCell(entry.Alloy);
    case ELogColumn::AlloyMatch:
        return TextCell(entry.AlloyMatch);
    case ELogColumn::PfxStandard:
        return TextCell(entry.PfxStandard);
    case ELogColumn::PfxJudgement:
        return TextCell(entry.PfxJudgement);
    case ELogColumn::PrecFineness:
        return TextCell(entry.PrecFineness);
    case ELogColumn::PrecPlating:
        return TextCell(entry.PrecPlating);
    case ELogColumn::Elements:
        if (const TLogElementValue* value = FindBy(entry.ElementValues, &TLogElementValue::number, cell.element))
            return NumberCell(cell.isSecond ? value->second : value->first);
    }
    return {};
}
