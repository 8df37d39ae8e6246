#include "TestResources.h"

#include "platform/DialogParts.h"

using namespace DialogParts;

// clang-format off
static const TDialogResource DIALOGS[] = {
    {DIALOG_VALUES_BY_STRUCTURE, "Values", Column{
        Form{{"&Name:", Edit{IDC_NAME}},
             {"&Seconds:", Edit{IDC_SECONDS}.Chars(5)},
             {"&Voltage:", Edit{IDC_VOLTAGE}.Chars(5).Unit("kV")},
             {CheckBox{IDC_AUTOMATIC, "&Automatic"}}},
        Row{Radio{IDC_FIRST, "&First"}, Radio{IDC_SECOND, "S&econd"}},
        Radio{IDC_OTHER, "&Other"}.NewGroup(),
        ComboBox{IDC_CHOICE},
        Edit{IDC_COMMENT}.Lines(3),
        Button{IDC_MORE, "&More"},
        Buttons{IDOK, IDCANCEL}}},

    {DIALOG_EVERYTHING, "Everything", Column{
        Note{IDC_NOTE, "Both conditions are measured one after the other. A text like this is wrapped where the dialog "
                       "ends, however wide the user makes it."},
        Row{
            Column{
                Group{"Sample", Form{
                    {"&Name:", Edit{IDC_NAME}.Help("The name of the sample.")},
                    {"Time:", Edit{IDC_SECONDS}.Chars(5).Arrows(IDC_SECONDS_ARROWS).Unit("s")},
                    {"File:", Row{Label{IDC_PATH}.Chars(20).Grow(), Button{IDC_MORE, "&Browse..."}}.Id(IDC_SOURCE_ROW)},
                    {"Comment:", Edit{IDC_COMMENT}.Chars(20).Lines(2).FixedHeight()}}},
                CheckGroup{IDC_LIMITS, "Check &limits", Form{
                    {"Highest allowed content:", Edit{IDC_LIMIT}.Chars(5).Unit("%")},
                    {"Valid until:", Date{IDC_DATE}}}},
                Group{"Tube", Grid{
                    {"", "Main", "Light elements"},
                    {"&Voltage:", Edit{IDC_VOLTAGE}.Chars(5).Unit("kV"), Edit{IDC_LIGHT_VOLTAGE}.Chars(5).Unit("kV")},
                    {"Current:", Edit{IDC_CURRENT}.Chars(5).Unit("µA"), Edit{IDC_LIGHT_CURRENT}.Chars(5).Unit("µA")}}},
                CheckBox{IDC_AUTOMATIC, "&Automatic"},
                Indent{Radio{IDC_FIRST, "&First"}, Row{Radio{IDC_SECOND, "S&econd"}, ComboBox{IDC_CHOICE, {"a", "b"}}}}},
            Column{
                Row{ListView{IDC_LIST, {"Element", Label{"Content, %"}.Right()}},
                    Column{Button{IDC_PAGE_BUTTON, "Add"}, Button{IDC_OTHER, "Remove all of them"}}},
                "&Plot:",
                Place{IDC_PLOT}.Chars(30).Lines(5),
                Separator{}}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.style = Resizable}},

    {DIALOG_PAGE, "", Column{Edit{IDC_PAGE_FIELD}.Chars(40), Button{IDC_PAGE_BUTTON, "Act"}}, {.style = Child}},
    {DIALOG_PAGES, "Pages", Column{
        Row{ListBox{IDC_PAGES_LIST}.Chars(10).Lines(2), Place{IDC_PAGES_PLACE}},
        Buttons{IDOK, IDCANCEL}}},

    {DIALOG_NOTICE, "", Column{
        Row{Sign{EIcon::Warning}.Id(IDC_DO_NOT_SHOW_SIGN),
            Column{Note{IDC_DO_NOT_SHOW_MESSAGE}, CheckBox{IDC_DO_NOT_SHOW_AGAIN, "&Do not show this again"}}},
        Buttons{IDOK, IDCANCEL}}},
};
// clang-format on

const std::span<const TDialogResource> TestStructures = DIALOGS;
