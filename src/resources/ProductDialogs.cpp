#include "resources/WyvRes.h"

#include "platform/DialogParts.h"
#include "products/Ids.h"

using namespace DialogParts;

// clang-format off
static const TDialogResource DIALOGS[] = {
    {IDD_CHANGE_DATABASE, "", Column{
        Row{Sign{EIcon::Warning}, Gap{}, Column{
            Note{IDC_CHANGE_DATABASE_MESSAGE,
                 "The X-ray reference database\n%s\nof the product \"%s\" cannot be used.\n%s\n\n"
                 "Put it back to keep it, or choose another one. With another one the product needs a new "
                 "calibration."}.Chars(60),
            Gap{},
            Form{{Radio{IDC_CHANGE_DATABASE_USE_PROPOSED, "Use the &database"},
                  Label{IDC_CHANGE_DATABASE_PROPOSED}.Bold()},
                 {Radio{IDC_CHANGE_DATABASE_USE_OTHER, "Use an&other one:"},
                  Edit{IDC_CHANGE_DATABASE_PATH}, Button{IDC_CHANGE_DATABASE_BROWSE, "&Browse..."}}}}},
        Buttons{Button{IDC_CHANGE_DATABASE_KEEP_FORMER, "&Keep the former one"}
                    .Default().Help("Tries the product's own database again, after you have put it back."),
                Button{IDC_CHANGE_DATABASE_USE_CHOSEN, "&Use the chosen database"},
                IDCANCEL}},
     {.help = "change-database"}},
};
// clang-format on

const std::span<const TDialogResource> ProductDialogs = DIALOGS;
