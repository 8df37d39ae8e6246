#pragma once

#include "evaluation/ActiveTask.h"

// The probabilities of an element's lines, measured in the spectrum of the pure element.

struct TLineShare {
    TXrayRecord line;      // as the reference database has it
    bool isFitted = false; // else the spectrum says nothing of the line
    double weight = 0;     // its measured probability
    double ratio = 0;      // its height against the main line of its series

    // The measured probability as a percentage of the tabulated one.
    double Percent() const;
};

// All lines of the document's first marked element, in ascending energy. Fails when none of them could be fitted; the
// error is a text for the user.
TResult<std::vector<TLineShare>> MeasureLineShares(const CAnalysisDocument& document, const TActiveTask& active,
                                                   const CDatabase& database);
// Writes the fitted lines and marks their element's intensities as those of the pure element: all of it or nothing.
TStatus StoreLineShares(CDatabase& database, std::span<const TLineShare> shares);

// Shows the shares and stores them when the user agrees.
void ShowLineIntensityShares(const TServices& services, const CAnalysisDocument& document);
