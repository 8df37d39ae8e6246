#include "resources/WyvRes.h"

#include "platform/DialogParts.h"
#include "series/Ids.h"

using namespace DialogParts;

// The windows that set up a run, and the one that asks for its next sample.

// clang-format off
static CPart CheckedCount(const char* all, const char* help) {
    return Row{CheckBox{IDC_SAMPLES_ALL, all}.Help(help), Gap{},
               Label{IDC_SAMPLES_COUNT, "Samples to measure: %d"}.Chars(28), Stretch{}};
}

static CPart AfterEachMeasurement() {
    return Group{"After each measurement", Column{
        CheckBox{IDC_SAMPLES_PROCESS, "A&nalyse the spectrum, from now on in every measurement with this product"}
            .Help("This is a setting of the active product, and may need its password."),
        Indent{CheckBox{IDC_SAMPLES_LOG, "Write the result to the &log at once"}
                   .Help("Each result goes into the measurement log without waiting for the report.")},
        CheckBox{IDC_SAMPLES_SAVE, "Sa&ve the spectrum"}.Help("Under the name of its sample. No file is replaced."),
        Indent{Row{Label{IDC_SAMPLES_FOLDER_LABEL, "&Folder:"}.FixedWidth(), Edit{IDC_SAMPLES_FOLDER},
                   Button{IDC_SAMPLES_BROWSE, "&Browse..."}}},
        CheckBox{IDC_SAMPLES_CLOSE, "Cl&ose the spectrum"}
            .Help("A spectrum stays open when it could not be saved, or has neither a file nor a result.")}};
}

// `source` has the controls that fill the list.
static CPart SampleList(const CPart& source, const char* listHelp) {
    return Column{
        source,
        ListView{IDC_SAMPLES_LIST}.Chars(72).Lines(10).Help(listHelp),
        CheckedCount("&All samples", "Ticks or unticks all samples."),
        AfterEachMeasurement(),
        Row{Button{IDC_SAMPLES_DEFAULTS, "&Defaults"}
                .Help("Empties the list, and restores the options of a new installation."),
            Buttons{Button{IDC_SAMPLES_START, "&Start"}.Default()
                        .Help("Begins the series. The program asks for each sample before it measures."),
                    IDCANCEL, IDHELP}}};
}

static const TDialogResource DIALOGS[] = {
    {IDD_SAMPLE_CHANGER, "Samples in the changer", Column{
        Row{ListView{IDC_SAMPLES_LIST}.Chars(64).Lines(10)
                .Help("Tick the positions that hold a sample. A double click or F2 edits a name or a comment."),
            Column{Button{IDC_SAMPLES_PASTE, "&Paste"}
                       .Help("Takes a name, and a comment behind a tab, from each line of the clipboard."),
                   Button{IDC_CHANGER_CLEAR, "Cl&ear"}.Help("Empties all positions."),
                   Button{IDC_SAMPLES_DEFAULTS, "&Defaults"}.Help("Restores the set-up of a new installation."),
                   Stretch{}}},
        CheckedCount("&All positions", "Ticks or unticks all positions."),
        Group{"Names", Column{
            Form{{"&Template:", Edit{IDC_CHANGER_TEMPLATE}
                      .Help("The pattern of the samples' names, with the signs that are listed below it."),
                  Button{IDC_CHANGER_APPLY_TEMPLATE, "Appl&y"}.Help("Names the positions by the template.")}},
            Label{"%y year, %m month, %d day, %s number of the day's series, %p position"},
            CheckBox{IDC_CHANGER_AUTO_FILL, "Apply it &whenever this window opens"}}},
        AfterEachMeasurement(),
        Buttons{Button{IDC_SAMPLES_START, "&Start"}.Default()
                    .Help("Switches the X-rays on and measures the ticked positions in their order."),
                IDCANCEL, IDHELP}},
     {.help = "sample-changer", .style = Resizable}},

    {IDD_SAMPLE_LIST, "Series of samples", SampleList(
        Column{
            Note{"Open or paste a list with one sample in each line: its name and, behind a tab, a comment."}.Chars(72),
            Row{"List:", Edit{IDC_SAMPLES_FILE}.ReadOnly(),
                Button{IDC_SAMPLES_LOAD, "Op&en..."}.Help("Reads names and comments from a text or CSV file."),
                Button{IDC_SAMPLES_PASTE, "&Paste"}
                    .Help("Takes a name, and a comment behind a tab, from each line of the clipboard.")}},
        "Tick the samples to measure. A double click or F2 edits a name or a comment."),
     {.help = "sample-series", .style = Resizable}},

    {IDD_HALLMARKING_JOB, "Hallmarking job", SampleList(
        Form{{"&User name:", Edit{IDC_JOB_USER_NAME}.Chars(24)},
             {"&Request number:", Edit{IDC_JOB_REQUEST_NUMBER}.Chars(24)},
             {"&Job number:", Row{Edit{IDC_JOB_NUMBER}.Chars(24),
                                  Button{IDC_SAMPLES_LOAD, "F&etch job"}
                                      .Help("Asks the hallmarking service for the samples of this job."),
                                  Stretch{}}}},
        "The tags of the job, with their declared purity as the comment. Tick those to measure."),
     {.help = "hallmarking", .style = Resizable}},

    {IDD_NEXT_SAMPLE, "Next sample", Column{
        Label{"Put this sample on the instrument and close the lid."},
        Gap{},
        Row{Button{IDC_NEXT_SAMPLE_PREVIOUS, "&Previous"}.Help("Chooses another of the samples that remain."),
            Label{IDC_NEXT_SAMPLE_NAME}.Chars(28).Center().Grow().FixedHeight(),
            Button{IDC_NEXT_SAMPLE_NEXT, "&Next"}.Help("Chooses another of the samples that remain.")},
        Row{Label{IDC_NEXT_SAMPLE_PROGRESS}.Chars(28).Center().Grow()},
        Gap{},
        Buttons{Button{IDOK, "&Measure"}.Default(),
                Button{IDC_NEXT_SAMPLE_STOP, "&End the series"}.Help("The samples that remain are not measured."),
                Button{IDCANCEL, "&Later"}.Help("The series waits. Start asks again."), IDHELP}},
     {.help = "next-sample"}},
};
// clang-format on

const std::span<const TDialogResource> SeriesDialogs = DIALOGS;
