#pragma once

#include "quantification/FpaRun.h"

// What a job must fulfil before anything is modelled. These checks also build the tables of elements and associations
// and the links between two spectra.

EFpaError CheckFpaElements(const std::vector<TFpaElement>& elements, TFpaSolveState& state);
EFpaError CheckFpaAssociations(const std::vector<TElementAssociation>& associations, TFpaSolveState& state);
// After every spectrum has its line groups.
EFpaError CheckFpaLinks(TFpaRun& run);
