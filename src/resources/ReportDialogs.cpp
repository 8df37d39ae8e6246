#include "resources/WyvRes.h"

#include "common/Ids.h"
#include "platform/DialogParts.h"
#include "reports/Ids.h"

using namespace DialogParts;

static CPart ReportList() {
    return ListView{IDC_REPORT_LIST}.Chars(70).Lines(4).Help("A click on the title of a column sorts the list by it.");
}

static CPart MarkButton() {
    return Button{IDC_REPORT_MARK_ELEMENTS, "&Mark elements"}.Help(
        "Makes the ticked elements the marked ones of the spectrum, for an analysis of only these.");
}

static CPart CopyButton() {
    return Button{IDC_REPORT_COPY, "&Copy"}.Help("Copies the list, for a spreadsheet.");
}

// The window names as many user fields as the product has, and hides the others.
static CPart FieldLabel(int field) {
    return Label{IDC_REPORT_FIRST_FIELD_LABEL + field, "Field:"};
}

static CPart Field(int field) {
    return ComboBox{IDC_REPORT_FIRST_FIELD + field}.Editable().Grow();
}

static CPart TwoFields(int first) {
    return Row{Field(first), FieldLabel(first + 1).Chars(14).Right().Fixed(), Field(first + 1)};
}

static CPart CheckedList(const char* help) {
    return ListView{IDC_LOG_LIST}.Chars(30).Lines(10).Help(help);
}

static CPart Decimals(int id) {
    return ComboBox{id, {"0", "1", "2", "3", "4", "5", "6"}}.Chars(4);
}

// clang-format off
static const TDialogResource DIALOGS[] = {
    {IDD_REPORT, "Report", Column{
        Row{Label{IDC_REPORT_SOURCE}.Bold().Grow(),
            Button{IDC_REPORT_PREVIOUS, "P&revious"}.Tip("Previous result (Ctrl+PgUp)"),
            Button{IDC_REPORT_NEXT, "&Next"}.Tip("Next result (Ctrl+PgDown)")},
        Label{IDC_REPORT_TIME},
        Note{IDC_REPORT_WARNING}.Bold().Hidden(),
        Separator{},
        Row{"Sho&w:", ComboBox{IDC_REPORT_PAGE_CHOICE}.Chars(18)
                          .Help("Chooses the page: concentrations, alloy grade, pass or fail, precious metal or coal."),
            Stretch{},
            Button{IDC_REPORT_EXTRA_ELEMENTS, "E&xtra elements..."}
                .Help("Adds elements that the instrument cannot measure, with contents that you know."),
            Button{IDC_REPORT_MENU, "Settin&gs ▾"}
                .Help("Leads to the report's contents and template, the sample's fields and the measurement log.")},
        Place{IDC_REPORT_PAGES}.Chars(88).Lines(18),
        Form{{"S&ample:", Edit{IDC_REPORT_SAMPLE_NAME}
                              .Help("The sample's name. It goes into the spectrum when the report is closed.")},
             {FieldLabel(0), TwoFields(0)},
             {FieldLabel(2), TwoFields(2)},
             {FieldLabel(4), TwoFields(4)},
             {FieldLabel(6), TwoFields(6)},
             {FieldLabel(8), TwoFields(8)},
             {"C&omment:", Edit{IDC_REPORT_COMMENT}.Lines(2).FixedHeight()
                               .Help("Any text. It goes into the spectrum when the report is closed.")}},
        Row{"&Template:",
            Button{IDC_REPORT_TEMPLATE, ""}.Help("Chooses the form of this product's saved and printed reports."),
            Stretch{},
            Button{IDC_REPORT_SAVE, "&Save..."}.Tip("Ctrl+S")
                .Help("Writes the report to a file, in the form of the template."),
            Button{IDC_REPORT_PRINT, "&Print..."}.Tip("Ctrl+P").Help("Prints the report in the form of the template."),
            Button{IDC_REPORT_LOG, ""}.Tip("Ctrl+L").Help("Adds the result to the measurement log, once."),
            Button{IDC_REPORT_HANDLER, ""}},
        Buttons{Button{IDOK, "Close"}, IDHELP}},
     {.help = "report", .style = Resizable | HelpButton}},

    {IDD_CONCENTRATIONS_PAGE, "", Column{
        ReportList(),
        Row{MarkButton(), Stretch{}, CopyButton()}},
     {.style = Child}},

    {IDD_ALLOY_PAGE, "", Column{
        ReportList(),
        Row{Label{IDC_ALLOY_PAGE_LABEL}, Label{IDC_ALLOY_PAGE_GRADE}.Bold().Grow(),
            Button{IDC_ALLOY_PAGE_DETAILS, "&Details..."}.Help("Shows all grades that come near, element by element."),
            CopyButton()}},
     {.style = Child}},

    {IDD_COMPLIANCE_PAGE, "", Column{
        Row{"Standard:", Label{IDC_COMPLIANCE_STANDARD}.Bold().Grow(),
            Button{IDC_COMPLIANCE_STANDARDS, "Stan&dards..."}.Help("Chooses and edits the specification standard.")},
        ReportList(),
        Row{"Verdict:", Label{IDC_COMPLIANCE_VERDICT}.Bold().Grow(), CopyButton()},
        Note{IDC_COMPLIANCE_ADVICE}},
     {.style = Child}},

    {IDD_CARATAGE_PAGE, "", Column{
        ReportList(),
        Row{Label{IDC_CARATAGE_FINENESS}.Bold(), Gap{}, Label{IDC_CARATAGE_PLATING}.Grow(), CopyButton()}},
     {.style = Child}},

    {IDD_COAL_PAGE, "", Column{
        ReportList(),
        Row{Row{Label{IDC_COAL_ASH_LABEL}, Label{IDC_COAL_ASH}.Bold(), Gap{},
                Label{IDC_COAL_TEMPERATURE_LABEL}, Label{IDC_COAL_TEMPERATURE}.Bold(), Gap{},
                Label{IDC_COAL_SULFUR_LABEL}, Label{IDC_COAL_SULFUR}.Bold().Grow()}.Id(IDC_COAL_VALUES),
            Label{IDC_COAL_MESSAGE}.Grow(), CopyButton()}},
     {.style = Child}},

    {IDD_RECOGNIZER_OUTPUT, "Matching grades", Column{
        ListView{IDC_GRADES_MATCHES}.Chars(84).Lines(8)
            .Help("The nearest grades. \"Measurable\" is the share of a grade that the instrument can see."),
        Label{IDC_GRADES_TITLE}.Bold(),
        ListView{IDC_GRADES_ELEMENTS}.Chars(84).Lines(11).Help("The selected grade's limits beside what was measured."),
        Buttons{Button{IDC_GRADES_COPY, "&Copy"}.Help("Copies the selected grade, for a spreadsheet."),
                Button{IDCANCEL, "Close"}.Default(), IDHELP}},
     {.help = "matching-grades", .style = Resizable | HelpButton}},

    {IDD_AVERAGING_COUNT, "Averaging", Column{
        Form{{"&Measurements in one average:", Edit{IDC_AVERAGING_COUNT}.Chars(4)
                                                   .Help("From 1 to 99. With 1 nothing is averaged.")}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "averaging"}},

    {IDD_OUTPUT_SETTINGS, "Report contents", Column{
        Group{"Numbers", Column{
            Form{{"&Decimals:", Decimals(IDC_OUTPUT_PRECISION)}},
            CheckBox{IDC_OUTPUT_SMART_DECIMALS, "&Fewer decimals where the uncertainty is large"},
            CheckBox{IDC_OUTPUT_UNCERTAINTY, "Show the &uncertainty"}}},
        CheckGroup{IDC_OUTPUT_USE_FIXED, "&Always list certain elements", Column{
            Form{{"&Elements:", Row{Edit{IDC_OUTPUT_FIXED}
                                        .Help("Reports list these elements, found or not, in this order."),
                                    Button{IDC_OUTPUT_CHOOSE_FIXED, "&Choose..."}}}},
            CheckBox{IDC_OUTPUT_OTHER_FOUND, "List &other elements that are found too"},
            CheckBox{IDC_OUTPUT_SORT_FIXED, "&Sort them with the list instead of keeping this order"}}},
        Group{"Other elements", Column{
            CheckBox{IDC_OUTPUT_DETECTION_LIMITS, "&List those that were not found, with their detection limit"}
                .Help("Their rows say below which concentration they must lie."),
            Form{{"&Never list:", Row{Edit{IDC_OUTPUT_HIDDEN}
                    .Help("These elements leave the list only. They still count for grade and verdict."),
                                      Button{IDC_OUTPUT_CHOOSE_HIDDEN, "C&hoose..."}}}}}},
        Group{"Count as not found, from the next analysis on", Column{
            Row{Label{IDC_OUTPUT_VALUE_CAPTION, "Value &below:"},
                Edit{IDC_OUTPUT_HIDE_BELOW}.Chars(10)
                    .Help("Smaller concentrations become 0 in the result, for the grade too."),
                Label{IDC_OUTPUT_UNIT}, Stretch{},
                Button{IDC_OUTPUT_ELEMENT_LIMITS, "&Per element..."}.Help("Gives elements limits of their own.")},
            CheckBox{IDC_OUTPUT_HIDE_UNCERTAIN, "&Values below their uncertainty"}
                .Help("They become 0 in the result, for the grade too."),
            CheckBox{IDC_OUTPUT_SCALE_OTHERS, "Scale the &rest up to the former total"}
                .Help("The other elements grow by what was set to 0, for grade and verdict too.")}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "report-output", .style = HelpButton}},

    {IDD_TEMPLATE_SELECTOR, "Report template", Column{
        ListView{IDC_TEMPLATES_LIST, {"Template", "Kind of file", "File"}}.Chars(96).Lines(9)
            .Help("Plain text is built in. The others are files in the data folder."),
        Note{IDC_TEMPLATES_FOLDER},
        Buttons{Button{IDC_TEMPLATES_EDIT, "&Edit"}.Help("Opens the template in your desktop's program for it."),
                Button{IDC_TEMPLATES_SELECT, "&Select"}.Default()
                    .Help("Makes the selected template that of the active product."),
                IDCANCEL, IDHELP}},
     {.help = "report-template", .style = Resizable | HelpButton}},

    {IDD_USER_FIELDS, "Sample fields", Column{
        Row{CheckBox{IDC_FIELDS_SAMPLE_NAME, "Show the &sample's name"}, Gap{},
            CheckBox{IDC_FIELDS_COMMENT, "Show the c&omment"}, Stretch{}},
        Gap{},
        Label{IDC_FIELDS_HEADING, "Fields:"},
        Row{ListView{IDC_FIELDS_LIST}.Chars(22).Lines(14)
                .Help("The fields that this product's reports have, in their order. There can be ten."),
            Column{Button{IDC_FIELDS_ADD, "&Add"}, Button{IDC_FIELDS_DELETE, "&Delete"}, Gap{},
                   Button{IDC_FIELDS_UP, "U&p"}, Button{IDC_FIELDS_DOWN, "Do&wn"}, Stretch{},
                   Button{IDC_FIELDS_EXPORT, "&Export..."}.Help("Writes these definitions to a file."),
                   Button{IDC_FIELDS_IMPORT, "&Import..."}.Help("Replaces all definitions by those of a file."),
                   Button{IDC_FIELDS_CLEAR, "C&lear"}.Help("Removes all fields, and shows name and comment again.")},
            Gap{},
            Group{IDC_FIELDS_EDITOR, "Selected field", Column{
                Form{{"&Name:", Edit{IDC_FIELDS_NAME}}, {"&Type:", ComboBox{IDC_FIELDS_TYPE}
                        .Help("A field of the type Number takes only numbers, with a decimal point.")}},
                CheckBox{IDC_FIELDS_MANDATORY, "&Must be filled in"}
                    .Help("Without a value the report window neither saves, prints nor logs."),
                CheckBox{IDC_FIELDS_KEEP_RECENT, "Offer &recent values"}
                    .Help("The field's list offers the nine values that were used last."),
                "&Values to choose from, one in each line:",
                Edit{IDC_FIELDS_VALUES}.Chars(30).Lines(5),
                CheckBox{IDC_FIELDS_VALUES_ONLY, "Allow onl&y these values"}
                    .Help("Nothing else can be entered in the field.")}}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "user-fields", .style = HelpButton}},

    {IDD_LOG_OPTIONS, "Measurement log", Column{
        Form{{"&Log file:", Row{Edit{IDC_LOG_PATH}.Help("One file holds the results of all products."),
                                Button{IDC_LOG_BROWSE, "&Browse..."}}},
             {"", Row{CheckBox{IDC_LOG_AUTOMATIC, "Log &automatically when a report is closed"}
                          .Help("Without it, only Add to log in the report writes a result."),
                      Stretch{},
                      Button{IDC_LOG_VIEW, "&View"}.Help("Opens the file in your spreadsheet program."),
                      Button{IDC_LOG_EMPTY, "E&mpty..."}.Help("Deletes all lines, to make way for new columns.")}},
             {"&Elements:", Row{Edit{IDC_LOG_ELEMENTS}.Help("The elements that get columns in the log."),
                                Button{IDC_LOG_CHOOSE_ELEMENTS, "&Choose..."}}},
             {"F&or each element:", ComboBox{IDC_LOG_FORMAT}.Help("What the log holds for each element.")},
             {"", Label{IDC_LOG_FORMAT_NOTE}.Chars(64)}},
        Group{"Columns", Row{
            CheckedList("The ticked columns stand in the log, in this order."),
            Column{Button{IDC_LOG_UP, "&Up"}, Button{IDC_LOG_DOWN, "&Down"}, Gap{},
                   Button{IDC_LOG_USER_FIELDS, ""}.Help("Chooses which fields of the samples get columns."),
                   Stretch{}, Button{IDC_LOG_DEFAULT_COLUMNS, "Defaul&ts"}}}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "measurement-log", .style = HelpButton}},

    {IDD_LOG_USER_FIELDS, "User fields in the log", Column{
        "&Fields that get a column:",
        Row{CheckedList("The user fields of all products. The ticked ones stand in the log, in this order."),
            Column{Button{IDC_LOG_UP, "&Up"}, Button{IDC_LOG_DOWN, "&Down"}, Stretch{}}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "measurement-log-fields", .style = HelpButton}},

    {IDD_STANDARDS_MANAGER, "Specification standards", Column{
        Row{Column{
                "&Standards:",
                ListView{IDC_STANDARDS_LIST}.Chars(30).Lines(18)
                    .Help("Select a standard to see and edit its limits. F2 renames it."),
                Row{Button{IDC_STANDARDS_ADD, "&Add"}, Button{IDC_STANDARDS_DELETE, "&Delete"}, Stretch{}}},
            Gap{},
            Column{
                Label{IDC_STANDARDS_TITLE}.Bold(),
                ListView{IDC_STANDARDS_LIMITS}.Chars(70).Lines(9)
                    .Help("A double click edits a cell. What is neither accepted nor rejected is inconclusive."),
                Row{Button{IDC_STANDARDS_ELEMENTS, "&Elements..."}
                        .Help("Chooses the elements that have limits. One that the analysis does not look for is \"not measured\"."),
                    Stretch{},
                    "&Unit:", ComboBox{IDC_STANDARDS_UNIT}.Chars(12)
                                  .Help("The unit of the limits. They keep their numbers when it changes."),
                    Gap{},
                    "De&cimals:", Decimals(IDC_STANDARDS_PRECISION)
                        .Help("Limits and results are rounded to so many decimals before they are compared.")},
                ListView{IDC_STANDARDS_MARKINGS}.Chars(62).Lines(7).FixedHeight()
                    .Help("The words with which reports give each verdict. A double click edits them.")}},
        Row{"The results of this &product are judged by:", ComboBox{IDC_STANDARDS_CHOSEN}.Chars(40)
                .Help("The page \"Pass or fail\" of the product's reports uses this standard.")},
        Note{"A value that is neither accepted nor rejected is inconclusive. Double-click a name, a limit or a text, or "
             "press F2, to change it."},
        Row{Picture{IDC_STANDARDS_LOGO, IDB_DIALOG_LOGO}, Buttons{IDOK, IDCANCEL, IDHELP}}},
     {.help = "specification-standards", .style = Resizable | HelpButton}},
};
// clang-format on

static constexpr TAccelerator REPORT_KEYS[] = {
    {"Ctrl+PgUp", IDC_REPORT_PREVIOUS}, {"Ctrl+PgDown", IDC_REPORT_NEXT}, {"Ctrl+S", IDC_REPORT_SAVE},
    {"Ctrl+P", IDC_REPORT_PRINT},       {"Ctrl+L", IDC_REPORT_LOG},
};
static constexpr TAcceleratorResource ACCELERATORS[] = {{IDA_REPORT, REPORT_KEYS}};

const std::span<const TDialogResource> ReportDialogs = DIALOGS;
const std::span<const TAcceleratorResource> ReportAccelerators = ACCELERATORS;
