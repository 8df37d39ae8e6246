#include "resources/WyvRes.h"

#include "platform/DialogParts.h"
#include "series/SampleListIds.h"

using namespace DialogParts;

// clang-format off

// `source` has the controls that fill the list.
static CPart SampleList(const CPart& source, const char* listHelp) {
    return Column{
        source,
        ListView{IDC_SAMPLES_LIST}.Chars(72).Lines(10).Help(listHelp),
        Row{CheckBox{IDC_SAMPLES_ALL, "&All samples"}.Help("Ticks or unticks all samples."), Gap{},
            Label{IDC_SAMPLES_COUNT, "Samples to measure: %d"}.Chars(28), Stretch{}},
        Group{"After each measurement", Column{
            CheckBox{IDC_SAMPLES_PROCESS, "A&nalyse the spectrum"}.Help("This is a setting of the active product."),
            Indent{CheckBox{IDC_SAMPLES_LOG, "Write the result to the &log at once"}
                       .Help("Each result goes into the measurement log without waiting for the report.")},
            CheckBox{IDC_SAMPLES_SAVE, "Sa&ve the spectrum"}.Help("Under the name of its sample. No file is replaced."),
            Indent{Row{Label{IDC_SAMPLES_FOLDER_LABEL, "&Folder:"}.FixedWidth(), Edit{IDC_SAMPLES_FOLDER},
                       Button{IDC_SAMPLES_BROWSE, "&Browse..."}}},
            CheckBox{IDC_SAMPLES_CLOSE, "Cl&ose the spectrum"}
                .Help("A spectrum stays open when it could not be saved, or has neither a file nor a result.")}},
        Row{Button{IDC_SAMPLES_DEFAULTS, "&Defaults"}
                .Help("Empties the list, and restores the options of a new installation."),
            Buttons{Button{IDC_SAMPLES_START, "&Start"}.Default()
                        .Help("Begins the series. The program asks for each sample before it measures."),
                    IDCANCEL, IDHELP}}};
}

static const TDialogResource DIALOGS[] = {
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
};
// clang-format on

const std::span<const TDialogResource> SampleListDialogs = DIALOGS;
