#pragma once

#include "platform/Database.h"
#include "xraydata/XRayDataSet.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <vector>

// The relative intensities of lines that the reference database keeps for both excitations, made from the lines'
// probabilities in one of two ways (EIFromP in WyvDatabase.h).

// Every line against the main line of its series; its bare probability where there is none.
void ComputePPlIntensities(std::span<TCharacterLine> linesOfElement);

// Sets the intensities of an element's lines as the pure element emits them under the data set's excitation.
using TPureElementModel = std::function<TStatus(TXRayDataSet& dataSet, int32_t number)>;

// The lines of one series of an element, or all.
constexpr int32_t ALL_SERIES = -1;
struct TRecomputeRequest {
    int32_t AtomicNumber = 0;
    int32_t Series = ALL_SERIES;
    bool operator==(const TRecomputeRequest&) const = default;
};
// One request for each element: a second series makes it all.
void AddRecomputeRequest(std::vector<TRecomputeRequest>& requests, int32_t number, int32_t series);

// Computes the intensities anew, all that was asked for or nothing; without requests those of every element. Each
// element keeps its own way unless one is given, which then becomes its own. The error is a text for the user.
TStatus RecomputeLineIntensities(CDatabase& database, const std::vector<TRecomputeRequest>& requests,
                                 std::optional<int32_t> iFromP, const TPureElementModel& model);

// Gives a database of the older format what it lacks: lines had only probabilities in percent. One that is up to date
// stays untouched, as does one that cannot be upgraded.
TStatus UpgradeXRayDatabase(CDatabase& database);
