#pragma once

#include "series/SampleRun.h"

struct THardwareProfile;

struct TSampleChangerPosition {
    int index = 0;            // from 0; users count from 1
    bool unavailable = false; // the instrument cannot use it
    bool occupied = false;    // its sample is to be measured
    std::string name = {};
    std::string comment = {};
};

// Which samples stand in the changer, and what becomes of their measurements.
struct TSampleChangerSetup {
    // The instrument's positions, all empty and named by the default template.
    void Reset(const THardwareProfile& profile, const CSettings& settings);

    // Of the occupied positions.
    TSampleRun MakeRun() const;

    // A series begins: the next one of this day gets the next index.
    static TStatus SaveNextSeriesIndex(CSettings& settings);

    std::vector<TSampleChangerPosition> positions;
    std::string Template; // of the samples' names: %y year, %m month, %d day, %s series of the day, %p position
    bool AutoFill = true; // the dialog applies the template when it opens
    TRunOptions Run;
};

int GetChangerPositionCount(const THardwareProfile& profile);

TSampleChangerSetup LoadSampleChangerSettings(const THardwareProfile& profile, const CSettings& settings);
TStatus SaveSampleChangerSettings(CSettings& settings, const TSampleChangerSetup& setup);

// After a whole run other samples take its places. The template names them, if it is used, and none keeps what was
// typed for a former one.
TStatus RenameChangerSamples(const THardwareProfile& profile, CSettings& settings);

// The local date, like "20260531".
std::string TodayDateKey();
// The series of a day count from 1.
int NextSeriesIndex(const CSettings& settings);

// Whether this template gave the position its name, on whatever day.
bool IsNameFromTemplate(std::string_view name, std::string_view nameTemplate, int index);
// Names all positions by the template.
void ExpandSampleNameTemplate(TSampleChangerSetup& setup, const CSettings& settings);
