#pragma once

#include "quantification/FpaRun.h"

// Excitation of the lines in the present composition, and what follows from it for their heights.

// Call this after every change of the composition.
void UpdateMatrixAttenuation(TFpaRun& run);
// The same, and also prepares the secondary fluorescence, by which the sample's lines excite each other.
void UpdateSecondarySources(TFpaRun& run);

enum class EFluorescence { Primary, PrimaryAndSecondary };

// Primary leaves the secondary part as it was.
void ComputeLineExcitation(TFpaRun& run, TFpaWork& work, const TFpaLineGroup& group, TFpaLineEntry& line,
                           EFluorescence fluorescence);

// Each line's height against the main line of its group; of all groups, or only of elements that are there.
void UpdateLineRatios(TFpaRun& run, bool onlyPresent);

// Mode ModelSpectra: the amplitudes that the given concentrations would have.
void SynthesiseAmplitudes(const TFpaRun& run, TFpaWork& work);
// Mode TheoreticalLines.
std::vector<TFpaLineResult> CollectLineResults(const TFpaRun& run);
// Mode LineWeights, after each line was fitted alone.
std::vector<TFpaLineResult> MeasureLineWeights(TFpaRun& run);
