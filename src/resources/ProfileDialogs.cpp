#include "resources/WyvRes.h"

#include "common/Ids.h"
#include "platform/DialogParts.h"
#include "profile/Ids.h"

using namespace DialogParts;

// clang-format off
static CPart Instrument(int characters, int lines) {
    return Column{
        Row{Picture{IDC_INSTRUMENT_PICTURE, IDB_PROGRAM}, Gap{},
            Edit{IDC_INSTRUMENT_TEXT}.Chars(characters).Lines(lines).ReadOnly()
                .Help("Select the text and copy it with Ctrl+C when you ask for service.")},
        Buttons{Button{IDOK, "Close"}, IDHELP}};
}

static const TDialogResource DIALOGS[] = {
    {IDD_INSTRUMENT_SUMMARY, "Instrument", Instrument(46, 14), {.help = "instrument", .style = Resizable}},
    {IDD_INSTRUMENT_DESCRIPTION, "Instrument", Instrument(72, 34), {.help = "instrument", .style = Resizable}},
};
// clang-format on

const std::span<const TDialogResource> ProfileDialogs = DIALOGS;
