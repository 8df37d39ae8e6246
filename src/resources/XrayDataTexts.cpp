#include "resources/WyvRes.h"

#include "xraydata/Ids.h"

// The X-ray reference database.
static constexpr TTextResource TEXTS[] = {
    {IDS_XRAY_DATA_NOT_LOADED, "The X-ray data of \"%s\" cannot be loaded.\n%s"},
    {IDS_XRAY_TABLE_DAMAGED, "The table \"%s\" is missing or damaged."},
    {IDS_XRAY_DB_FORMER_ENGINE,
     "The file was made by a former version of the program, and could not be converted.\n%s"},
    {IDS_XRAY_DB_NOT_OPENED, "The X-ray reference database \"%s\" cannot be opened.\n%s"},
    {IDS_FORMULA_INVALID,
     "The formula of the compound of %s is not valid. Every element needs a symbol and a number, like Al2O3 or "
     "Si1O2."},
    {IDS_FORMULA_UNKNOWN_ELEMENT,
     "X-ray data contain no element %s, which stands in the formula of the compound of %s."},
    {IDS_FORMULA_LACKS_ITS_ELEMENT, "The formula of the compound of %s does not contain %s itself."},
    {IDS_XRAY_DB_NOT_CHANGED, "The X-ray reference database could not be changed.\n%s"},
    {IDS_LINE_INTENSITY_NOT_FINITE, "The intensity of %s-%s cannot be computed. Please check the energies and "
                                    "probabilities of this element's lines."},
};

const std::span<const TTextResource> XrayDataTexts = TEXTS;
