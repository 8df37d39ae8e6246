#include "TestResources.h"

using enum EControl;
using enum EStyle;

// Texts that need more than their table gives: room beside them, a second line, or a wider dialog.
static constexpr TControlResource TightControls[] = {
    {Label, 1, "A label that is far longer than its place", 5, 5, 40, 8},
    {Label, 2, "Right:", 100, 25, 10, 8, Right},
    {Edit, 3, "", 115, 23, 40, 12},
    {Label, 4, "A text of several lines which is a little too long for the room that it has here", 5, 40, 150, 16},
    {CheckBox, 5, "A box with more to say", 5, 65, 40, 10},
    {Button, 6, "Much wider than planned", 5, 80, 50, 14},
    {Button, 7, "Next", 60, 80, 50, 14},
};

static constexpr TControlResource ValueControls[] = {
    {Label, -1, "&Name:", 5, 7, 40, 8},
    {Edit, 101, "", 50, 5, 100, 12},
    {Label, -1, "&Seconds:", 5, 22, 40, 8},
    {Edit, 102, "", 50, 20, 100, 12},
    {Label, -1, "&Voltage:", 5, 37, 40, 8},
    {Edit, 103, "", 50, 35, 100, 12},
    {CheckBox, 104, "&Automatic", 5, 52, 100, 10},
    {RadioButton, 105, "&First", 5, 65, 50, 10, Group},
    {RadioButton, 106, "S&econd", 60, 65, 50, 10},
    {RadioButton, 107, "&Other", 5, 78, 50, 10, Group},
    {ComboBox, 108, "", 50, 90, 100, 60},
    {Edit, 109, "", 5, 105, 145, 30, MultiLine},
    {Button, 110, "&More", 160, 41, 50, 14},
    {DefaultButton, IDOK, "OK", 160, 5, 50, 14},
    {Button, IDCANCEL, "Cancel", 160, 23, 50, 14},
};

static constexpr TControlResource PageControls[] = {
    {Edit, 201, "", 5, 5, 100, 12},
    {Button, 202, "Act", 5, 25, 50, 14},
};
static constexpr TControlResource PagesControls[] = {
    {ListBox, 300, "", 75, 23, 50, 22},
    {Place, 301, "", 5, 5, 60, 20},
    {DefaultButton, IDOK, "OK", 5, 30, 50, 14},
    {Button, IDCANCEL, "Cancel", 75, 5, 50, 14},
};
static constexpr TControlResource NoticeControls[] = {
    {Picture, 1248, "", 5, 5, 20, 20},
    {Label, 1249, "", 30, 5, 150, 16},
    {CheckBox, 1250, "&Do not show this again", 30, 30, 150, 10},
    {DefaultButton, IDOK, "OK", 70, 45, 50, 14},
    {Button, IDCANCEL, "Cancel", 125, 45, 50, 14},
};

static constexpr TDialogResource Dialogs[] = {
    {DIALOG_TIGHT, "Tight", 160, 100, TightControls}, {DIALOG_VALUES, "Values", 215, 140, ValueControls},
    {DIALOG_PAGE, "", 120, 50, PageControls, Child},  {DIALOG_PAGES, "Pages", 130, 50, PagesControls},
    {DIALOG_NOTICE, "", 180, 65, NoticeControls},
};

static constexpr TMenuItem EditItems[] = {{COMMAND_CUT, "Cu&t\tCtrl+X"}, {}, {COMMAND_NOBODY, "&Nobody"}};
static constexpr TMenuItem MoreItems[] = {{"&Edit", EditItems}, {COMMAND_MARK, "&Mark"}};
static constexpr TMenuItem FileItems[] = {
    {ID_FILE_NEW, "&New"}, {ID_FILE_RECENT_FIRST, "Recent files"}, {}, {ID_APP_EXIT, "E&xit"}};
static constexpr TMenuItem MainItems[] = {{"&File", FileItems}, {"&More", MoreItems}, {"Pop-up", EditItems}};
static constexpr TMenuResource Menus[] = {{FRAME, MainItems}};

static constexpr TAccelerator Keys[] = {
    {"Ctrl+X", COMMAND_CUT}, {"Ins", COMMAND_INSERT}, {"Del", COMMAND_DELETE}, {"F3", COMMAND_MARK}};
static constexpr TAcceleratorResource KeyTables[] = {{FRAME, Keys}};

static constexpr int Buttons[] = {COMMAND_CUT, 0, COMMAND_PLACE, COMMAND_MARK};
static constexpr TToolbarResource Toolbars[] = {{FRAME, Buttons}};

static constexpr TTextResource Texts[] = {
    {57344, "Test program"},
    {57345, "Ready"},
    {COMMAND_CUT, "Cuts what is selected\nCut (Ctrl+X)"},
};
static constexpr TPictureResource Pictures[] = {
    {COMMAND_CUT,
     R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 16 16"><rect width="16" height="16"/></svg>)"},
};

const CResourceLibrary& TestResources() {
    static const CResourceLibrary library = [] {
        CResourceLibrary result;
        result.AddTexts(PlatformTexts);
        result.AddTexts(Texts);
        result.AddDialogs(Dialogs);
        result.AddMenus(Menus);
        result.AddAccelerators(KeyTables);
        result.AddToolbars(Toolbars);
        result.AddPictures(Pictures);
        return result;
    }();
    return library;
}
