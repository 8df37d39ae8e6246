#pragma once

#include "platform/Questions.h"
#include "products/Product.h"

// Whether the user agrees to what CProduct::EditProcessing would do to the product's calibrations: those that were
// fitted here are discarded, an imported one stays but gives other results. No question when nothing of it would
// happen.
bool ConfirmProcessingEdit(const CProduct& product, const TSettingsEdit& edit, CQuestions& questions);
