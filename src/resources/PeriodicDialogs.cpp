#include "resources/WyvRes.h"

#include "common/Ids.h"
#include "periodic/Ids.h"
#include "platform/DialogParts.h"

using namespace DialogParts;

// clang-format off
static CPart ElementValues(const char* explanation, int list, int chooseButton) {
    return Column{
        Note{explanation}.Chars(52),
        ListView{list}.Chars(52).Lines(9).Help("Double-click a value, or press F2, to change it."),
        Row{Button{chooseButton, "&Periodic table..."}.Help("Adds elements to the list and removes them."), Stretch{}},
        Buttons{IDOK, IDCANCEL, IDHELP}};
}

static const TDialogResource DIALOGS[] = {
    {IDD_PERIODIC_TABLE, "Periodic table", Column{
        Row{Column{
                Place{IDC_PERIODIC_TILES}.Fixed()
                    .Help("A click shows an element, a second one selects it or takes it out."),
                Note{"A red corner marks an element that links the two spectra of a pair."}.Chars(60),
                Stretch{},
                Row{Label{IDC_PERIODIC_COUNT}.Chars(26),
                    Stretch{},
                    Button{IDC_PERIODIC_CLEAR, "Cl&ear"}.Help("Takes all elements out of the selection."),
                    Button{IDC_PERIODIC_LOAD, "L&oad..."}.Help("Replaces the selection by one from a file."),
                    Button{IDC_PERIODIC_SAVE, "&Save..."}.Help("Saves the selection in a file.")}},
            Gap{},
            Stack{IDC_PERIODIC_ELEMENT, {
                Column{Stretch{},
                       Note{IDC_PERIODIC_NO_ELEMENT, "Click an element to see its data. Click it again, or press the "
                                                     "space bar, to select it."}.Chars(36).Center(),
                       Stretch{}},
                Column{
                    Row{Label{IDC_PERIODIC_SYMBOL}.Bold().Chars(4), Label{IDC_PERIODIC_NAME}.Chars(24)},
                    Row{Radio{IDC_PERIODIC_SHOW_LINES, "&Lines"},
                        Radio{IDC_PERIODIC_SHOW_PROPERTIES, "&Properties"},
                        Radio{IDC_PERIODIC_SHOW_COEFFICIENTS, "Coe&fficients"}},
                    Stack{IDC_PERIODIC_PANELS, {
                        ListView{IDC_PERIODIC_LINES, {Label{"Line"}.Chars(9), Label{"Energy, keV"}.Right(),
                                                      Label{"Probability, %"}.Right(), Label{"Edge"}.Chars(6).Right()}}
                            .Chars(44).Lines(12)
                            .Help("Analyses use the ticked lines. Double-click a line to correct it; corrected values "
                                  "are red."),
                        ListView{IDC_PERIODIC_PROPERTIES, {Label{"Property"}.Chars(22), Label{"Value"}.Chars(22)}}
                            .Chars(44).Lines(12)
                            .Help("Double-click one of the last three rows to change it."),
                        Column{
                            Grid{{"Concentration &coefficient:", Edit{IDC_PERIODIC_COEFFICIENT}.Chars(12)
                                      .Help("The sensitivity correction of this element.")},
                                 {CheckBox{IDC_PERIODIC_STRANGER, "S&tranger: links the two spectra of a pair"}.Span(2)
                                         .Help("Such an element shows in both spectra of a pair, and brings them to one scale.")},
                                 {Label{IDC_PERIODIC_STRANGER_LABEL, "In the othe&r spectrum:"},
                                  Edit{IDC_PERIODIC_STRANGER_VALUE}.Chars(12)
                                          .Help("The element's concentration coefficient in the other spectrum of the pair.")}},
                            Row{Button{IDC_PERIODIC_APPLY, "&Apply"}.Help("Stores the values in the reference database."),
                                Stretch{}},
                            Stretch{}}.Id(IDC_PERIODIC_COEFFICIENT_GROUP)}}}}}},
        Row{Picture{IDC_PERIODIC_LOGO, IDB_DIALOG_LOGO}, Buttons{IDOK, IDHELP}}},
     {.help = "periodic-table"}},

    {IDD_XRAY_LINE, "X-ray line", Column{
        Row{Label{IDC_XRAY_LINE_TITLE}.Bold().Chars(12), Stretch{},
            Button{IDC_XRAY_LINE_RESTORE, "&Restore"}.Help("Shows the values that the line had at first."),
            Button{IDC_XRAY_LINE_MENU, "&More ▾"}.Help("Adds a copy of the line, or deletes an added line.")},
        Form{{"&Energy:", Edit{IDC_XRAY_LINE_ENERGY}.Chars(10).Unit("keV")},
             {"&Probability:", Edit{IDC_XRAY_LINE_PROBABILITY}.Chars(10).Unit("%")
                  .Help("The line's share of all that its edge emits.")}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "xray-line"}},

    {IDD_OXIDE, "Compound", Column{
        Note{IDC_OXIDE_TITLE, "The compound that results show in place of %s. Leave both fields empty for the element "
                              "itself."}.Chars(46),
        Form{{"&Name in results:", Edit{IDC_OXIDE_NAME}},
             {"&Formula:", Edit{IDC_OXIDE_FORMULA}.Help("Every element needs a number, like Al2O3 or Si1O2.")}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "element-compound"}},

    {IDD_KLEAD, "Analytical series", Column{
        Note{IDC_KLEAD_TITLE, "The concentration of %s is found from its:"}.Chars(46),
        Radio{IDC_KLEAD_K, "&K lines"}.Help("For elements whose K lines the tube excites well."),
        Radio{IDC_KLEAD_L, "&L lines"}.Help("For heavy elements."),
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "analytical-series"}},

    {IDD_EXTRA_ELEMENTS, "Extra elements",
     ElementValues("Elements that were not measured, and that the report shows with a fixed concentration.",
                   IDC_EXTRA_ELEMENTS_LIST, IDC_EXTRA_ELEMENTS_CHOOSE),
     {.help = "extra-elements", .style = Resizable}},

    {IDD_SPURIOUS_PEAKS, "Spurious peaks",
     ElementValues("What the instrument itself adds to the lines of these elements is taken off before the analysis.",
                   IDC_SPURIOUS_PEAKS_LIST, IDC_SPURIOUS_PEAKS_CHOOSE),
     {.help = "spurious-peaks", .style = Resizable}},

    {IDD_HIDE_ELEMENTS_BELOW, "Limits of single elements",
     ElementValues("Each of these elements counts as not found when its concentration is below its limit.",
                   IDC_HIDE_BELOW_LIST, IDC_HIDE_BELOW_CHOOSE),
     {.help = "hide-elements-below", .style = Resizable}},
};
// clang-format on

const std::span<const TDialogResource> PeriodicDialogs = DIALOGS;

static constexpr TMenuItem LINE_ITEMS[] = {{ID_XRAY_LINE_COPY, "&Add a Copy"}, {ID_XRAY_LINE_DELETE, "&Delete"}};
static constexpr TMenuItem LINE_MENU[] = {{"Line", LINE_ITEMS}};
static constexpr TMenuResource MENUS[] = {{IDM_XRAY_LINE, LINE_MENU}};

const std::span<const TMenuResource> PeriodicMenus = MENUS;
