#include "resources/WyvRes.h"

using enum EControl;
using enum EStyle;

// A product whose reference database cannot be used.
static constexpr TControlResource ChangeDatabaseControls[] = {
    {Picture, 1254, "", 7, 7, 20, 20},
    {Label, 1255,
     "The X-ray reference database\n%s\nof the product \"%s\" cannot be used. Please choose another one. The product "
     "then needs a new calibration.",
     35, 7, 238, 42},
    {RadioButton, 1256, "Use the &database", 35, 56, 76, 10, Group},
    {Label, 1260, "", 113, 57, 160, 10},
    {RadioButton, 1257, "Use an&other one:", 35, 71, 76, 10},
    {Edit, 1251, "", 113, 69, 104, 14},
    {Button, 1252, "&Browse...", 221, 69, 52, 14},
    {DefaultButton, 1259, "&Use the chosen database", 35, 94, 104, 14},
    {Button, 1258, "&Keep the former one", 143, 94, 88, 14},
    {Button, IDCANCEL, "Cancel", 235, 94, 38, 14},
};

static constexpr TDialogResource Dialogs[] = {
    {1222, "", 280, 115, ChangeDatabaseControls},
};

const std::span<const TDialogResource> ProductDialogs = Dialogs;
