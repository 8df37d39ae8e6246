#include "resources/WyvRes.h"

#include "analysis/Ids.h"
#include "quantification/Ids.h"

// Processing of spectra.
static constexpr TTextResource TEXTS[] = {
    // Why nothing was processed, and the reasons for it.
    {IDS_PROCESSING_NOT_PREPARED, "The processing could not be prepared.\n%s"},
    {IDS_NO_XRAY_DATA_FOR_MAIN, "There are no X-ray data for spectra of the main conditions."},
    {IDS_NO_XRAY_DATA_FOR_LIGHT, "There are no X-ray data for spectra of light elements."},
    {IDS_XRAY_DATA_FILE_NOT_READ, "The X-ray data file \"%s\" could not be read."},
    {IDS_ELEMENT_PARAMETERS_NOT_OPENED, "The file with element parameters \"%s\" could not be opened."},
    {IDS_ELEMENT_PARAMETERS_BAD_LINE, "The file with element parameters \"%s\" is not valid in line %d."},
    {IDS_BACKGROUND_SPECTRUM_DAMAGED,
     "The background spectrum of the product is damaged. Please choose another one in the options."},
    {IDS_PROCESSING_FAILED, "The spectrum could not be processed.\n%s"},
    {IDS_STANDARD_INTENSITIES_FAILED, "The evaluation of the standard samples failed at \"%s\".\n%s"},

    // How a quantification ended, in the order of EFpaError. The first text is for unknown codes.
    {IDS_FPA_UNKNOWN_ERROR, "An unknown error occurred during the quantification."},
    {IDS_FPA_SUCCEEDED, "The quantification succeeded."},
    {IDS_FPA_NO_ELEMENTS, "No elements are selected."},
    {IDS_FPA_DUPLICATE_ELEMENT,
     "An element is selected more than once, or also belongs to the compound of another element."},
    {IDS_FPA_BAD_LINKS, "The spectra of the pair cannot be linked in this way."},
    {IDS_FPA_TOO_MANY_ELEMENTS, "Too many elements are selected."},
    {IDS_FPA_BAD_FIXED_CONCENTRATION, "The concentrations of the fixed elements are not valid."},
    {IDS_FPA_BAD_ENERGY_SCALE, "The energy calibration of the spectrum is not valid."},
    {IDS_FPA_NO_DATA_SET, "There are no X-ray data for the spectrum."},
    {IDS_FPA_VOLTAGES_DIFFER, "The X-ray data were made for another tube voltage than that of the spectrum."},
    {IDS_FPA_NOTHING_TO_DIVIDE_BY,
     "The method divides its intensities by the live time or by the counts in a window, and "
     "the spectrum has none there."},
};

const std::span<const TTextResource> AnalysisTexts = TEXTS;
