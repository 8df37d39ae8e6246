#include "resources/WyvRes.h"

#include "common/Ids.h"
#include "options/ConditionIds.h"
#include "options/Ids.h"
#include "platform/DialogParts.h"

using namespace DialogParts;

// clang-format off
static CPart Defaults(int id) {
    return Button{id, "&Defaults"}.Help("Fills this page with the default values. Nothing is stored before OK.");
}

// The last row of a page.
static CPart DefaultsRow(int id) {
    return Row{Stretch{}, Defaults(id)};
}

static CPart EnergyRange(int from, int to) {
    return Row{"from:", Edit{from}.Chars(6), "to:", Edit{to}.Chars(6).Unit("keV")};
}

static CPart Tube(const char* title, const TXRayControls& ids) {
    return Group{ids.group, title, Form{
        {"Voltage:", Edit{ids.voltage}.Chars(8).Unit("kV")
            .Help("Standard samples and background spectra are valid for one voltage only.")},
        {"Current:", Edit{ids.current}.Chars(8).Unit("µA")
            .Help("The tube's power limits it: the higher the voltage, the lower the highest current.")},
        {"Filter:", ComboBox{ids.filter}.Chars(20)
                        .Help("It stands between tube and sample, and weakens the low energies of the beam.")},
        {"Collimator:", ComboBox{ids.collimator}.Chars(20).Help("It sets the size of the spot that the beam meets.")},
        {CheckBox{ids.stabilise, "Stabilise the count rate"}
            .Help("Before it measures, the program changes the current until the count rate lies within the tolerance.")},
        {"Count rate:", Edit{ids.rate}.Chars(8).Unit("counts/s")
                            .Help("The count rate that the stabilisation aims at.")},
        {"Tolerance:", Edit{ids.tolerance}.Chars(8).Unit("%").Help("How far the count rate may lie from its aim.")}}};
}

static CPart Corrections(const char* title, const TProcessingControls& ids) {
    return Group{ids.group, title, Column{
        Form{{"Background:", ComboBox{ids.method}.Help("What is taken off a spectrum before its peaks are measured.")}},
        Stack{ids.panes, {
            Column{Note{"Peaks are measured together with the background under them."}.Chars(30), Stretch{}},
            Column{Form{{"Detection parameter:", Edit{ids.detection}.Chars(8)
                           .Help("From 0 to 30. It says how closely the background follows the spectrum.")}},
                   Row{Button{ids.alt, "Special range..."}.Help("Gives one range of energies a parameter of its own."),
                       Label{ids.altSummary}.Chars(20)}},
            Column{Form{{"Spectrum:", Label{ids.name}.Chars(20)}},
                   Row{Button{ids.load, "Load..."}.Help("Copies a spectrum of the same voltage into the product."),
                       Button{ids.remove, "Remove"},
                       Button{ids.norm, "Scaling..."}.Help("How the background is scaled to the measured spectrum.")}}}},
        Separator{},
        Form{{"Escape peaks, factor:", Edit{ids.escape}.Chars(8)
                  .Help("It sets the size of the escape peaks. Calibration > Adjust Escape and Sum Peaks measures it.")},
             {"Escape peaks, offset:", Edit{ids.escapeOffset}.Chars(8).Unit("eV")
                                           .Help("Shifts the computed escape peaks.")},
             {"Sum peaks, time:", Edit{ids.sum}.Chars(8).Unit("µs")
                 .Help("Two photons that arrive within this time are counted as one.")},
             {"Sum peaks, offset:", Edit{ids.sumOffset}.Chars(8).Unit("eV").Help("Shifts the computed sum peaks.")}}}};
}

static const TDialogResource DIALOGS[] = {
    {IDD_OPTIONS, "Options", Column{
        Row{Column{TreeView{IDC_OPTIONS_TREE}.Chars(22).Lines(8), Picture{IDC_OPTIONS_LOGO, IDB_DIALOG_LOGO}}.FixedWidth(),
            Gap{},
            Column{Label{IDC_OPTIONS_CAPTION}.Bold().Chars(30), Separator{}, Place{IDC_OPTIONS_PAGES}.Grow()}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "options", .style = Resizable}},

    {IDD_PAGE_VIEW, "", Column{
        Row{Group{"Plot", Column{
                CheckBox{IDC_SHOWING_LOG_SCALE, "Lo&garithmic scale"},
                CheckBox{IDC_SHOWING_SCALE, "&Axes"},
                CheckBox{IDC_SHOWING_GRID, "G&rid"},
                CheckBox{IDC_SHOWING_LABELS, "&Labels of lines"}.Help("Names the lines of elements in the plot."),
                Indent{CheckBox{IDC_SHOWING_LABEL_BOXES, "In bo&xes"}},
                CheckBox{IDC_SHOWING_SUBTRACT_BACKGROUND, "S&ubtract the background"}
                    .Help("Draws spectra without their background. The stored counts do not change.")}},
            Column{
                Group{"Spectra are drawn as", Row{
                    Radio{IDC_SHOWING_POINTS, "&Points"},
                    Radio{IDC_SHOWING_LINE, "L&ine"},
                    Radio{IDC_SHOWING_BARS, "&Bars"}}},
                Group{"Elements are shown by", Row{
                    Radio{IDC_SHOWING_NAMES, "&Name"},
                    Radio{IDC_SHOWING_SYMBOLS, "&Symbol"}}},
                Stretch{}}},
        Group{"Windows and messages", Column{
            CheckBox{IDC_SHOWING_AUTO_SAVE, "&Keep what I switch in a window for new windows"}
                .Help("A switch of the View menu then also changes these options."),
            CheckBox{IDC_SHOWING_VERTICAL_TILING, "&Tile windows side by side"},
            CheckBox{IDC_SHOWING_ALL_MESSAGES, "Show all &messages"}
                .Help("Brings back the messages that you have chosen not to see again.")}},
        Stretch{},
        DefaultsRow(IDC_SHOWING_DEFAULTS)},
     {.help = "options-view", .style = Child}},

    {IDD_PAGE_SCALE, "", Column{
        Note{"To compare spectra in one window, each can be divided by a figure of its own."}.Chars(56),
        CheckBox{IDC_SCALING_ON, "&Scale the spectra by their"}
            .Help("Only the drawing changes, not the counts that are stored and analysed."),
        Indent{Grid{
            {Radio{IDC_SCALING_LIVE_TIME, "&Live time"}, ""},
            {Radio{IDC_SCALING_REAL_TIME, "&Real time"}, ""},
            {Radio{IDC_SCALING_MAXIMUM, "&Highest channel"}, ""},
            {Radio{IDC_SCALING_RANGE, "Mean &counts"}, EnergyRange(IDC_SCALING_RANGE_FROM, IDC_SCALING_RANGE_TO)},
            {Radio{IDC_SCALING_BACKGROUND, "Mean &background"},
             EnergyRange(IDC_SCALING_BACKGROUND_FROM, IDC_SCALING_BACKGROUND_TO)}}}.Id(IDC_SCALING_KINDS),
        Stretch{},
        DefaultsRow(IDC_SCALING_DEFAULTS)},
     {.help = "options-scaling", .style = Child}},

    {IDD_PAGE_COLOURS, "", Column{
        Row{ListBox{IDC_COLOURS_LIST}.Chars(38).Lines(10).FixedWidth()
                .Help("Choose a part here, and its colour with the button below or with a double click."),
            Place{IDC_COLOURS_SAMPLE}.Chars(30).Lines(8)},
        Row{"&Colour:", Button{IDC_COLOURS_BUTTON, ""}, Stretch{}, Defaults(IDC_COLOURS_DEFAULTS)}},
     {.help = "options-colours", .style = Child}},

    {IDD_PAGE_PROFILE, "", Column{
        Edit{IDC_OWN_PROFILE_TEXT}.Chars(60).Lines(12).ReadOnly(),
        Row{Button{IDC_OWN_PROFILE_TAKE, "&Take from the instrument"}
                .Help("Gives the product a copy of the connected instrument's profile."),
            Button{IDC_OWN_PROFILE_LOAD, "&Load from a file..."}.Help("Gives the product the profile in a file."),
            Button{IDC_OWN_PROFILE_REMOVE, "&Remove"}.Help("The product then follows the instrument that is connected."),
            Stretch{}}},
     {.help = "options-profile", .style = Child}},

    {IDD_PAGE_XRAY, "", Column{
        CheckBox{IDC_XRAY_CONTROL, "The &program controls the X-ray tube and the filters"},
        Group{"A measurement takes", Column{
            Row{Radio{IDC_XRAY_TASK_MAIN, "The &main spectrum"},
                Radio{IDC_XRAY_TASK_LIGHT, "The &light-element spectrum"},
                Radio{IDC_XRAY_TASK_BOTH, "&Both"}
                    .Help("Each sample is measured twice, and the two spectra give one result.")},
            Stack{IDC_XRAY_TASK_NOTES, {
                Note{IDC_XRAY_MAIN_NOTE, "One spectrum, for the heavier elements."}.Chars(66),
                Note{IDC_XRAY_LIGHT_NOTE, "One spectrum, for the light elements."}.Chars(66),
                Note{IDC_XRAY_BOTH_NOTE, "Two spectra, one after the other, which are analysed together."}.Chars(66)}}}},
        Row{Tube("Main spectrum", MAIN_XRAY_CONTROLS), Tube("Light-element spectrum", LIGHT_XRAY_CONTROLS)},
        Stretch{},
        DefaultsRow(IDC_XRAY_DEFAULTS)},
     {.help = "options-xray", .style = Child}},

    {IDD_PAGE_ACQUISITION, "", Column{
        CheckBox{IDC_BOARD_AUTO_STOP, "&Stop a measurement automatically when it reaches a limit"}
            .Help("Without it the X-rays stay on until you stop the measurement."),
        Indent{Grid{
            {Radio{IDC_BOARD_BY_LIVE_TIME, "&Live time"}
                 .Help("Counts only the time in which the detector could count."),
             Edit{IDC_BOARD_LIVE_TIME}.Chars(10).Unit("s"), ""},
            {Radio{IDC_BOARD_BY_REAL_TIME, "&Real time"}.Help("Counts the time that has passed."),
             Edit{IDC_BOARD_REAL_TIME}.Chars(10).Unit("s"), ""},
            {Radio{IDC_BOARD_BY_MAX_COUNT, "&Highest channel"}.Help("Stops when one channel has so many counts."),
             Edit{IDC_BOARD_MAX_COUNT}.Chars(10).Unit("counts"), ""},
            {Radio{IDC_BOARD_BY_WINDOW, "Sum of an &energy range"}
                 .Help("Stops when the channels of this range have so many counts together."),
             Edit{IDC_BOARD_WINDOW_COUNTS}.Chars(10).Unit("counts"),
             EnergyRange(IDC_BOARD_WINDOW_FROM, IDC_BOARD_WINDOW_TO)}}}.Id(IDC_BOARD_STOP_RULES),
        Group{IDC_BOARD_LIGHT, "Light-element spectrum", Form{
            {"Stop &at:", Edit{IDC_BOARD_LIGHT_PERCENTAGE}.Chars(6).Unit("% of the limit above")
                 .Help("With 200, the light-element spectrum gets twice the time or counts of the main one.")},
            {"&Wait for the helium:", Edit{IDC_BOARD_HELIUM_WAIT}.Chars(6).Unit("s")
                                          .Help("The pause before the light-element spectrum begins.")}}},
        Group{"Growing spectrum", Form{
            {"Re&fresh every:", Edit{IDC_BOARD_REFRESH}.Chars(6).Unit("s")
                                    .Help("How often the plot shows the new counts.")}}},
        Group{"Acquisition board", Form{
            {"Base &port:", Row{ComboBox{IDC_BOARD_BASE_PORT}.Chars(6).Help("Instruments on USB do not use it."), Gap{},
                                "&Version:", ComboBox{IDC_BOARD_VERSION}.Chars(6)
                                                 .Help("Instruments on USB do not use it.")}}}},
        Stretch{},
        DefaultsRow(IDC_BOARD_DEFAULTS)},
     {.help = "options-acquisition", .style = Child}},

    {IDD_PAGE_PROCESSING, "", Column{
        Row{Corrections("Main spectrum", MAIN_PROCESSING_CONTROLS),
            Corrections("Light-element spectrum", LIGHT_PROCESSING_CONTROLS)},
        Row{"&Light elements have their lines below:", Edit{IDC_PROCESSING_SEPARATION}.Chars(6).Unit("keV")
                .Help("Lines below this energy are taken from the light-element spectrum, the others from the main one.")},
        CheckBox{IDC_PROCESSING_ADJUST_CALIBRATION, "&Adjust the energy calibration during processing"}
            .Help("An analysis corrects the spectrum's energy scale by the lines that it finds."),
        CheckBox{IDC_PROCESSING_AFTER_ACQUISITION, "Analyse every s&pectrum when its measurement ends"}
            .Help("The analysis and the report then follow each measurement by themselves."),
        Stretch{},
        DefaultsRow(IDC_PROCESSING_DEFAULTS)},
     {.help = "options-processing", .style = Child}},

    {IDD_BACKGROUND_NORM, "Scaling of the background", Column{
        Form{{"&Scale it:", ComboBox{IDC_BACKGROUND_NORM_KIND}
                  .Help("Not at all, by live time and tube current, or by the counts in a range of energies.")},
             {"&From:", Edit{IDC_BACKGROUND_NORM_MIN}.Chars(8).Unit("keV")},
             {"&To:", Edit{IDC_BACKGROUND_NORM_MAX}.Chars(8).Unit("keV")}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "options-processing"}},

    {IDD_ALT_BACKGROUND, "Special range of the background", Column{
        Note{IDC_ALT_BACKGROUND_NOTE, "The background is detected with the parameter %s."}.Chars(46),
        CheckBox{IDC_ALT_BACKGROUND_USE, "&Use another one in a range of energies"},
        Indent{Form{{"&From:", Edit{IDC_ALT_BACKGROUND_START}.Chars(8).Unit("keV")},
                    {"&To:", Edit{IDC_ALT_BACKGROUND_END}.Chars(8).Unit("keV")},
                    {"&Parameter:", Edit{IDC_ALT_BACKGROUND_PARAMETER}.Chars(8)
                                        .Help("It holds in this range in place of the detection parameter.")}}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "options-processing"}},

    {IDD_PAGE_ADVANCED, "", Column{
        ListView{IDC_ADVANCED_GRID}.Chars(70).Lines(12)
            .Help("Double-click a row, or press F2, to change it. A value in braces opens a window."),
        "Double-click a row, or press F2, to change its value.",
        DefaultsRow(IDC_ADVANCED_DEFAULTS)},
     {.help = "options-advanced", .style = Child}},

    {IDD_PAGE_ALLOYS, "", Column{
        CheckBox{IDC_RECOGNITION_ON, "&Recognise the grade of a measured alloy"}
            .Help("The report then names the grade that fits the result best."),
        Label{IDC_RECOGNITION_LABEL, "&Search these databases:"},
        ListView{IDC_RECOGNITION_DATABASES}.Chars(50).Lines(6)
            .Help("The grades of the ticked databases are compared with the result."),
        Row{Button{IDC_RECOGNITION_EDIT, "&Edit database..."}.Help("Opens the selected database in the alloys editor."),
            Stretch{}, Defaults(IDC_RECOGNITION_DEFAULTS)}},
     {.help = "options-alloys", .style = Child}},

    {IDD_ACID_ETCH, "Acid-etch correction", Column{
        Note{IDC_ETCH_EXPLANATION}.Chars(96),
        Row{Column{"&Metals:",
                   ListBox{IDC_ETCH_METALS}.Chars(16).Lines(8).Help("Select a metal to see its ranges."),
                   Row{Button{IDC_ETCH_CHOOSE, "C&hoose..."}.Help("Adds and removes metals in the periodic table."),
                       Button{IDC_ETCH_CLEAR, "Remove a&ll"}}}.FixedWidth(),
            Gap{},
            Column{CheckBox{IDC_ETCH_USE, "&Use the correction of %s"},
                   ListView{IDC_ETCH_RANGES}.Chars(80).Lines(12).Help("Double-click a cell, or press F2, to change it."),
                   Row{Button{IDC_ETCH_ADD, "&Add range"}, Button{IDC_ETCH_REMOVE, "&Remove range"}, Stretch{},
                       Button{IDC_ETCH_IMPORT, "&Import..."}.Help("Replaces the whole table by one from a file."),
                       Button{IDC_ETCH_EXPORT, "&Export..."}.Help("Writes the whole table into a text file.")}}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "acid-etch", .style = Resizable}},
};
// clang-format on

const std::span<const TDialogResource> OptionsDialogs = DIALOGS;
