#include "quantification/FpaError.h"

#include "platform/Resources.h"
#include "quantification/Ids.h"

TError MakeError(EFpaError code) {
    const bool isKnown = EFpaError::None <= code && code <= EFpaError::NothingToDivideBy;
    return MakeError(IDS_FPA_UNKNOWN_ERROR + (isKnown ? static_cast<int>(code) : 0));
}
