#include "regression/MethodIds.h"
#include "resources/WyvRes.h"

static constexpr TTextResource TEXTS[] = {
    {IDS_METHOD_NAME_EMPTY, "A method needs a name."},
    {IDS_METHOD_ENERGY_NEGATIVE, "An energy cannot be below 0."},
    {IDS_METHOD_WINDOW_REVERSED, "The energy window of %s must begin below its end."},
    {IDS_METHOD_TOTAL_NOT_POSITIVE, "The total must be above 0."},
    {IDS_METHOD_TERMS_NO_INTEGER, "The number of terms must be a whole number."},
    {IDS_METHOD_TERMS_OUT_OF_RANGE,
     "The number of terms must be from %d to %d.\nThere cannot be more terms than the type of regression has, nor more "
     "than standard samples that certify the analyte."},
    {IDS_METHOD_BROWSED_DATABASE_UNUSABLE,
     "The file \"%s\" cannot be used: it is no reference database, it is write-protected, or another program uses "
     "it.\n\nChoose another file?"},
    {IDS_METHOD_RECENT_DATABASE_UNUSABLE, "The database \"%s\" cannot be used: it is gone, damaged, write-protected or "
                                          "in use by another program. It is taken off the list."},

    {IDS_METHOD_SELECTED_ANALYTE, "Fit of %s"},
    {IDS_METHOD_WORST_ANALYTE, "Worst, %s:"},
    {IDS_METHOD_NOT_CALIBRATED, "The method is not calibrated. Press Solve to fit it to the standard samples."},
    {IDS_METHOD_NO_ANALYTE_SELECTED, "The method is calibrated. Select an analyte to see its fit."},
    {IDS_METHOD_ANALYTE_NOT_FITTED, "The method is calibrated, but no term was fitted for this analyte."},
    {IDS_METHOD_IMPORTED, "This method was imported with formulas of its own, which cannot be edited. The window of "
                          "the products shows them."},
    {IDS_METHOD_HIDE_TERMS, "Hide term &grid"},
    {IDS_METHOD_SHOW_TERMS, "Show term &grid"},
    {IDS_METHOD_SORT_TIP, "Puts the inputs with the largest coefficients first"},
    {IDS_METHOD_AC_FACTOR, "Factor: %s"},

    {IDS_METHOD_FPA_ALL_ELEMENTS, "Product's and automatic elements"},
    {IDS_METHOD_FPA_PRODUCT_ELEMENTS, "Product's elements"},
    {IDS_METHOD_FPA_MARKED_ELEMENTS, "Elements marked in the spectrum"},
    {IDS_METHOD_OWN_TERM_FIRST, "Terms with its own input"},
    {IDS_METHOD_FREE_CHOICE, "Any terms"},
    {IDS_METHOD_NORM_LIVE_TIME, "Live time"},
    {IDS_METHOD_NORM_BACKGROUND, "Background in a window"},
    {IDS_METHOD_NORM_NET, "Net counts in a window"},
    {IDS_METHOD_NORM_GROSS, "All counts in a window"},
    {IDS_METHOD_INPUT_MODEL, "Fitted line"},
    {IDS_METHOD_INPUT_WINDOW, "All counts in a window"},
    {IDS_METHOD_INPUT_NET_WINDOW, "Net counts in a window"},
    {IDS_METHOD_INPUT_FPA, "Result of the analysis"},

    {IDS_ACCURACY_SAMPLE, "Sample"},
    {IDS_ACCURACY_CERTIFIED, "Certified"},
    {IDS_ACCURACY_CALCULATED, "Calculated"},
    {IDS_ACCURACY_EXCLUDED, "Left out of the fit. Click to use it again."},
};

const std::span<const TTextResource> MethodTexts = TEXTS;
