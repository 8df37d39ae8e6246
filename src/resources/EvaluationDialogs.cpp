#include "resources/WyvRes.h"

#include "common/Ids.h"
#include "evaluation/Ids.h"
#include "platform/DialogParts.h"

using namespace DialogParts;

// A number that is only shown; it can be copied.
static CPart Value(int id) {
    return Edit{id}.ReadOnly().Right().NoTab().Chars(10);
}

// clang-format off
static const TDialogResource DIALOGS[] = {
    {IDD_PEAK_PROPERTIES, "Peak properties", Column{
        Row{Place{IDC_PEAK_PICTURE}.Chars(46).Lines(12).Help("The counts as dots, and the fitted peak on its background."),
            Column{
                Group{"Position and width", Grid{
                    {"", "keV", "Channels"},
                    {"Centre:", Value(IDC_PEAK_CENTRE_ENERGY).Bold(), Value(IDC_PEAK_CENTRE_CHANNEL)},
                    {"Width:", Value(IDC_PEAK_WIDTH_ENERGY).Bold().Help("The full width at half the maximum."),
                     Value(IDC_PEAK_WIDTH_CHANNELS)},
                    {"Expected:", Value(IDC_PEAK_EXPECTED_WIDTH_ENERGY).Grow(),
                     Value(IDC_PEAK_EXPECTED_WIDTH_CHANNELS),
                     Button{IDC_PEAK_EXPLAIN, "&Explain"}.Tip("What the expected width means")}}},
                Group{"Counts", Form{
                    {"Amplitude:", Value(IDC_PEAK_AMPLITUDE).Chars(13)},
                    {"Area:", Value(IDC_PEAK_AREA).Chars(13)},
                    {"Background:", Value(IDC_PEAK_BACKGROUND).Chars(13).Help("In the channel of the centre.")}}},
                Stretch{}}},
        Row{Picture{IDC_PEAK_LOGO, IDB_DIALOG_LOGO}, Buttons{Button{IDOK, "Close"}, IDHELP}}},
     {.help = "peak-properties"}},

    {IDD_ENERGY_SCALE_MANUAL, "Energies of the peaks", Column{
        Note{"Enter the true energies of the two peaks."},
        Grid{{"", "Channel", "Energy, keV"},
             {"First peak:", Value(IDC_MANUAL_CHANNEL_1),
              Edit{IDC_MANUAL_ENERGY_1}.Chars(12)
                  .Help("The true energy of this line, as the periodic table lists it.")},
             {"Second peak:", Value(IDC_MANUAL_CHANNEL_2),
              Edit{IDC_MANUAL_ENERGY_2}.Chars(12).Help("It must be higher than that of the first peak.")}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "energy-calibration"}},

    {IDD_ENERGY_SCALE, "Energy calibration", Column{
        Place{IDC_ENERGY_SCALE_PICTURE}.Chars(90).Lines(12)
            .Help("The counts as dots, and the peaks that the calibration rests on."),
        Row{Group{"New calibration, keV", Column{
                Grid{{"", "Constant", "Linear", "Quadratic"},
                     {"Energy:", Value(IDC_ENERGY_SCALE_E0).Grow(),
                      Value(IDC_ENERGY_SCALE_E1).Help("The gain, in keV per channel."),
                      Value(IDC_ENERGY_SCALE_E2)},
                     {"Peak width:", Value(IDC_ENERGY_SCALE_W0).Grow(),
                      Value(IDC_ENERGY_SCALE_W1), Value(IDC_ENERGY_SCALE_W2)},
                     {Label{"Resolution:"}.Bold(),
                      Value(IDC_ENERGY_SCALE_RESOLUTION).Bold().Help("The full width at half maximum at 5.89 keV."),
                      Label{"at 5.89 keV"}.Span(2)}}}},
            Group{IDC_ENERGY_SCALE_PEAKS, "Picked peaks", Column{
                Grid{{"", "Channel", "Energy, keV", "Width, keV"},
                     {"First:", Value(IDC_ENERGY_SCALE_CHANNEL_1), Value(IDC_ENERGY_SCALE_ENERGY_1),
                      Value(IDC_ENERGY_SCALE_WIDTH_1)},
                     {"Second:", Value(IDC_ENERGY_SCALE_CHANNEL_2), Value(IDC_ENERGY_SCALE_ENERGY_2),
                      Value(IDC_ENERGY_SCALE_WIDTH_2)}},
                Row{Stretch{},
                    Button{IDC_ENERGY_SCALE_ENTER_ENERGIES, "Enter the &energies..."}
                        .Help("Asks for the true energies of the two picked peaks.")}}}},
        CheckBox{IDC_ENERGY_SCALE_KEEP_WIDTH, "&Keep the spectrum's calibration of the peak width"}
            .Help("The spectrum gets only the new energy scale."),
        CheckBox{IDC_ENERGY_SCALE_DO_NOT_STORE, "Do &not use this calibration for new spectra"}
            .Help("Otherwise the active product keeps it for its next measurements."),
        Note{"An accepted calibration is used for new spectra of the active product. Other products keep theirs."},
        Row{Picture{IDC_ENERGY_SCALE_LOGO, IDB_DIALOG_LOGO},
            Buttons{Button{IDC_ENERGY_SCALE_ACCEPT, "&Accept"}.Help("Gives the spectrum the new calibration."),
                    Button{IDC_ENERGY_SCALE_REJECT, "&Reject"}.Help("Closes the window and changes nothing."), IDHELP}}},
     {.help = "energy-calibration"}},

    {IDD_ENERGY_SCALE_INFO, "Energy calibration", Column{
        Row{Sign{EIcon::Information}, Gap{}, Column{
            Note{IDC_ENERGY_SCALE_INFO_TEXT}.Chars(52),
            Gap{},
            CheckBox{IDC_ENERGY_SCALE_INFO_HIDE, "Do &not show these instructions again"}}},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "energy-calibration"}},

    {IDD_GENERATE_SPECTRUM, "Synthetic spectrum", Column{
        Label{IDC_SYNTHETIC_TITLE}.Bold().Chars(50),
        Row{ListView{IDC_SYNTHETIC_LIST}.Chars(36).Lines(10).Help("Double-click a value, or press F2, to change it."),
            Column{Button{IDC_SYNTHETIC_CHOOSE, "&Periodic table..."}.Help("Chooses the elements of the sample."),
                   Button{IDC_SYNTHETIC_LOAD, "&Load..."}.Help("Reads the composition from a text file."),
                   Button{IDC_SYNTHETIC_SAVE, "&Save..."}.Help("Writes the composition to a text file."),
                   Stretch{}}},
        Row{Form{{"Intensity &factor:", Edit{IDC_SYNTHETIC_FACTOR}.Chars(10).Help("All counts grow with it.")}},
            Stretch{},
            Button{IDC_SYNTHETIC_NO_BACKGROUND, "&No background subtraction..."}
                .Help("Prepares the active product for spectra without a background.")},
        Buttons{IDOK, IDCANCEL, IDHELP}},
     {.help = "synthetic-spectrum", .style = Resizable}},
};
// clang-format on

const std::span<const TDialogResource> EvaluationDialogs = DIALOGS;
