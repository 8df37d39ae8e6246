#include "resources/WyvRes.h"

#include "device/Ids.h"
#include "platform/DialogParts.h"

using namespace DialogParts;

static CPart Number(int id) {
    return Edit{id}.Chars(7).Right();
}

static CPart Complement(int id) {
    return Number(id).ReadOnly().NoTab().Help("32768 less the other coefficient of this pair.");
}

static CPart Choice(int id, TParts rows) {
    return ComboBox{id, rows}.Chars(4);
}

static CPart Switch(int id) {
    return Choice(id, {"Off", "On"});
}

static CPart BaseLineMode() {
    return Choice(IDC_DPP_BASE_LINE_MODE, {"fixed", "auto"});
}

// clang-format off

// The groups that several versions of the pulse processor share.

static CPart InputGroup() {
    return Group{"Input", Form{
        {"Time constant:", Number(IDC_DPP_TAU)},
        {"Raw signal delay:", Number(IDC_DPP_RAW_DELAY)}}};
}

static CPart ResetGroup() {
    return Group{"Reset", Form{
        {"Level:", Number(IDC_DPP_RESET_LEVEL)},
        {"Time:", Number(IDC_DPP_RESET_TIME)},
        {"Amplifier time:", Number(IDC_DPP_AMP_RESET_TIME)},
        {"Amplifier delay:", Number(IDC_DPP_AMP_RESET_DELAY)}}};
}

static CPart FastFilterGroup(const char* lastLabel, int lastField) {
    return Group{"Fast filter", Form{
        {"Start level:", Number(IDC_DPP_START_LEVEL)},
        {"Number of points:", Number(IDC_DPP_FAST_POINTS)},
        {"Integral:", Number(IDC_DPP_FAST_INTEGRAL)},
        {"Length:", Number(IDC_DPP_FAST_LENGTH)},
        {lastLabel, Number(lastField)}}};
}

static CPart PulseGroup() {
    return Group{"Pulse", Form{
        {"Dead time:", Number(IDC_DPP_DEAD_TIME)},
        {"Sample time:", Number(IDC_DPP_SAMPLE_TIME)},
        {"Next pulse fault time:", Number(IDC_DPP_NEXT_PULSE_TIME)}}};
}

static CPart BaseLineGroup(const char* firstLabel, const CPart& first, const char* secondLabel, int secondField) {
    return Group{"Base line", Form{
        {firstLabel, first},
        {secondLabel, Number(secondField)},
        {"Time:", Number(IDC_DPP_BASE_LINE_TIME)},
        {"K1:", Number(IDC_DPP_BASE_LINE_K1)},
        {"K2:", Complement(IDC_DPP_BASE_LINE_K2)}}};
}

static CPart DiscriminatorGroup() {
    return Group{"Discriminator", Form{
        {"Bottom:", Number(IDC_DPP_BOTTOM_DISCRIMINATOR)},
        {"Top:", Number(IDC_DPP_TOP_DISCRIMINATOR)}}};
}

static CPart ConverterGroup() {
    return Group{"Converter", Form{
        {"ADC frequency:", Number(IDC_DPP_ADC_FREQUENCY)},
        {"Gain:", Choice(IDC_DPP_GAIN, {"0.5", "1.0"})},
        {"Channels:", Choice(IDC_DPP_CHANNELS, {"2048", "4096"})}}};
}

static CPart Version2Or4(const char* heading, const CPart& baseLine) {
    return Column{
        Label{heading}.Bold(),
        Row{Column{InputGroup(), ResetGroup(), FastFilterGroup("Maximum time:", IDC_DPP_FAST_MAXIMUM), Stretch{}},
            Column{Group{"Slow filter", Form{
                       {"Edge parameter:", Number(IDC_DPP_SLOW_EDGE)},
                       {"Timeout:", Number(IDC_DPP_SLOW_TIME)},
                       {"K1:", Number(IDC_DPP_SLOW_K1)},
                       {"K2:", Complement(IDC_DPP_SLOW_K2)}}},
                   PulseGroup(), Stretch{}},
            Column{baseLine, DiscriminatorGroup(), ConverterGroup(), Stretch{}}}};
}

static const TDialogResource DIALOGS[] = {
    {IDD_MONITOR, "Instrument", Column{
        Label{IDC_MONITOR_MESSAGE}.Chars(30).Center(),
        Row{Place{IDC_MONITOR_LABELS}, Place{IDC_MONITOR_VALUES}}.Id(IDC_MONITOR_COLUMNS).Hidden()},
     {.help = "instrument-monitors", .style = Tool}},

    {IDD_DPP_SETTINGS, "Pulse processor", Column{
        Row{"Slot:",
            Radio{IDC_DPP_SLOT_FIRST, "&1"}, Radio{IDC_DPP_SLOT_FIRST + 1, "&2"},
            Radio{IDC_DPP_SLOT_FIRST + 2, "&3"}, Radio{IDC_DPP_SLOT_LAST, "&4"},
            Radio{IDC_DPP_SLOT_OTHER, "Other"}.Hidden(), Stretch{}}.Id(IDC_DPP_SLOTS),
        Place{IDC_DPP_PAGE},
        Note{IDC_DPP_MEASURING, "While a measurement runs, the settings are only shown."}.Hidden(),
        Row{Button{IDC_DPP_EXPORT, "&Export..."}.Help("Saves the values shown here in a file."),
            Button{IDC_DPP_IMPORT, "Imp&ort..."}.Help("Shows the values of a file. Nothing is sent before you write."),
            Buttons{Button{IDC_DPP_READ, "&Read"}.Help("Shows what the instrument holds in this slot."),
                    Button{IDC_DPP_WRITE, "Wri&te"}.Help("Stores the values in this slot, and reads them back."),
                    IDHELP}}},
     {.help = "pulse-processor", .style = Tool}},

    {IDD_DPP_NO_DEVICE, "", Column{Gap{}, Label{"No instrument is connected."}, Gap{}}, {.style = Child}},

    {IDD_DPP_UNSUPPORTED, "",
     Column{Gap{}, Label{"The program does not know this version of the pulse processor."}, Gap{}},
     {.style = Child}},

    {IDD_DPP_FAST_ADC, "", Column{
        Label{"FastADC"}.Bold(),
        Row{Column{Group{"Input", Form{
                       {"Time constant:", Number(IDC_DPP_TAU)},
                       {"Start level:", Number(IDC_DPP_START_LEVEL)},
                       {"Reset level:", Number(IDC_DPP_RESET_LEVEL)}}},
                   Group{"Result", Form{
                       {"Coefficient 1:", Complement(IDC_DPP_SLOW_K1)},
                       {"Coefficient 2:", Number(IDC_DPP_SLOW_K2)}}},
                   Stretch{}},
            Column{Group{"Pulse", Form{
                       {"Dead time:", Number(IDC_DPP_DEAD_TIME)},
                       {"Sample time:", Number(IDC_DPP_SAMPLE_TIME)},
                       {"Base line time:", Number(IDC_DPP_BASE_LINE_TIME)}}},
                   Group{"Fast filter", Form{
                       {"Minimum time:", Number(IDC_DPP_FAST_MINIMUM)},
                       {"Maximum time:", Number(IDC_DPP_FAST_MAXIMUM)}}},
                   Stretch{}}}},
     {.style = Child}},

    {IDD_DPP_VERSION_1, "", Column{
        Label{"ADC 2, version 1"}.Bold(),
        Row{Column{InputGroup(), ResetGroup(), Stretch{}},
            Column{Group{"Fast filter", Form{
                       {"Start level:", Number(IDC_DPP_START_LEVEL)},
                       {"Minimum count:", Number(IDC_DPP_FAST_MINIMUM)},
                       {"Maximum count:", Number(IDC_DPP_FAST_MAXIMUM)},
                       {"Type:", Number(IDC_DPP_FAST_LENGTH)}}},
                   Group{"Slow filter", Form{
                       {"K1:", Number(IDC_DPP_SLOW_K1)},
                       {"K2:", Complement(IDC_DPP_SLOW_K2)},
                       {"Count:", Number(IDC_DPP_SLOW_TIME)}}},
                   Group{"Pulse", Form{
                       {"Dead time:", Number(IDC_DPP_DEAD_TIME)},
                       {"Sample time:", Number(IDC_DPP_SAMPLE_TIME)}}},
                   Stretch{}},
            Column{BaseLineGroup("Mode:", BaseLineMode(), "Fixed value:", IDC_DPP_FIXED_BASE_LINE), ConverterGroup(),
                   Stretch{}}}},
     {.style = Child}},

    {IDD_DPP_VERSION_2, "",
     Version2Or4("ADC 2, version 2", BaseLineGroup("Mode:", BaseLineMode(), "Fixed value:", IDC_DPP_FIXED_BASE_LINE)),
     {.style = Child}},

    {IDD_DPP_VERSION_3, "", Column{
        Label{"ADC 2, version 3"}.Bold(),
        Row{Column{InputGroup(),
                   Group{"Reset", Form{
                       {"Time:", Number(IDC_DPP_RESET_TIME)},
                       {"Amplifier time:", Number(IDC_DPP_AMP_RESET_TIME)}}},
                   FastFilterGroup("Reject time:", IDC_DPP_FAST_REJECT_TIME), Stretch{}},
            Column{Group{"Slow filter", Form{
                       {"Edge mode:", Switch(IDC_DPP_EDGE_MODE)},
                       {"Edge parameter:", Number(IDC_DPP_EDGE_PARAMETER)},
                       {Label{IDC_DPP_SLOW_TIME_LABEL, "Slow time:"}, Number(IDC_DPP_SLOW_TIME)},
                       {"K1 stepping:", Switch(IDC_DPP_K1_STEPPING)},
                       {"K1:", Number(IDC_DPP_SLOW_K1)},
                       {"K2:", Complement(IDC_DPP_SLOW_K2)},
                       {"K1 end:", Number(IDC_DPP_SLOW_K1_END)},
                       {"Step:", Number(IDC_DPP_SLOW_STEP)}}},
                   PulseGroup(), Stretch{}},
            Column{BaseLineGroup("Mode:", BaseLineMode(), "Fixed value:", IDC_DPP_FIXED_BASE_LINE),
                   Group{"Feedback", Form{
                       {"Stabilisation:", Switch(IDC_DPP_FEEDBACK)},
                       {"Coefficient:", Number(IDC_DPP_FEEDBACK_COEFFICIENT)},
                       {"Start time:", Number(IDC_DPP_FEEDBACK_START_TIME)}}},
                   Stretch{}},
            Column{DiscriminatorGroup(), ConverterGroup(), Stretch{}}}},
     {.style = Child}},

    {IDD_DPP_VERSION_4, "",
     Version2Or4("ADC 2, version 4",
                 BaseLineGroup("Energy scale:", Number(IDC_DPP_ENERGY_SCALE), "Offset:", IDC_DPP_BASE_LINE_OFFSET)),
     {.style = Child}},
};
// clang-format on

const std::span<const TDialogResource> DeviceDialogs = DIALOGS;
