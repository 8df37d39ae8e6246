#include "resources/WyvRes.h"

#include "handheld/Ids.h"
#include "platform/DialogParts.h"

using namespace DialogParts;

// clang-format off
static CPart ModeChoice() {
    return Row{ComboBox{IDC_HANDHELD_MODE}.Chars(44).Grow().Help("The title of each mode, and its name on the handheld analyser."),
               Button{IDC_HANDHELD_REFRESH, "&Refresh"}.Help("Connects to the handheld analyser and reads its modes anew.")};
}

static CPart ReadySign() {
    return Picture{IDC_HANDHELD_READY, IDB_MODE_NOT_READY};
}

static CPart Query() {
    return Group{"Measurements on the handheld analyser", Form{
        {"&Mode:", ModeChoice()},
        {"Names:", Row{Radio{IDC_DOWNLOAD_ALL, "A&ll measurements"},
                       Radio{IDC_DOWNLOAD_NAMED, "&Named ones only"}
                           .Help("Leaves out the measurements that got no name on the handheld analyser."),
                       Stretch{}}},
        {"Date:", Row{Radio{IDC_DOWNLOAD_ANY_DATE, "An&y"}.NewGroup(), Radio{IDC_DOWNLOAD_TODAY, "&Today"},
                      Radio{IDC_DOWNLOAD_RANGE, "Fr&om"}, Date{IDC_DOWNLOAD_FIRST_DAY}, Label{IDC_DOWNLOAD_UNTIL, "to"},
                      Date{IDC_DOWNLOAD_LAST_DAY}, Stretch{},
                      Button{IDC_DOWNLOAD_QUERY, "&Query"}.Bold().Help("Lists the measurements of the mode that fit these choices.")}}}};
}

static const TDialogResource DIALOGS[] = {
    {IDD_IMPORT_MODE, "Import a mode from the handheld analyser", Column{
        Note{"The mode becomes a new product, with its conditions and its data."}.Chars(64),
        Form{{"&Mode:", ModeChoice()},
             {"&Branch:", ComboBox{IDC_HANDHELD_BRANCH}.Chars(24).Help("The group of materials whose settings the product gets.")}},
        Row{ReadySign(), Buttons{Button{IDOK, "&Import"}, IDCANCEL, IDHELP}}},
     {.help = "handheld-import"}},

    {IDD_DELETE_MODES, "Delete modes from the handheld analyser", Column{
        Note{"Only modes that were sent from this program are listed. Their products stay."}.Chars(64),
        Form{{"&Mode:", ModeChoice()}},
        Row{ReadySign(), Buttons{Button{IDOK, "&Delete"}, Button{IDCANCEL, "Close"}, IDHELP}}},
     {.help = "handheld-export"}},

    {IDD_DOWNLOAD, "Download measurements from the handheld analyser", Column{
        Query(),
        Row{"Name &contains:", Edit{IDC_DOWNLOAD_FILTER}.Help("Hides the measurements whose name lacks this text."),
            Button{IDC_DOWNLOAD_SELECT_ALL, "Select &all"}},
        Place{IDC_DOWNLOAD_LIST}.Chars(84).Lines(12).Help("A click on the title of a column sorts the list by it."),
        Label{IDC_DOWNLOAD_STATUS, "Shown: %d, hidden: %d, selected: %d"},
        Group{"Folder for the spectra", Column{
            CheckBox{IDC_DOWNLOAD_AUTOMATIC_FOLDER, "By &serial number and mode"}
                .Help("The program names the folder after the handheld analyser and the mode."),
            Row{Edit{IDC_DOWNLOAD_FOLDER}, Button{IDC_DOWNLOAD_BROWSE, "&Browse..."}}}},
        Buttons{Button{IDC_DOWNLOAD_RUN, "&Download"}.Bold().Help("Saves the selected measurements as spectrum files."),
                Button{IDCANCEL, "Close"}, IDHELP}},
     {.help = "handheld-download", .style = Resizable}},
};

static constexpr TMenuItem HANDHELD_ITEMS[] = {
    {ID_HANDHELD_IMPORT, "&Import a Mode..."},
    {ID_HANDHELD_DOWNLOAD, "Download &Measurements..."},
    {},
    {ID_HANDHELD_EXPORT, "&Send the Product"},
    {ID_HANDHELD_PICTURE, "Set the &Picture of its Mode..."},
    {ID_HANDHELD_DELETE, "&Delete Sent Modes..."},
};
static constexpr TMenuItem HANDHELD_MENU[] = {{"Handheld", HANDHELD_ITEMS}};
static constexpr TMenuResource MENUS[] = {{IDM_HANDHELD, HANDHELD_MENU}};

static constexpr TAccelerator DOWNLOAD_KEYS[] = {{"F5", IDC_HANDHELD_REFRESH}, {"Ctrl+A", IDC_DOWNLOAD_SELECT_ALL}};
static constexpr TAcceleratorResource ACCELERATORS[] = {{IDA_DOWNLOAD, DOWNLOAD_KEYS}};

static constexpr TPictureResource PICTURES[] = {
    {IDB_MODE_NOT_READY, "<svg xmlns='http://www.w3.org/2000/svg' width='24' height='24'>"
                         "<circle cx='12' cy='12' r='9' fill='none' stroke='#8a939b' stroke-width='2'/>"
                         "<path d='M8 12h8' stroke='#8a939b' stroke-width='2'/></svg>"},
    {IDB_MODE_READY, "<svg xmlns='http://www.w3.org/2000/svg' width='24' height='24'>"
                     "<circle cx='12' cy='12' r='10' fill='#2e9e4f'/>"
                     "<path d='M7 12.5l3.5 3.5 6.5-7.5' fill='none' stroke='#fff' stroke-width='2'/></svg>"},
};
// clang-format on

const std::span<const TDialogResource> HandheldDialogs = DIALOGS;
const std::span<const TMenuResource> HandheldMenus = MENUS;
const std::span<const TAcceleratorResource> HandheldAccelerators = ACCELERATORS;
const std::span<const TPictureResource> HandheldPictures = PICTURES;
