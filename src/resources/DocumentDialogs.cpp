#include "resources/WyvRes.h"

#include "document/Ids.h"
#include "platform/DialogParts.h"
#include "services/CommandIds.h"

using namespace DialogParts;

// clang-format off
static CPart Coefficient(int id) {
    return Edit{id}.Chars(13);
}

static CPart Sample() {
    return Group{"Sample", Row{
        Form{
            {"&Name:", Edit{IDC_COMMENT_SAMPLE_NAME}.Help("The name that reports give the sample.")},
            {"Co&mment:", Edit{IDC_COMMENT_TEXT}.Chars(32).Lines(5).Help("Any text. Reports show it.")},
            {"&User fields:", Edit{IDC_COMMENT_USER_FIELDS}.Chars(32).Lines(5)
                .Help("One field on each line: its name, a colon, its value.")}},
        Column{
            Picture{IDC_COMMENT_PICTURE},
            Label{IDC_COMMENT_NO_PICTURE, "No picture"},
            Button{IDC_COMMENT_SAVE_PICTURE, "&Save picture..."}.Help("Writes the picture to a file of its own."),
            Stretch{}}}};
}

static CPart Calibration() {
    return Group{"Calibration", Column{
        Grid{
            {"", "Constant", "Linear", "Quadratic"},
            {"&Energy, keV:", Coefficient(IDC_COMMENT_ENERGY_0), Coefficient(IDC_COMMENT_ENERGY_1),
             Coefficient(IDC_COMMENT_ENERGY_2)},
            {"Peak &width, keV:", Coefficient(IDC_COMMENT_WIDTH_0), Coefficient(IDC_COMMENT_WIDTH_1),
             Coefficient(IDC_COMMENT_WIDTH_2)}},
        Row{Button{ID_COPY_ENERGY_SCALE, "Cop&y"}.Help("Puts the six coefficients on the clipboard."),
            Button{ID_PASTE_ENERGY_SCALE, "&Paste"}.Help("Takes the coefficients that were copied from a spectrum."),
            Stretch{}}}};
}

static CPart Measurement() {
    const auto text = [](int id) -> CPart { return Edit{id}.ReadOnly(); };
    const auto number = [](int id, const char* unit) -> CPart { return Edit{id}.Chars(9).Unit(unit).ReadOnly(); };
    return Group{"Measurement", Form{
        {"Date:", text(IDC_COMMENT_DATE)},
        {"Instrument:", Edit{IDC_COMMENT_DEVICE}.Chars(30).Lines(2).ReadOnly().FixedHeight()},
        {"Program version:", text(IDC_COMMENT_VERSION)},
        {"Tube:", Row{number(IDC_COMMENT_VOLTAGE, "kV"), number(IDC_COMMENT_CURRENT, "µA")}},
        {"Filter:", text(IDC_COMMENT_FILTER)},
        {"Collimator:", text(IDC_COMMENT_COLLIMATOR)},
        {"Live time:", number(IDC_COMMENT_LIVE_TIME, "s")},
        {"Real time:", number(IDC_COMMENT_REAL_TIME, "s")},
        {"Conditions:", Edit{IDC_COMMENT_FURTHER}.Chars(28).Lines(5).ReadOnly()}}};
}

static const TDialogResource DIALOGS[] = {
    {IDD_SPECTRUM_COMMENT, "Spectrum properties", Column{
        Row{Column{Sample(), Calibration()}, Measurement()},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "spectrum-properties"}},

    {IDD_COMPARE_BAR, "Comparison", Column{
        Row{Button{IDC_COMPARE_ADD, ""}.Icon(IDB_COMPARE_ADD).Help("Adds spectrum files to the comparison."),
            Button{IDC_COMPARE_REMOVE, ""}.Icon(IDB_COMPARE_REMOVE)
                .Help("Takes the selected curve out of the comparison. Its file stays."),
            Button{IDC_COMPARE_COMBINE, ""}.Icon(IDB_COMPARE_COMBINE)
                .Help("Adds a sum or difference of the listed spectra."),
            Button{IDC_COMPARE_PROPERTIES, ""}.Icon(IDB_COMPARE_PROPERTIES)
                .Help("Changes the name, colour, style and factors of the selected curve."),
            Stretch{}},
        Place{IDC_COMPARE_LIST}.Chars(32).Lines(7)
            .Help("Ticked spectra are drawn. Hold Ctrl to tick or untick all of them at once.")},
     {.help = "comparison", .style = Resizable | Tool}},

    {IDD_COMPARE_PROPERTIES, "Properties", Column{
        Form{
            {"&Name:", Edit{IDC_COMPARE_NAME}.Chars(40).Help("The curve's name in the legend.")},
            {"Co&lour:", Button{IDC_COMPARE_COLOUR, ""}},
            {"&Drawn as:", ComboBox{IDC_COMPARE_DRAW_MODE}}},
        Group{IDC_COMPARE_SUM, "Sum of", Column{
            ListView{IDC_COMPARE_FACTORS, {Label{""}.Chars(30), Label{""}.Chars(10)}}.Lines(7)
                .Help("Each curve is multiplied by its factor, and all are added up."),
            Note{"Double-click a row to enter its factor. A negative one subtracts, 0 leaves the spectrum out."}}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "comparison-properties", .style = Resizable, .picture = IDB_COMPARE_PROPERTIES}},
};
// clang-format on

static constexpr TMenuItem COMPARE_ITEMS[] = {
    {ID_COMPARE_ADD, "&Add Spectra..."},
    {ID_COMPARE_COMBINE, "&New Combination..."},
    {ID_COMPARE_SAVE, "&Save Combination As..."},
    {ID_COMPARE_REMOVE, "&Remove"},
    {},
    {ID_COMPARE_PROPERTIES, "&Properties..."},
};
static constexpr TMenuItem COMPARE_MENU[] = {{"", COMPARE_ITEMS}};
static constexpr TMenuResource MENUS[] = {{IDR_COMPARE_MENU, COMPARE_MENU}};

const std::span<const TDialogResource> DocumentDialogs = DIALOGS;
const std::span<const TMenuResource> DocumentMenus = MENUS;
