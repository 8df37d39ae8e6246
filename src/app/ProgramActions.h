#pragma once

#include "document/OpenSpectra.h"
#include "platform/Result.h"
#include "xraydata/ElementSelection.h"

#include <filesystem>
#include <string>

class CReferenceDatabase;
struct TServices;

// What the application's own commands and panes do, as far as it needs no window.

// When the program must end and nobody can be asked: brings the copies of all unsaved spectra up to date. Where that
// fails they go into the user's own folder, or into the one for temporary files. Gives the first failure.
TStatus SaveUnsavedSpectraAsCopies(const COpenSpectra& spectra);
// At the next start, also after a sudden end: names the copies that are not open, and says where they are. Once.
void TellOfKeptSpectra(const COpenSpectra& spectra);

// After a question, computes all line intensities of the open reference database anew. The active product loses the
// intensities and fits that rested on the old ones.
void RecomputeXrayDatabase(const TServices& services);

// For the status line: "3: Fe, Co, Ni", with at most eight symbols.
std::string DescribeElementSelection(const TElementList& elements, CReferenceDatabase& database);
