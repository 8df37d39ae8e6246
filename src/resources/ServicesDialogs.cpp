#include "resources/WyvRes.h"

#include "platform/DialogParts.h"
#include "services/Ids.h"

using namespace DialogParts;

static CPart Secret(int id) {
    return Edit{id}.Password().Chars(18);
}

// clang-format off
static const TDialogResource DIALOGS[] = {
    {IDD_PASSWORD, "Password", Column{
        Note{IDC_PASSWORD_PROMPT}.Chars(44),
        Form{{"&Password:", Edit{IDC_PASSWORD_TYPED}.Password()
                                .Help("Capital and small letters count. The master password is accepted too.")}},
        Label{IDC_PASSWORD_WRONG, "This password was not right. Capital and small letters count."},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "passwords"}},

    {IDD_EDIT_PASSWORDS, "Passwords", Column{
        Note{"Tick what is to be protected. These passwords replace all former ones; what is not ticked is open to "
             "everybody. Without a master password, everything is."},
        Gap{},
        Grid{{"", "Password", Label{IDC_PASSWORDS_CONFIRM_TITLE, "Once more"}},
             {CheckBox{IDC_PASSWORDS_MASTER, "&Master: passwords and all below"}
                  .Help("It is accepted in place of each other password, and opens this window."),
              Secret(IDC_PASSWORDS_MASTER_TYPED), Secret(IDC_PASSWORDS_MASTER_AGAIN)},
             {CheckBox{IDC_PASSWORDS_LAUNCH, "&Starting the program"},
              Secret(IDC_PASSWORDS_LAUNCH_TYPED), Secret(IDC_PASSWORDS_LAUNCH_AGAIN)},
             {CheckBox{IDC_PASSWORDS_PRODUCT, "&Products and their settings"},
              Secret(IDC_PASSWORDS_PRODUCT_TYPED), Secret(IDC_PASSWORDS_PRODUCT_AGAIN)},
             {CheckBox{IDC_PASSWORDS_XRAY_DATABASE, "&Reference database"},
              Secret(IDC_PASSWORDS_XRAY_DATABASE_TYPED), Secret(IDC_PASSWORDS_XRAY_DATABASE_AGAIN)},
             {CheckBox{IDC_PASSWORDS_ENERGY_SCALE, "&Energy calibration"},
              Secret(IDC_PASSWORDS_ENERGY_SCALE_TYPED), Secret(IDC_PASSWORDS_ENERGY_SCALE_AGAIN)}},
        Gap{},
        CheckBox{IDC_PASSWORDS_SHOW, "Sho&w passwords"}
            .Help("Shows the passwords as you type them. They then need not be typed twice."),
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "passwords"}},
};
// clang-format on

const std::span<const TDialogResource> ServicesDialogs = DIALOGS;
