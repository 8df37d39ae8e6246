#include "resources/WyvRes.h"

// Alloys databases, recognition of grades, compositions as text.
static constexpr TTextResource Texts[] = {
    {1210, "Loading the alloys databases..."},
    {1211, "The alloys database \"%s\" could not be loaded.\n%s"},
    {1212, "The alloys database \"%s\" is open in another program. It can be used here when it is closed there."},
    {1213, "The editor of alloys databases could not be started.\n%s"},
    {1214, "System alloys"},
    {1215, "My alloys"},
    {1216, "Product samples"},

    {22144, "The composition could not be read.\n%s"},
    {22146, "The composition could not be saved.\n%s"},
    {22147, "Each line needs an element, a colon and a value, like \"Fe: 70.5\"."},
    {22149, "There is no element \"%s\"."},
    {22150, "\"%s\" is no concentration. Please enter a number from 0 to 100."},
    {22151, "%s is given twice."},

    {22190, "%s%% match: %s"},
    {22191, "No known grade matches well."},
};

const std::span<const TTextResource> AlloyTexts = Texts;
