#include "resources/WyvRes.h"

// Processing of spectra.
static constexpr TTextResource Texts[] = {
    {51187, "The energy calibration could not be adjusted.\nThe lines in the spectrum do not fit the expected ones."},
    {51188, "The energy calibration was adjusted.\nIt has changed more than usual. Please check the instrument."},

    // Why nothing was processed, and the reasons for it.
    {51200, "The processing could not be prepared.\n%s"},
    {51202, "There are no X-ray data for spectra of the main conditions."},
    {51203, "There are no X-ray data for spectra of light elements."},
    {51204, "The X-ray data file \"%s\" could not be read."},
    {51205, "The file with element parameters \"%s\" could not be opened."},
    {51206, "The file with element parameters \"%s\" is not valid in line %d."},
    {51207, "The background spectrum of the product is damaged. Please choose another one in the options."},
    {51208, "No element links the two spectra: the elements of one of them are missing from the result."},
    {51281, "The spectrum could not be processed.\n%s"},
    {51282, "The intensities of the standard sample \"%s\" could not be computed.\n%s"},

    // How a quantification ended, from 51300 on by its code; the first for all other codes.
    {51299, "An unknown error occurred during the quantification."},
    {51300, "The quantification succeeded."},
    {51301, "No elements are selected."},
    {51302, "An element is selected more than once, or also belongs to the compound of another element."},
    {51303, "The spectra of the pair cannot be linked in this way."},
    {51304, "Too many elements are selected."},
    {51305, "The concentrations of the fixed elements are not valid."},
    {51306, "The energy calibration of the spectrum is not valid."},
    {51307, "There are no X-ray data for the spectrum."},
    {51308, "The X-ray data were made for another tube voltage than that of the spectrum."},
};

const std::span<const TTextResource> AnalysisTexts = Texts;
