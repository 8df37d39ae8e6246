#include "products/ProcessingEdit.h"

#include "products/Ids.h"
#include "products/SampleQueries.h"

#include <algorithm>

bool ConfirmProcessingEdit(const CProduct& product, const TSettingsEdit& edit, CQuestions& questions) {
    const bool hasFits = HasFits(product);
    if (!hasFits && std::ranges::none_of(product.Methods(), &CProductMethod::UsesEceRegression))
        return true;
    CProductSettings edited = product.Settings();
    edit(edited);
    if (edited.Store() == product.Settings().Store())
        return true;
    const int question = hasFits ? IDS_ASK_DISCARD_FITS : IDS_ASK_CHANGE_UNDER_IMPORT;
    return questions.Ask({question}, EButtons::OkCancel) == EAnswer::Ok;
}
