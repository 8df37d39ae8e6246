#include "reports/LogLines.h"

#include "platform/Resources.h"
#include "platform/Text.h"
#include "reports/Ids.h"
#include "xraydata/Symbols.h"

CLogLines::CLogLines(const TMeasurementLogSettings& settings, TCsvFormat format) {
    SetFormat(format);
    const TLogConcFormat* concFormat = FindLogConcFormat(settings.ConcFormat);
    for (const TLogColumn& column : settings.ColumnSet()) {
        if (column.hidden)
            continue;
        if (column.header == IDS_LOG_USER_FIELDS) {
            for (const std::string& name : settings.UserFields)
                m_cells.push_back({.column = column, .header = name, .userField = name});
        } else if (column.header != IDS_LOG_ELEMENTS) {
            m_cells.push_back({column, LoadText(column.header)});
        } else if (concFormat) {
            for (const int32_t element : settings.Elements)
                for (const TLogElementCell& cell : concFormat->cells)
                    m_cells.push_back({.column = column,
                                       .header = SafeFormat(LoadText(cell.header), ElementSymbol(element)),
                                       .element = element,
                                       .elementValue = cell.value});
        }
    }
}

void CLogLines::SetFormat(const TCsvFormat& format) {
    m_format = format;
    m_format.lineEnd.clear();
}

bool CLogLines::HasCells(int column) const {
    return std::ranges::any_of(m_cells, [=](const TCell& cell) { return cell.column.header == column; });
}

std::string CLogLines::Header() const {
    TCsvRow row;
    for (const TCell& cell : m_cells)
        row.push_back(cell.userField.empty() ? TCsvCell{cell.header} : MakeCell(ELogCell::Text, cell.header));
    return CsvFormatLine(row, m_format);
}

std::string CLogLines::Line(const TLogEntry& entry) const {
    TCsvRow row;
    for (const TCell& cell : m_cells)
        row.push_back(ValueCell(cell, entry));
    return CsvFormatLine(row, m_format);
}

std::optional<int32_t> CLogLines::AcquisitionOf(std::string_view line) const {
    const TCsvRow row = CsvParseLine(line, m_format);
    for (size_t i = 0; i < m_cells.size() && i < row.size(); i++)
        if (m_cells[i].column.header == IDS_LOG_ACQUISITION)
            return ParseInt(row[i].text);
    return std::nullopt;
}

TCsvCell CLogLines::MakeCell(ELogCell kind, std::string text) const {
    return kind == ELogCell::Number ? TCsvCell{ConvertDecimalPoint(text, m_format.decimalSymbol)}
                                    : CsvTextCell(std::move(text), m_format);
}

TCsvCell CLogLines::ValueCell(const TCell& cell, const TLogEntry& entry) const {
    if (cell.column.value)
        return MakeCell(cell.column.kind, cell.column.value(entry));
    if (cell.elementValue) {
        const TReportDisplayRow* row = entry.data.FindDisplayRow(cell.element);
        return MakeCell(ELogCell::Number, row ? row->*cell.elementValue : "");
    }
    // A value that came with a spectrum file was never checked against its field.
    const TUserField* field = FindUserField(entry.userFields, cell.userField);
    const std::string value = GetUserFieldValue(entry.result.documentInfo.userFieldValues, cell.userField);
    const bool isNumber = field && IsNumericUserFieldType(field->type) && (value.empty() || ParseDouble(value));
    return MakeCell(isNumber ? ELogCell::Number : ELogCell::Text, value);
}
