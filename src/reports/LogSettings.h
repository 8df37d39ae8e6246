#pragma once

#include "common/TextLists.h"
#include "platform/Settings.h"
#include "reports/LogColumns.h"
#include "xraydata/ElementSelection.h"

#include <filesystem>

// What the user has chosen for the measurement log.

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
