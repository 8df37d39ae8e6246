#include "resources/WyvRes.h"

#include "platform/DialogParts.h"
#include "platform/Ids.h"

using namespace DialogParts;

// clang-format off
static CPart Notice() {
    return Row{Sign{EIcon::Warning}.Id(IDC_DO_NOT_SHOW_SIGN), Gap{}, Column{
        Note{IDC_DO_NOT_SHOW_MESSAGE}.Chars(50),
        Gap{},
        CheckBox{IDC_DO_NOT_SHOW_AGAIN, "&Do not show this message again"}}};
}

static const TDialogResource DIALOGS[] = {
    {IDD_DO_NOT_SHOW_NOTICE, "", Column{Notice(), Buttons{IDOK}}},
    {IDD_DO_NOT_SHOW_QUESTION, "", Column{Notice(), Buttons{IDOK, IDCANCEL}}},

    {IDD_CUSTOM_WARNING, "Warning", Column{
        Row{Sign{EIcon::Warning}, Gap{}, Column{
            Note{IDC_CUSTOM_WARNING_MESSAGE}.Chars(50),
            Gap{},
            CheckBox{IDC_CUSTOM_WARNING_BOX, "&Do not warn about this again"}}},
        Buttons{IDOK}}},
};
// clang-format on

const std::span<const TDialogResource> CommonDialogs = DIALOGS;
