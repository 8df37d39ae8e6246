#include "TestResources.h"

using enum EControl;
using enum EStyle;

// TEXTS that need more than their table gives: room beside them, a second line, or a wider dialog.
static constexpr TControlResource TIGHT_CONTROLS[] = {
    {Label, 1, "A label that is far longer than its place", 5, 5, 40, 8},
    {Label, 2, "Right:", 100, 25, 10, 8, Right},
    {Edit, 3, "", 115, 23, 40, 12},
    {Label, 4, "A text of several lines which is a little too long for the room that it has here", 5, 40, 150, 16},
    {CheckBox, 5, "A box with more to say", 5, 65, 40, 10},
    {Button, 6, "Much wider than planned", 5, 80, 50, 14},
    {Button, 7, "Next", 60, 80, 50, 14},
};

static constexpr TControlResource VALUE_CONTROLS[] = {
    {Label, -1, "&Name:", 5, 7, 40, 8},
    {Edit, IDC_NAME, "", 50, 5, 100, 12},
    {Label, -1, "&Seconds:", 5, 22, 40, 8},
    {Edit, IDC_SECONDS, "", 50, 20, 100, 12},
    {Label, -1, "&Voltage:", 5, 37, 40, 8},
    {Edit, IDC_VOLTAGE, "", 50, 35, 100, 12},
    {CheckBox, IDC_AUTOMATIC, "&Automatic", 5, 52, 100, 10},
    {RadioButton, IDC_FIRST, "&First", 5, 65, 50, 10, Group},
    {RadioButton, IDC_SECOND, "S&econd", 60, 65, 50, 10},
    {RadioButton, IDC_OTHER, "&Other", 5, 78, 50, 10, Group},
    {ComboBox, IDC_CHOICE, "", 50, 90, 100, 60},
    {Edit, IDC_COMMENT, "", 5, 105, 145, 30, MultiLine},
    {Button, IDC_MORE, "&More", 160, 41, 50, 14},
    {DefaultButton, IDOK, "OK", 160, 5, 50, 14},
    {Button, IDCANCEL, "Cancel", 160, 23, 50, 14},
};

static const TDialogResource DIALOGS[] = {
    {DIALOG_TIGHT, "Tight", 160, 100, TIGHT_CONTROLS},
    {DIALOG_VALUES, "Values", 215, 140, VALUE_CONTROLS},
};

static constexpr THelpTopicResource TOPICS[] = {{1, "first"}, {DialogTopic(DIALOG_VALUES), "values"}};
static constexpr TPopupResource POPUPS[] = {
    {ControlPopup(DIALOG_VALUES, IDC_NAME), "The name of the sample."},
};

static constexpr TMenuItem EDIT_ITEMS[] = {{COMMAND_CUT, "Cu&t\tCtrl+X"}, {}, {COMMAND_NOBODY, "&Nobody"}};
static constexpr TMenuItem MORE_ITEMS[] = {{"&Edit", EDIT_ITEMS}, {COMMAND_MARK, "&Mark"}};
static constexpr TMenuItem FILE_ITEMS[] = {
    {ID_FILE_NEW, "&New"}, {ID_FILE_RECENT_FIRST, "Recent files"}, {}, {ID_APP_EXIT, "E&xit"}};
static constexpr TMenuItem MAIN_ITEMS[] = {{"&File", FILE_ITEMS}, {"&More", MORE_ITEMS}, {"Pop-up", EDIT_ITEMS}};
static constexpr TMenuResource MENUS[] = {{FRAME, MAIN_ITEMS}};

static constexpr TAccelerator KEYS[] = {
    {"Ctrl+X", COMMAND_CUT}, {"Ins", COMMAND_INSERT}, {"Del", COMMAND_DELETE}, {"F3", COMMAND_MARK}};
static constexpr TAcceleratorResource KEY_TABLES[] = {{FRAME, KEYS}};

static constexpr int BUTTONS[] = {COMMAND_CUT, 0, COMMAND_PLACE, COMMAND_MARK};
static constexpr TToolbarResource TOOLBARS[] = {{FRAME, BUTTONS}};

static constexpr TTextResource TEXTS[] = {
    {IDS_APP_TITLE, "Test program"},
    {IDS_IDLE_MESSAGE, "Ready"},
    {COMMAND_CUT, "Cuts what is selected\nCut (Ctrl+X)"},
};
static constexpr TPictureResource PICTURES[] = {
    {COMMAND_CUT,
     R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16"><rect width="16" height="16"/></svg>)"},
};

const CResourceLibrary& TestResources() {
    static const CResourceLibrary library = [] {
        CResourceLibrary result;
        result.AddTexts(PlatformTexts);
        result.AddTexts(TEXTS);
        result.AddDialogs(DIALOGS);
        result.AddDialogs(TestStructures);
        result.AddHelpTopics(TOPICS);
        result.AddPopups(POPUPS);
        result.AddMenus(MENUS);
        result.AddAccelerators(KEY_TABLES);
        result.AddToolbars(TOOLBARS);
        result.AddPictures(PICTURES);
        return result;
    }();
    return library;
}
