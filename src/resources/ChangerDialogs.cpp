#include "resources/WyvRes.h"

#include "platform/DialogParts.h"
#include "series/Ids.h"

using namespace DialogParts;

// Which sample comes next: in the sample changer, and in a list.

// clang-format off
static const TDialogResource DIALOGS[] = {
    {IDD_SAMPLE_CHANGER, "Samples in the changer", Column{
        Row{ListView{IDC_CHANGER_LIST}.Chars(64).Lines(10)
                .Help("Tick the positions that hold a sample. A double click or F2 edits a name or a comment."),
            Column{Button{IDC_CHANGER_PASTE, "&Paste"}
                       .Help("Takes a name, and a comment behind a tab, from each line of the clipboard."),
                   Button{IDC_CHANGER_CLEAR, "Cl&ear"}.Help("Empties all positions."),
                   Button{IDC_CHANGER_DEFAULTS, "&Defaults"}.Help("Restores the set-up of a new installation."),
                   Stretch{}}},
        Row{CheckBox{IDC_CHANGER_ALL, "&All positions"}.Help("Ticks or unticks all positions."),
            Gap{}, Label{IDC_CHANGER_COUNT, "Samples to measure: %d"}.Chars(24),
            Stretch{}},
        Group{"Names", Column{
            Form{{"&Template:", Edit{IDC_CHANGER_TEMPLATE}
                      .Help("The pattern of the samples' names, with the signs that are listed below it."),
                  Button{IDC_CHANGER_APPLY_TEMPLATE, "Appl&y"}.Help("Names the positions by the template.")}},
            Label{"%y year, %m month, %d day, %s number of the day's series, %p position"},
            CheckBox{IDC_CHANGER_AUTO_FILL, "Apply it &whenever this window opens"}}},
        Group{"After each measurement", Column{
            CheckBox{IDC_CHANGER_PROCESS, "A&nalyse the spectrum"}.Help("This is a setting of the active product."),
            Indent{CheckBox{IDC_CHANGER_LOG, "Write the result to the &log at once"}
                       .Help("Each result goes into the measurement log without waiting for the report.")},
            CheckBox{IDC_CHANGER_SAVE, "Sa&ve the spectrum"}.Help("Under the name of its sample. No file is replaced."),
            Indent{Form{{Label{IDC_CHANGER_FOLDER_LABEL, "&Folder:"}, Edit{IDC_CHANGER_FOLDER},
                         Button{IDC_CHANGER_BROWSE, "&Browse..."}}}},
            CheckBox{IDC_CHANGER_CLOSE, "Cl&ose the spectrum"}
                .Help("A spectrum stays open when it could not be saved, or has neither a file nor a result.")}},
        Buttons{Button{IDC_CHANGER_START, "&Start"}.Default()
                    .Help("Switches the X-rays on and measures the ticked positions in their order."),
                IDCANCEL, IDHELP}},
     {.help = "sample-changer", .style = Resizable}},

    {IDD_NEXT_SAMPLE, "Next sample", Column{
        Label{"Put this sample on the instrument and close the lid."},
        Gap{},
        Row{Button{IDC_NEXT_SAMPLE_PREVIOUS, "&Previous"}.Help("Chooses another of the samples that remain."),
            Label{IDC_NEXT_SAMPLE_NAME}.Chars(28).Center().Grow().FixedHeight(),
            Button{IDC_NEXT_SAMPLE_NEXT, "&Next"}.Help("Chooses another of the samples that remain.")},
        Gap{},
        Buttons{Button{IDOK, "&Measure"}.Default(),
                Button{IDC_NEXT_SAMPLE_STOP, "&End the series"}.Help("The samples that remain are not measured."),
                Button{IDCANCEL, "&Later"}.Help("The series waits. Start asks again."), IDHELP}},
     {.help = "next-sample"}},
};
// clang-format on

const std::span<const TDialogResource> ChangerDialogs = DIALOGS;
