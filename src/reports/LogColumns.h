#pragma once

#include "reports/ReportData.h"

// What may stand in the measurement log. The tables are in LogColumns.cpp; a new column is a row there.

// One result as the columns read it.
struct TLogEntry {
    const TExarResult& result;
    TReportData data;       // without individual results and the values of coal, which no cell shows
    TUserFields userFields; // they tell which values are numbers
};

enum class ELogCell {
    Text,
    Number, // or a date: a spreadsheet is to read it. With "." as its decimal sign
};

// A column as the user arranges it.
struct TLogColumn {
    int header;      // its text, by which columns are told apart
    const char* key; // in the settings
    ELogCell kind = ELogCell::Text;
    std::string (*value)(const TLogEntry&) = nullptr; // elements and user fields have several cells instead
    bool hidden = false;
    bool operator==(const TLogColumn& other) const { return header == other.header && hidden == other.hidden; }
};

// All columns, in their order in one log.
using CLogColumnSet = std::vector<TLogColumn>;

// As a new installation has them.
CLogColumnSet MeasurementLogColumns();

// What stands in the log for each element.
enum class ELogConcFormat : int32_t {
    Number = 0,
    NumberOrLimit = 1, // "< 0.002" for what was not found
    WithUncertainty = 2,
    NumberAndUncertainty = 3, // in two cells
    IntensityAndNumber = 4,
};

struct TLogElementCell {
    int header; // a text that takes the element's symbol
    std::string TReportDisplayRow::*value;
};

struct TLogConcFormat {
    ELogConcFormat key;
    int name; // texts
    int description;
    std::vector<TLogElementCell> cells;
};

std::span<const TLogConcFormat> MeasurementLogConcFormats();
// Null for a stored number that is no format.
const TLogConcFormat* FindLogConcFormat(ELogConcFormat key);
