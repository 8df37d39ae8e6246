#include "resources/WyvRes.h"

#include "alloys/Ids.h"

// Alloys databases, recognition of grades, compositions as text.
static constexpr TTextResource TEXTS[] = {
    {IDS_ALLOY_DB_LOADING, "Loading the alloys databases..."},
    {IDS_ALLOY_DB_NOT_LOADED, "The alloys database \"%s\" could not be loaded.\n%s"},
    {IDS_ALLOY_DB_IN_USE,
     "The alloys database \"%s\" is open in another program. It can be used here when it is closed there."},
    {IDS_ALLOY_DB_LEFT_OUT,
     "%s\n\nGrades are looked for without it. To leave it out for good, take away its tick in the "
     "product's options, under \"Alloy recognition\"."},
    {IDS_GRADE_SWITCHED_OFF, "Not looked for: switched off in the product's options"},
    {IDS_GRADE_NEEDS_DATABASE, "Not looked for: no alloys database is ticked in the product's options"},
    {IDS_DATABASES_NOT_SEARCHED, "not searched: %s"},
    {IDS_ALLOY_EDITOR_NOT_STARTED, "The editor of alloys databases could not be started.\n%s"},
    {IDS_ALLOY_DB_SYSTEM, "System alloys"},
    {IDS_ALLOY_DB_CUSTOM, "My alloys"},
    {IDS_ALLOY_DB_PRODUCT_SAMPLES, "Product samples"},

    {IDS_COMPOSITION_NOT_READ, "The composition could not be read.\n%s"},
    {IDS_COMPOSITION_NOT_SAVED, "The composition could not be saved.\n%s"},
    {IDS_COMPOSITION_BAD_LINE, "Each line needs an element, a colon and a value, like \"Fe: 70.5\"."},
    {IDS_COMPOSITION_UNKNOWN_ELEMENT, "There is no element \"%s\"."},
    {IDS_COMPOSITION_BAD_VALUE, "\"%s\" is no concentration. Please enter a number from 0 to 100, like 70.5."},
    {IDS_COMPOSITION_ELEMENT_TWICE, "%s is given twice."},

    {IDS_GRADE_MATCH, "%s%% match: %s"},
    {IDS_GRADE_NO_GOOD_MATCH, "No known grade matches well"},
};

const std::span<const TTextResource> AlloyTexts = TEXTS;
