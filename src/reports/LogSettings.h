#pragma once

#include "common/TextLists.h"
#include "platform/Settings.h"
#include "xraydata/ElementSelection.h"

#include <filesystem>
#include <span>
#include <vector>

// What the measurement log holds, and in which order.

// What stands in the log for each element.
enum class ELogConcFormat : int32_t {
    Number = 0,
    NumberOrLimit = 1, // " < 0.002" for what was not found
    WithUncertainty = 2,
    NumberAndUncertainty = 3, // in two cells
    IntensityAndNumber = 4,
};

struct TLogConcFormat {
    ELogConcFormat key;
    int name; // texts
    int description;
    std::vector<int> headers; // one for each of an element's cells; they take its symbol
};

std::span<const TLogConcFormat> MeasurementLogConcFormats();
// Null for a stored number that is no format.
const TLogConcFormat* FindLogConcFormat(ELogConcFormat key);

enum class ELogColumn {
    Elements = 1,
    AcqId,
    DateTime,
    SampleName,
    Comment,
    Slot,
    RealTime,
    LiveTime,
    Product,
    Unit,
    Alloy,
    AlloyMatch,
    PfxStandard, // the specification standard and its verdict
    PfxJudgement,
    PrecFineness, // of precious metals
    PrecPlating,
    UserFields,
};

// A column as the user arranges it. Elements and UserFields stand for several cells.
struct TLogColumn {
    ELogColumn id;
    const char* key; // in the settings
    int header;      // a text
    bool hidden = false;
    bool operator==(const TLogColumn& other) const { return id == other.id && hidden == other.hidden; }
};

// All columns, in their order in one log.
using CLogColumnSet = std::vector<TLogColumn>;

// As a new installation has them.
CLogColumnSet MeasurementLogColumns();

// The setting lists keys in their order, those of hidden columns behind a "-". Columns that it leaves out are hidden
// and come last. An empty setting changes nothing and gives false.
bool ApplyColumnsSetting(const TStringList& setting, CLogColumnSet& columns);
TStringList MakeColumnsSetting(const CLogColumnSet& columns);

struct TMeasurementLogSettings {
    std::filesystem::path Path;
    bool Auto = false; // every report is logged when it is closed
    TElementList Elements;
    ELogConcFormat ConcFormat = ELogConcFormat::Number;
    TStringList Columns; // see ApplyColumnsSetting
    TStringList UserFields;
    bool operator==(const TMeasurementLogSettings&) const = default;

    CLogColumnSet ColumnSet() const;
};

TMeasurementLogSettings LoadMeasurementLogSettings(const CSettings& settings);
TStatus SaveMeasurementLogSettings(CSettings& settings, const TMeasurementLogSettings& log);

// The line of the log that a later average of the same measurements may replace.
struct TReplaceableLine {
    int32_t blockId = 0; // 0: there is none
    int32_t offset = 0;  // of its first byte in the file
};

TReplaceableLine LoadReplaceableLine(const CSettings& settings);
TStatus SaveReplaceableLine(CSettings& settings, const TReplaceableLine& line);
