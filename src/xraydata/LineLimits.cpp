#include "xraydata/LineLimits.h"

#include "common/Elements.h"
#include "xraydata/WyvDatabase.h"

// The element whose line of this name has the highest energy below the limit.
static TResult<int32_t> LastElementBelow(const CDatabase& database, std::string_view line, double energy) {
    const auto lines =
        SelectRecords<TXrayRecord>(database, "Line = ? AND Energy < ?", {line, energy}, "Energy DESC, rowid LIMIT 1");
    if (!lines)
        return lines.Error();
    return lines->empty() ? 0 : lines->front().ANumb;
}

TResult<TLineLimits> FindLineLimits(const CDatabase& database, double separationEnergy) {
    const TResult<int32_t> lastK = LastElementBelow(database, "KA1", separationEnergy);
    const TResult<int32_t> lastL = LastElementBelow(database, "LA1", separationEnergy);
    const auto analysedByL = SelectRecords<TChemicalProperties>(database, "AtNumb BETWEEN 1 AND ? AND NOT Klead",
                                                                {LAST_ELEMENT}, "AtNumb LIMIT 1");
    if (!lastK || !lastL || !analysedByL)
        return !lastK ? lastK.Error() : !lastL ? lastL.Error() : analysedByL.Error();
    const int32_t boundary = analysedByL->empty() ? LAST_ELEMENT : analysedByL->front().AtNumb - 1;
    return TLineLimits{true, separationEnergy, *lastK, *lastL, boundary};
}
