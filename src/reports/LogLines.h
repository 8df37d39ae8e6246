#pragma once

#include "common/Csv.h"
#include "reports/LogSettings.h"
#include "results/UserFields.h"

// The lines of the measurement log. Numbers come with "." and leave with the decimal symbol of the format. Other
// programs show the texts as they are: ="text" stands only where a spreadsheet would otherwise change one.

struct TLogElementValue {
    int32_t number = 0;
    std::string first;
    std::string second = {}; // only in formats with two cells
};

// One result.
struct TLogEntry {
    int32_t AcqId = 0; // 0 in an average
    std::string DateTime;
    std::string SampleName;
    TUserFieldValues UserFieldValues;
    TUserFields UserFields; // they tell which values are numbers
    std::string Comment;
    std::string Slot;
    std::string RealTime;
    std::string LiveTime;
    std::string Product;
    std::string Unit;
    std::string Alloy;
    std::string AlloyMatch;
    std::string PfxStandard;
    std::string PfxJudgement;
    std::string PrecFineness;
    std::string PrecPlating;
    std::vector<TLogElementValue> ElementValues;
};

// Header and entries are made from the same list of cells, so that every value stands under its name.
class CLogLines {
  public:
    CLogLines(const TMeasurementLogSettings& settings, TCsvFormat format);

    const TCsvFormat& Format() const { return m_format; }
    void SetFormat(const TCsvFormat& format);

    bool HasCells(ELogColumn column) const;

    // Without a line end.
    std::string Header() const;
    std::string Line(const TLogEntry& entry) const;
    // Whether a line of this log has the acquisition number 0. Without that column no line has.
    bool IsComputedLine(std::string_view line) const;

  private:
    struct TCell {
        ELogColumn column;
        std::string header;
        std::string userField = {};
        int32_t element = 0;   // of the column Elements,
        bool isSecond = false; // and which of its cells
    };

    TCsvCell ValueCell(const TCell& cell, const TLogEntry& entry) const;
    TCsvCell TextCell(std::string text) const;
    TCsvCell NumberCell(std::string_view text) const;

    TCsvFormat m_format;
    std::vector<TCell> m_cells;
};
