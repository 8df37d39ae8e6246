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

static CPart EnergyWindow(int id, int from, int minimum, int to, int maximum, int unit) {
    return Stack{id, {
        Label{" "},
        Row{Label{from, "from"}, Edit{minimum}.Chars(5).Help("The energy at which the window begins."),
            Label{to, "to"}, Edit{maximum}.Chars(5).Help("The energy at which the window ends."),
            Label{unit, "keV"}}}}.Fixed();
}

static CPart WholeMethod() {
    return Row{
        Form{{"&Method:", ComboBox{IDC_METHOD_NAME}.Editable().Chars(24)
                  .Help("Choose another method, which stores this one, or type a new name.")},
             {Label{IDC_METHOD_DATABASE_LABEL, "&Database:"}, Row{
                  ComboBox{IDC_METHOD_DATABASE}.Chars(38)
                      .Help("The physical data with which intensities are computed. The list has the recent ones."),
                  Button{IDC_METHOD_BROWSE, "&Browse..."}.Help("Chooses another reference database."),
                  Button{IDC_METHOD_PERIODIC_TABLE, "&Periodic table..."}
                      .Help("Shows the data of the elements. Correcting them discards all fits that were made with them.")}}}
            .FixedWidth(),
        Gap{},
        Grid{{CheckBox{IDC_METHOD_NORMALIZE, "&Normalise results to"}
                  .Help("Scales the concentrations of each analysis so that they add up to this total."),
              Row{Edit{IDC_METHOD_TOTAL}.Chars(9).Help("The sum of all concentrations, in the product's unit."),
                  Label{IDC_METHOD_TOTAL_UNIT}.Chars(8)}},
             {CheckBox{IDC_METHOD_USE_FPA, "Base model on &FPA results"}
                  .Help("The inputs are the concentrations found by fundamental parameters, instead of intensities."),
              Stack{IDC_METHOD_FPA_PAGES, {
                  Label{" "},
                  ComboBox{IDC_METHOD_FPA_MODE}.Chars(27).Help("The elements that this analysis looks for.")}}.Fixed()}}
            .FixedWidth(),
        Stretch{}};
}

static CPart Elements() {
    return Column{
        "&Analytes:",
        ListView{IDC_METHOD_ANALYTES, {"Element"}}.Chars(14).Lines(6).FixedWidth()
            .Help("The elements that a standard sample certifies. Each gets a formula of its own."),
        "Not cert&ified:",
        ListView{IDC_METHOD_UNCERTIFIED, {"Element"}}.Chars(14).Lines(3).FixedWidth()
            .Help("The other elements of the product. They serve only as inputs.")};
}

static CPart ElementSettings() {
    return Column{
        Group{IDC_METHOD_INPUT_GROUP, "Input from %s", Column{
            Form{{"Int&ensity:", Row{
                      ComboBox{IDC_METHOD_INTENSITY}.Chars(21).Help("What is taken from the spectrum for this element."),
                      ComboBox{IDC_METHOD_FPA_INTENSITY}.Chars(21).Disabled().Hidden(),
                      EnergyWindow(IDC_METHOD_INTENSITY_WINDOW, IDC_METHOD_INTENSITY_FROM, IDC_METHOD_INTENSITY_MIN,
                                   IDC_METHOD_INTENSITY_TO, IDC_METHOD_INTENSITY_MAX, IDC_METHOD_INTENSITY_UNIT)}},
                 {"Di&vided by:", Row{
                      ComboBox{IDC_METHOD_NORM}.Chars(21).Help("What the intensity is divided by."),
                      ComboBox{IDC_METHOD_FPA_NORM}.Chars(21).Disabled().Hidden(),
                      EnergyWindow(IDC_METHOD_NORM_WINDOW, IDC_METHOD_NORM_FROM, IDC_METHOD_NORM_MIN,
                                   IDC_METHOD_NORM_TO, IDC_METHOD_NORM_MAX, IDC_METHOD_NORM_UNIT)}}},
            Row{CheckBox{IDC_METHOD_USE_AC, "Correct by the &reference sample (AC)"}
                    .Help("Lets the accuracy control make up for changes of the instrument since the calibration."),
                Gap{},
                Label{IDC_METHOD_AC_FACTOR}.Chars(14)
                    .Help("What the intensity is multiplied by since the coefficients were last adjusted."),
                Stretch{}}}},
        Group{IDC_METHOD_REGRESSION_GROUP, "Regression for %s", Column{
            Form{{"&Type:", ComboBox{IDC_METHOD_TYPE}.Chars(21)
                      .Help("Whether the analyte's own input comes first and is part of every term but the constant.")},
                 {"Ma&x. terms:", Edit{IDC_METHOD_MAX_TERMS}.Chars(4).Arrows(IDC_METHOD_MAX_TERMS_ARROWS)
                      .Help("How many terms the formula gets. Keep it well below the number of standard samples.")}},
            CheckBox{IDC_METHOD_AUTO_TERMS, "Choose terms a&utomatically"}
                .Help("Allows all terms. Without it, tick the allowed ones in the term grid."),
            CheckBox{IDC_METHOD_WEIGHTING, "&Weight samples by their certified errors"}
                .Help("Precise certificates count more. Every certified value of the product needs an error for this.")}},
        Stretch{},
        Row{Button{IDC_METHOD_SOLVE, "&Solve"}.Help("Stores the settings and fits all analytes."),
            Button{IDC_METHOD_LAYOUT, "Show term &grid"}.Help("Shows or hides the terms with their coefficients."),
            Stretch{}}}.FixedWidth();
}

static CPart Accuracy() {
    return Group{IDC_METHOD_ACCURACY_GROUP, "Accuracy", Row{
        Place{IDC_METHOD_PLOT}.Grow()
            .Help("Certified concentrations to the right, calculated ones upwards. Click a point to leave its sample "
                  "out; double-click beside the points for a large plot."),
        Gap{},
        Column{
            Stack{IDC_METHOD_RESULT_PAGES, {
                Column{Note{IDC_METHOD_NO_RESULT}.Chars(28), Stretch{}},
                Column{
                    Grid{{Label{IDC_METHOD_ANALYTE_LINE}.Bold().Span(2)},
                         {Label{IDC_METHOD_RESIDUAL_LABEL, "Residual:"}, Label{IDC_METHOD_RESIDUAL}.Chars(12)
                              .Help("The root mean square of calculated less certified concentrations.")},
                         {Label{IDC_METHOD_ERROR_RMS_LABEL, "Certified errors:"}, Label{IDC_METHOD_ERROR_RMS}.Chars(12)
                              .Help("The root mean square of the errors in the certificates.")},
                         {Label{IDC_METHOD_COMBINED_ERROR_LABEL, "Combined error:"},
                          Label{IDC_METHOD_COMBINED_ERROR}.Chars(12).Help("Both together: the width of the inner band.")},
                         {Label{" "}},
                         {Label{IDC_METHOD_OVERALL_LABEL, "Residuals of all analytes"}.Bold().Span(2)},
                         {"Root mean square:", Label{IDC_METHOD_OVERALL_RESIDUAL}.Chars(12)},
                         {Label{IDC_METHOD_WORST_LINE}.Chars(16), Label{IDC_METHOD_WORST_RESIDUAL}.Chars(12)}},
                    Stretch{}}}},
            Stretch{},
            Stack{IDC_METHOD_INCLUSION_PAGES, {
                Label{" "},
                Column{Stretch{},
                       Note{IDC_METHOD_ALL_SAMPLES_USED, "All samples are used. Click a point to leave its sample out."}
                           .Chars(28)},
                Column{Stretch{},
                       Note{IDC_METHOD_SAMPLES_EXCLUDED, "Some samples are left out for this analyte."}.Chars(28),
                       Row{Button{IDC_METHOD_USE_ALL_SAMPLES, "Use a&ll samples"}
                               .Help("Takes them back into the fit of this analyte."),
                           Stretch{}}}}}}.FixedWidth()}};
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

    {IDD_METHOD, "Regression method", Column{
        WholeMethod(),
        Separator{},
        Row{Elements(), ElementSettings(), Accuracy()},
        Column{
            Row{Label{IDC_METHOD_TERMS_TITLE, "Terms of %s"}.Bold().Chars(24),
                Label{IDC_METHOD_TERMS_HINT, "A term that stands in two cells has half of its coefficient in each."}
                    .Chars(72),
                Stretch{},
                CheckBox{IDC_METHOD_SORT, "Sort"}.PushLike().Icon(IDB_SORT_TERMS)},
            Place{IDC_METHOD_TERM_GRID}.Lines(10)
                .Help("The fitted terms or, before a fit, the allowed ones. Grey boxes cannot be clicked.")}
            .Id(IDC_METHOD_TERMS_PART),
        Row{Picture{IDC_METHOD_LOGO, IDB_REGRESSION_LOGO}, Buttons{IDOK, IDCANCEL, IDHELP}}},
     {.help = "regression-method", .style = Resizable | HelpButton}},

    {IDD_ACCURACY, "Accuracy", Column{
        Place{IDC_ACCURACY_PLOT}.Fixed(),
        Edit{IDC_ACCURACY_FORMULA}.ReadOnly().Chars(20).Lines(2),
        Note{IDC_ACCURACY_LEGEND}.Chars(20),
        Buttons{Button{IDCANCEL, "Close"}.Default(), IDHELP}},
     {.help = "accuracy-plot"}},
};
// clang-format on

const std::span<const TDialogResource> RegressionDialogs = DIALOGS;
