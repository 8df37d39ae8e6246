#include "resources/WyvRes.h"

#include "device/DppIds.h"
#include "device/Ids.h"
#include "platform/DialogParts.h"

using namespace DialogParts;
using enum EDppParameter;

static CPart Number(EDppParameter parameter) {
    return Edit{FieldOf(parameter)}.Chars(7).Right();
}

static CPart Complement(EDppParameter parameter) {
    return Number(parameter).ReadOnly().NoTab().Help("32768 less the other coefficient of this pair.");
}

static CPart Choice(EDppParameter parameter, TParts rows) {
    return ComboBox{FieldOf(parameter), rows}.Chars(4);
}

static CPart Switch(EDppParameter parameter) {
    return Choice(parameter, {"Off", "On"});
}

static CPart BaseLineModes() {
    return Choice(BaseLineMode, {"fixed", "auto"});
}

// clang-format off

// The groups that several versions of the pulse processor share.

static CPart InputGroup() {
    return Group{"Input", Form{
        {"Time constant:", Number(Tau)},
        {"Raw signal delay:", Number(RawDelay)}}};
}

static CPart ResetGroup() {
    return Group{"Reset", Form{
        {"Level:", Number(ResetLevel)},
        {"Time:", Number(ResetTime)},
        {"Amplifier time:", Number(AmpResetTime)},
        {"Amplifier delay:", Number(AmpResetDelay)}}};
}

static CPart FastFilterGroup(const char* lastLabel, EDppParameter last) {
    return Group{"Fast filter", Form{
        {"Start level:", Number(StartLevel)},
        {"Number of points:", Number(FastPoints)},
        {"Integral:", Number(FastIntegral)},
        {"Length:", Number(FastLength)},
        {lastLabel, Number(last)}}};
}

static CPart PulseGroup() {
    return Group{"Pulse", Form{
        {"Dead time:", Number(DeadTime)},
        {"Sample time:", Number(SampleTime)},
        {"Next pulse fault time:", Number(NextPulseTime)}}};
}

static CPart BaseLineGroup(const char* firstLabel, const CPart& first, const char* secondLabel, EDppParameter second) {
    return Group{"Base line", Form{
        {firstLabel, first},
        {secondLabel, Number(second)},
        {"Time:", Number(BaseLineTime)},
        {"K1:", Number(BaseLineK1)},
        {"K2:", Complement(BaseLineK2)}}};
}

static CPart DiscriminatorGroup() {
    return Group{"Discriminator", Form{
        {"Bottom:", Number(BottomDiscriminator)},
        {"Top:", Number(TopDiscriminator)}}};
}

static CPart ConverterGroup() {
    return Group{"Converter", Form{
        {"ADC frequency:", Number(AdcFrequency)},
        {"Gain:", Choice(Gain, {"0.5", "1.0"})},
        {"Channels:", Choice(Channels, {"2048", "4096"})}}};
}

static CPart Version2Or4(const char* heading, const CPart& baseLine) {
    return Column{
        Label{heading}.Bold(),
        Row{Column{InputGroup(), ResetGroup(), FastFilterGroup("Maximum time:", FastMaximum), Stretch{}},
            Column{Group{"Slow filter", Form{
                       {"Edge parameter:", Number(SlowEdge)},
                       {"Timeout:", Number(SlowTime)},
                       {"K1:", Number(SlowK1)},
                       {"K2:", Complement(SlowK2)}}},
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
                       {"Time constant:", Number(Tau)},
                       {"Start level:", Number(StartLevel)},
                       {"Reset level:", Number(ResetLevel)}}},
                   Group{"Result", Form{
                       {"Coefficient 1:", Complement(SlowK1)},
                       {"Coefficient 2:", Number(SlowK2)}}},
                   Stretch{}},
            Column{Group{"Pulse", Form{
                       {"Dead time:", Number(DeadTime)},
                       {"Sample time:", Number(SampleTime)},
                       {"Base line time:", Number(BaseLineTime)}}},
                   Group{"Fast filter", Form{
                       {"Minimum time:", Number(FastMinimum)},
                       {"Maximum time:", Number(FastMaximum)}}},
                   Stretch{}}}},
     {.style = Child}},

    {IDD_DPP_VERSION_1, "", Column{
        Label{"ADC 2, version 1"}.Bold(),
        Row{Column{InputGroup(), ResetGroup(), Stretch{}},
            Column{Group{"Fast filter", Form{
                       {"Start level:", Number(StartLevel)},
                       {"Minimum count:", Number(FastMinimum)},
                       {"Maximum count:", Number(FastMaximum)},
                       {"Type:", Number(FastLength)}}},
                   Group{"Slow filter", Form{
                       {"K1:", Number(SlowK1)},
                       {"K2:", Complement(SlowK2)},
                       {"Count:", Number(SlowTime)}}},
                   Group{"Pulse", Form{
                       {"Dead time:", Number(DeadTime)},
                       {"Sample time:", Number(SampleTime)}}},
                   Stretch{}},
            Column{BaseLineGroup("Mode:", BaseLineModes(), "Fixed value:", FixedBaseLine), ConverterGroup(),
                   Stretch{}}}},
     {.style = Child}},

    {IDD_DPP_VERSION_2, "",
     Version2Or4("ADC 2, version 2", BaseLineGroup("Mode:", BaseLineModes(), "Fixed value:", FixedBaseLine)),
     {.style = Child}},

    {IDD_DPP_VERSION_3, "", Column{
        Label{"ADC 2, version 3"}.Bold(),
        Row{Column{InputGroup(),
                   Group{"Reset", Form{
                       {"Time:", Number(ResetTime)},
                       {"Amplifier time:", Number(AmpResetTime)}}},
                   FastFilterGroup("Reject time:", FastRejectTime), Stretch{}},
            Column{Group{"Slow filter", Form{
                       {"Edge mode:", Switch(EdgeMode)},
                       {"Edge parameter:", Number(EdgeParameter)},
                       {Label{IDC_DPP_SLOW_TIME_LABEL, "Slow time:"}, Number(SlowTime)},
                       {"K1 stepping:", Switch(K1Stepping)},
                       {"K1:", Number(SlowK1)},
                       {"K2:", Complement(SlowK2)},
                       {"K1 end:", Number(SlowK1End)},
                       {"Step:", Number(SlowStep)}}},
                   PulseGroup(), Stretch{}},
            Column{BaseLineGroup("Mode:", BaseLineModes(), "Fixed value:", FixedBaseLine),
                   Group{"Feedback", Form{
                       {"Stabilisation:", Switch(Feedback)},
                       {"Coefficient:", Number(FeedbackCoefficient)},
                       {"Start time:", Number(FeedbackStartTime)}}},
                   Stretch{}},
            Column{DiscriminatorGroup(), ConverterGroup(), Stretch{}}}},
     {.style = Child}},

    {IDD_DPP_VERSION_4, "",
     Version2Or4("ADC 2, version 4",
                 BaseLineGroup("Energy scale:", Number(EnergyScale), "Offset:", BaseLineOffset)),
     {.style = Child}},
};
// clang-format on

const std::span<const TDialogResource> DeviceDialogs = DIALOGS;
