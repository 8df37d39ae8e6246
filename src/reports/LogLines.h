#pragma once

#include "common/Csv.h"
#include "reports/LogSettings.h"

// The lines of the measurement log. Numbers come with "." and leave with the decimal symbol of the format. Other
// programs show the texts as they are: ="text" stands only where a spreadsheet would otherwise change one.

// Header and entries are made from the same list of cells, so that every value stands under its name.
class CLogLines {
  public:
    CLogLines(const TMeasurementLogSettings& settings, TCsvFormat format);

    const TCsvFormat& Format() const { return m_format; }
    void SetFormat(const TCsvFormat& format);

    // A column by its header.
    bool HasCells(int column) const;

    // Without a line end.
    std::string Header() const;
    std::string Line(const TLogEntry& entry) const;
    // The acquisition number in a line of this log; 0 for an average. None without that column.
    std::optional<int32_t> AcquisitionOf(std::string_view line) const;

  private:
    struct TCell {
        TLogColumn column;
        std::string header;
        std::string userField = {};
        int32_t element = 0;
        std::string TReportDisplayRow::*elementValue = nullptr;
    };

    TCsvCell ValueCell(const TCell& cell, const TLogEntry& entry) const;
    TCsvCell MakeCell(ELogCell kind, std::string text) const;

    TCsvFormat m_format;
    std::vector<TCell> m_cells;
};
