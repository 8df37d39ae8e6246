#include "regression/Ids.h"
#include "resources/WyvRes.h"

static constexpr TTextResource TEXTS[] = {
    {IDS_SOLVE_NOTHING_FITTED,
     "No analyte could be fitted.\nCheck that the method allows terms, and that the standard samples are not all "
     "excluded and have intensities other than 0."},
    {IDS_SOLVE_NO_TERMS_ALLOWED, "The method allows no analyte any term. Raise the largest number of terms."},
    {IDS_SOLVE_NO_METHOD, "Choose a method first."},
    {IDS_SOLVE_NO_SAMPLES, "The product has no standard samples. Add their spectra first."},
    {IDS_SOLVE_NO_ANALYTES, "The product has no analyte: no standard sample certifies any of its elements."},
    {IDS_SOLVE_TOTAL_TOO_LARGE, "The certified concentrations of the standard sample \"%s\" add up to more than "
                                "%s%s%s.\n\nCalibrate all the same?"},
    {IDS_SOLVE_ERRORS_MISSING,
     "Some certified concentrations of these elements have no error:\n%s\n\nThe fit cannot be "
     "weighted, and its stated errors may be too small."},
    {IDS_SOLVE_UNFITTED_ANALYTES, "No term could be fitted for these analytes:\n%s\n\nThe others are calibrated."},
    {IDS_SOLVE_NOTHING_CERTIFIED,
     "There is nothing to fit yet. Choose the product's elements, add standard samples and "
     "enter their certified concentrations."},
    {IDS_SOLVE_MAIN_VOLTAGES_DIFFER,
     "Not all standard samples were measured at the product's tube voltage for the main "
     "conditions. The calibration may be inaccurate."},
    {IDS_SOLVE_LIGHT_VOLTAGES_DIFFER, "Not all standard samples were measured at the product's tube voltage for light "
                                      "elements. The calibration may be inaccurate."},
    {IDS_SOLVE_BOTH_VOLTAGES_DIFFER,
     "Not all standard samples were measured at the product's tube voltages, neither for the main conditions nor for "
     "light elements. The calibration may be inaccurate."},

    {IDS_ANALYTE_COLUMN_ELEMENT, "Element"},
    {IDS_METHOD_NAME_TAKEN, "The product already has a method of this name. Type another name."},
    {IDS_NORM_LIVE_TIME, "Live time"},
    {IDS_NORM_BACKGROUND, "Background in a window"},
    {IDS_NORM_NET, "Net counts in a window"},
    {IDS_NORM_GROSS, "All counts in a window"},
    {IDS_INTENSITY_MODEL, "Fitted line"},
    {IDS_INTENSITY_WINDOW, "All counts in a window"},
    {IDS_INTENSITY_NET_WINDOW, "Net counts in a window"},
    {IDS_LEGEND_OF_INTENSITIES, "%s: normalised intensity; %s: calculated concentration"},
    {IDS_LEGEND_OF_FPA_RESULTS, "%s: concentration by fundamental parameters; %s: calculated concentration"},
};

const std::span<const TTextResource> RegressionTexts = TEXTS;
