#include "resources/WyvRes.h"
#include "services/Ids.h"

static constexpr TTextResource TEXTS[] = {
    {IDS_SPECTRUM, "Spectrum"},
    {IDS_UNNAMED_SAMPLE, "Sample"},
    {IDS_AXIS_COUNTS, "Counts"},
    {IDS_PASSWORD_EMPTY, "Type a password, or clear the box to leave this function open to everybody."},
    {IDS_PASSWORD_NOT_CONFIRMED, "The two passwords differ. Capital and small letters count."},
    {IDS_ASK_MASTER_PASSWORD, "Changing the passwords needs the master password."},
    {IDS_ASK_FIRST_MASTER_PASSWORD,
     "No passwords are set yet. To set some, type the first master password, which Help tells."},
    {IDS_ASK_LAUNCH_PASSWORD, "Starting Wyv needs a password."},
    {IDS_ASK_PRODUCT_PASSWORD, "Changing products and their settings needs a password."},
    {IDS_ASK_XRAY_DATABASE_PASSWORD, "Changing the reference database needs a password."},
    {IDS_ASK_ENERGY_SCALE_PASSWORD, "Calibrating needs a password."},
    {IDS_RIGHTS_FILE_UNREADABLE, "This needs a password, but the file with the passwords cannot be read:\n%s\n%s\n\n"
                                 "Put it back from a back-up. If there is none, delete it, and this file too:\n%s\n"
                                 "Then nothing is protected, and you can set new passwords."},
    {IDS_RIGHTS_FILE_MISSING, "This needs a password, but the file with the passwords is missing or empty:\n%s\n\n"
                              "Put it back from a back-up. If there is none, delete this file:\n%s\n"
                              "Then nothing is protected, and you can set new passwords."},
    {IDS_RIGHTS_FILE_REFUSED,
     "This needs a password, but you have no right to read the file with the passwords:\n%s\n\n"
     "Ask its owner or the administrator for that right."},
    {IDS_RIGHTS_FILE_NOT_SAVED, "The passwords could not be saved in\n%s\n\n%s\n\nThe former passwords still hold."},
    {IDS_RIGHTS_FILE_DAMAGED, "The file is damaged."},
    {IDS_FORMER_RIGHTS_FILE, "The passwords were set with a former version of the program, and cannot be taken over. "
                             "Nothing is protected until you set new ones with Settings > Passwords.\n\n"
                             "Their file is kept as\n%s"},

    {IDS_UNIT_CELSIUS, "°C"},
};

const std::span<const TTextResource> ServicesTexts = TEXTS;
