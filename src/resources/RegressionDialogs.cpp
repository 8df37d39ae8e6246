#include "resources/WyvRes.h"

#include "common/Ids.h"
#include "handheld/Ids.h"
#include "platform/DialogParts.h"
#include "regression/Ids.h"

using namespace DialogParts;

// clang-format off
static CPart Products() {
    return Column{
        "&Products:",
        ListView{IDC_REGRESSION_PRODUCTS, {""}}.Chars(30).Lines(6)
            .Help("The selected product is the active one. Bold products are calibrated. A double click or F2 renames."),
        Row{Button{IDC_REGRESSION_NEW_PRODUCT, "&New"}.Grow().Help("Makes a product with the settings of the default one."),
            Button{IDC_REGRESSION_COPY_PRODUCT, "Cop&y"}.Grow().Help("Copies the product with its samples, methods and databases."),
            Button{IDC_REGRESSION_DELETE_PRODUCT, "Delete"}.Grow().Help("Deletes the product and the databases that only it uses.")},
        Row{Button{IDC_REGRESSION_ELEMENTS, "&Elements..."}.Grow()
                .Tip("The calibration's elements. The automatic analysis has a list of its own: Options, Advanced processing.")
                .Help("Chooses the elements that the calibration determines. The automatic analysis has a list of its own "
                      "in the product's options, on the page \"Advanced processing\"."),
            Button{IDC_REGRESSION_OPTIONS, "&Options..."}.Grow().Help("How the product measures and processes.")},
        Button{IDC_HANDHELD_MENU, "Handheld analyser ▾"}.Grow()
            .Help("Exchanges modes and measurements with the connected handheld analyser."),
        Form{{"&Unit:", ComboBox{IDC_REGRESSION_UNIT}
                  .Help("The unit of certified values and results. Certified values keep their numbers when it changes.")},
             {"&Decimals:", ComboBox{IDC_REGRESSION_PRECISION}.Chars(4).Help("The decimals of reported results.")}}};
}

static CPart Samples() {
    return Column{
        Label{IDC_REGRESSION_SAMPLE_COUNT, "Standard samples:"},
        ListView{IDC_REGRESSION_SAMPLES, {""}}.Chars(40).Lines(13)
            .Help("The measured samples of known composition on which the methods are fitted."),
        Row{Button{IDC_REGRESSION_ADD_SAMPLES, "&Add..."}.Grow().Help("Adds standard samples from their spectrum files."),
            Button{IDC_REGRESSION_DELETE_SAMPLE, "Delete"}.Grow().Help("Deletes the selected standard sample."),
            Button{IDC_REGRESSION_DELETE_ALL_SAMPLES, "Delete all"}.Grow().Help("Deletes all standard samples.")},
        Group{"Reference sample for accuracy control", Column{
            Label{IDC_REGRESSION_REFERENCE}.Chars(16).Grow()
                .Help("Measured again later, this sample tells how the instrument has changed since the calibration."),
            Row{Button{IDC_REGRESSION_SET_REFERENCE, "Se&t..."}.Grow().Help("Takes the reference sample from a spectrum file."),
                Button{IDC_REGRESSION_REMOVE_REFERENCE, "&Remove"}.Grow().Help("The product goes without a reference sample.")}}}};
}

static CPart Certificate() {
    return Column{
        "&Certified values of the sample:",
        ListView{IDC_REGRESSION_ANALYTES, {Label{"Element"}.Chars(12), Label{"Intensity"}.Chars(11).Right(),
                                           Label{"Concentration"}.Chars(14).Right(), Label{"Uncertainty"}.Chars(12).Right()}}
            .Chars(54).Lines(6)
            .Help("Type a concentration into the selected row, or double-click it or its uncertainty. An empty cell means not certified."),
        Row{Button{IDC_REGRESSION_PASTE, "Paste"}
                .Help("Takes a column of concentrations from the clipboard, with their uncertainties in a second one."),
            Stretch{},
            Button{IDC_REGRESSION_IMPORT, "&Import all"}.Tip("From the database of product samples")
                .Help("Takes the certified values of all samples from the alloys of the same names in the database of product samples."),
            Button{IDC_REGRESSION_EDIT_CERTIFICATES, "Edit data&base..."}.Help("Opens the database of product samples in its editor.")}};
}

static CPart ErrorColumn(int symbols, int errors) {
    return Column{Row{Note{symbols}.Chars(3).Bold().FixedWidth(), Note{errors}.Chars(15)}, Stretch{}};
}

static CPart Methods() {
    return Group{"&Methods", Row{
        ListView{IDC_REGRESSION_METHODS, {""}}.Chars(24).Lines(5).Fixed()
            .Help("Measurements use the selected method. Bold methods are calibrated. A double click or F2 renames."),
        Column{
            Row{Button{IDC_REGRESSION_NEW_METHOD, "New..."}.Help("Makes a further method on the same standard samples."),
                Button{IDC_REGRESSION_EDIT_METHOD, "Edit..."}.Help("Shows the settings, terms and accuracy of the method.")},
            Row{Button{IDC_REGRESSION_DELETE_METHOD, "Delete"}.Help("Deletes the selected method."),
                Button{IDC_REGRESSION_SOLVE, "&Solve"}.Help("Fits the method to the standard samples.")},
            Button{IDC_REGRESSION_FIT_COEFFICIENTS, "&Fit coefficients..."}.Grow()
                .Help("Fits the concentration coefficients of the reference database. It needs a method that is based on FPA results."),
            Stretch{}}.Fixed(),
        Gap{},
        Column{
            Note{IDC_REGRESSION_NO_METHOD}.Chars(30),
            Form{{Label{IDC_REGRESSION_TERMS_TITLE, "Terms:"}, Label{IDC_REGRESSION_TERMS}.Chars(22)},
                 {Label{IDC_REGRESSION_INTENSITY_TITLE, "Intensity:"}, Label{IDC_REGRESSION_INTENSITY}.Chars(22)},
                 {Label{IDC_REGRESSION_NORMALIZATION_TITLE, "Divided by:"}, Label{IDC_REGRESSION_NORMALIZATION}.Chars(22)},
                 {Label{IDC_REGRESSION_OVERALL_ERROR_TITLE, "Mean fit error:"}, Label{IDC_REGRESSION_OVERALL_ERROR}.Chars(22).Bold()},
                 {Label{IDC_REGRESSION_UNCERTIFIED_TITLE, "Not certified:"}, Label{IDC_REGRESSION_UNCERTIFIED}.Chars(22)}},
            Note{IDC_REGRESSION_IMPORTED}.Chars(30),
            Stretch{}},
        Column{
            Label{"Errors of fit and certificates together"},
            Row{ErrorColumn(IDC_REGRESSION_LEFT_SYMBOLS, IDC_REGRESSION_LEFT_ERRORS),
                ErrorColumn(IDC_REGRESSION_RIGHT_SYMBOLS, IDC_REGRESSION_RIGHT_ERRORS)},
            Stretch{}}.Id(IDC_REGRESSION_ELEMENT_ERRORS),
        Stretch{}}}.FixedHeight();
}

static const TDialogResource DIALOGS[] = {
    {IDD_REGRESSION, "Products and calibrations", Column{
        Row{Products().FixedWidth(), Gap{}, Samples(), Gap{}, Certificate()},
        Methods(),
        Row{Picture{IDC_REGRESSION_LOGO, IDB_REGRESSION_LOGO}, Buttons{Button{IDOK, "Close"}, IDHELP}}},
     {.help = "products-and-calibrations", .style = Resizable}},

    {IDD_REGRESSION_FORMULAS, "Formulas of the method", Column{
        Edit{IDC_FORMULAS_TEXT}.ReadOnly().Chars(100).Lines(20),
        Note{IDC_FORMULAS_LEGEND},
        Buttons{Button{IDOK, "Close"}, IDHELP}},
     {.help = "regression-formulas", .style = Resizable}},

    {IDD_FIT_COEFFICIENTS, "Fit concentration coefficients", Column{
        "&Elements whose coefficients are fitted:",
        Place{IDC_FIT_ANALYTES}.Chars(82).Lines(9).Help("Elements that are not selected keep their coefficients."),
        "&Standard samples to fit them on:",
        Place{IDC_FIT_SAMPLES}.Chars(82).Lines(9).Help("The deviations are shown for all samples, selected or not."),
        Row{Sign{EIcon::Warning}.Id(IDC_FIT_WARNING_SIGN), Note{IDC_FIT_WARNING}.Chars(60)},
        Note{"Select rows in both lists; Ctrl+A selects all. A fit changes the reference database at once, and all methods "
             "that use it lose their calibration."}.Chars(82),
        Buttons{Button{IDC_FIT_RUN, "&Fit"}
                    .Help("Fits the coefficients, and stores them in the reference database at once."),
                Button{IDCANCEL, "Close"}.Default(), IDHELP}},
     {.help = "fit-coefficients", .style = Resizable}},
};
// clang-format on

const std::span<const TDialogResource> RegressionDialogs = DIALOGS;
