#pragma once

#include "quantification/FpaRun.h"

// Which lines can appear in a spectrum, put together to groups that are fitted as one.

// The groups of one spectrum of the job, with all their lines. Lowers the run's least energy when the list of elements
// begins with light ones.
void BuildLineGroups(TFpaRun& run, int32_t workIndex, CGasPath fluorescencePath);

// Each group's profile from its lines' relative heights.
void ComputeGroupProfiles(const TFpaRun& run, TFpaWork& work);

// Takes the minor lines from groups too weak to show them. True when some group lost lines.
bool PruneWeakGroups(const TFpaRun& run, TFpaWork& work);

// A group for each line, of all elements but those of known concentration; sorted by edge and energy, highest first.
void SplitGroupsByLine(TFpaRun& run, int32_t workIndex);
