#pragma once

#include "handheld/HandheldConnection.h"

// What the desktop asks the handheld's program. No count or size in a reply is trusted. Errors are HandheldError.

// The handheld's local time in units of 100 ns since 1601. No time zone is ever applied to it.
using THandheldTime = uint64_t;

struct THandheldIdentity {
    uint32_t version = 0; // of its program
    std::string serial;
};

struct THandheldModeEntry {
    std::string id;
    std::string title;
};

struct TMeasQuery {
    bool namedOnly = false;
    THandheldTime first = 0; // both 0: any date
    THandheldTime last = 0;
};

// A measurement that is stored on the handheld.
struct TMeasEntry {
    int32_t kind = 0;
    int64_t number = 0; // within its kind
    THandheldTime time = 0;
    std::string name; // may be empty
};

TStatus CheckHandheldConnection(const CHandheldConnection& handheld);
TResult<THandheldIdentity> GetHandheldIdentity(const CHandheldConnection& handheld);
TResult<std::vector<THandheldModeEntry>> ReadHandheldModes(const CHandheldConnection& handheld);
// In Pa; the standard pressure when the handheld has measured none.
TResult<double> ReadHandheldPressure(const CHandheldConnection& handheld);

TStatus SelectHandheldMode(const CHandheldConnection& handheld, std::string_view modeId);
void ReleaseHandheldMode(const CHandheldConnection& handheld);

// These two give up with HANDHELD_TIME_OUT after half a minute without new data. The query selects and releases the
// mode itself. The download needs it selected, and gives the contents of the measurement's spectrum files.
TResult<std::vector<TMeasEntry>> QueryMeasurements(const CHandheldConnection& handheld, std::string_view modeId,
                                                   const TMeasQuery& query);
TResult<std::vector<std::string>> DownloadMeasurements(const CHandheldConnection& handheld, uint32_t programVersion,
                                                       const TMeasEntry& measurement);

// In a connection of its own.
TStatus NotifyHandheldModesChanged();
