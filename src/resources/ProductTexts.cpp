#include "resources/WyvRes.h"

// Products and specification standards.
static constexpr TTextResource Texts[] = {
    // Product files when the program starts.
    {50820, "These products come from an older version of the program and have been converted:\n%s\n"
            "Their methods need a new calibration. The former product files are kept in the folder\n%s"},
    {50822, "The product file \"%s\" is too old to be read.\nDo you want to delete it?"},
    {50823, "The product file \"%s\" is damaged.\nDo you want to delete it?"},
    {50845, "The product file \"%s\" is read-only and was not loaded."},
    {50846, "The X-ray reference database \"%s\" cannot be used. The program needs it to work.\n"
            "Please check that the file is there, that it can be changed and that no other program has it open."},
    {50848, "The product file \"%s\" was made by a newer version of the program.\nDo you want to delete it?"},
    {50850, "The product file \"%s\" could not be opened.\n%s"},

    {50924, "The product \"%s\" could not be saved.\n%s"},
    {50849, "Its name holds a character that file names cannot have."},
    {51072, "The product \"%s\" cannot be saved. It is incomplete: %s"},

    // The reference database of a product.
    {50937, "X-ray reference databases (*.mdb)|*.mdb||"},
    {51054, "The X-ray reference database \"%s\" cannot be used.\n"
            "Please check that the file is there, that it can be changed and that no other program has it open. Then "
            "try again."},
    {51061, "\"%s\" cannot be used as X-ray reference database."},

    // The usual markings of elements and samples, and what they are called where they are edited.
    {51078, "passed"},
    {51079, "failed"},
    {51120, "inconclusive"},
    {51081, "The sample meets the standard."},
    {51082, "The sample does not meet the standard."},
    {51121, "It cannot be decided whether the sample meets the standard."},
    {51092, "Element passed"},
    {51093, "Element failed"},
    {51122, "Element inconclusive"},
    {51095, "Sample passed"},
    {51096, "Sample failed"},
    {51123, "Sample inconclusive"},

    {51083, "The change of the standard \"%s\" could not be stored.\n%s"},
    {51084, "The standard in the file \"%s\" could not be read.\n%s"},
    {51085, "The file is damaged or holds no specification standard."},
    {51086, "The folder of the specification standards \"%s\" could not be created.\n%s"},
    {51097, "Standard %d"},
    {51098, "The title needs a letter or a digit."},
    {51099, "Another standard has this title already."},
    {51117, "This standard is read-only and cannot be changed."},
    {51118, "This standard is read-only and cannot be deleted."},

    {51890, " ± "}, // between a value and its uncertainty
};

const std::span<const TTextResource> ProductTexts = Texts;
