#include "resources/WyvRes.h"

#include "periodic/Ids.h"

// The periodic table and its editors.
static constexpr TTextResource TEXTS[] = {
    {IDS_SELECTED_ELEMENT_COUNT, "Selected elements: %d"},
    {IDS_ELEMENT_LIST_FULL, "This list can hold %d elements. The heaviest of the selected ones were left out."},
    {IDS_SELECTION_FILTER, "Element selections (*.sel)|*.sel|All files|*.*||"},
    {IDS_SELECTION_NOT_READ, "The element selection \"%s\" could not be read.\n%s"},

    {IDS_ATOMIC_WEIGHT, "Atomic weight"},
    {IDS_DENSITY, "Density"},
    {IDS_MELTING_POINT, "Melting point"},
    {IDS_BOILING_POINT, "Boiling point"},
    {IDS_FILLING_ORBITAL, "Filling orbital"},
    {IDS_OXIDATION_STATES, "Oxidation states"},
    {IDS_CRYSTAL_STRUCTURE, "Crystal structure"},
    {IDS_ANALYTICAL_SERIES, "Analytical series"},
    {IDS_COMPOUND_FORMULA, "Formula of the compound"},
    {IDS_COMPOUND_NAME, "Name of the compound"},
    {IDS_STRANGER_COEFFICIENT, "In the othe&r spectrum:"},
    {IDS_BALANCE_ATOMIC_NUMBER, "Atomic &number of the balance:"},
    {IDS_UNIT_KEV, "keV"},

    {IDS_ASK_COPY_LINE, "Add the line %s as a copy of %s?"},
    {IDS_ASK_DELETE_LINE, "Delete the line %s from the reference database?"},
    {IDS_ASK_LEAVE_OUT_MAIN_LINE,
     "Without its line %s-%s, %s is left out of every analysis, and its counts go to other "
     "elements. Leave the line out?"},
    {IDS_NEED_NUMBER_FROM_ZERO, "Please enter a number like 2 or 0.5. It must be neither negative nor too large."},
    {IDS_NO_REFERENCE_DATABASE, "No X-ray reference database is open."},
    {IDS_REFERENCE_DATABASE_ERROR, "The X-ray reference database reports an error.\n%s"},
    {IDS_LINE_ORIGINALS_NOT_SAVED, "The line was not changed, because its original values could not be kept in "
                                   "\"%s\".\n%s"},

    // Lists of elements with values.
    {IDS_COLUMN_ELEMENT, "Element"},
    {IDS_COLUMN_CONCENTRATION, "Concentration"},
    {IDS_COLUMN_UNCERTAINTY, "Uncertainty"},
    {IDS_COLUMN_SPURIOUS_INTENSITY, "Intensity, counts per µA·s"},
    {IDS_BAD_CONCENTRATION, "The concentration of %s must be a number from 0 on, like 2 or 0.5."},
    {IDS_BAD_UNCERTAINTY, "The uncertainty of %s must be a number from 0 on, like 2 or 0.5."},
    {IDS_BAD_SPURIOUS_INTENSITY, "The intensity of %s must be a number from 0 on, like 2 or 0.5."},
    {IDS_BAD_HIDING_LIMIT, "The limit of %s must be a number from 0 on, like 2 or 0.5."},
};

const std::span<const TTextResource> PeriodicTexts = TEXTS;
