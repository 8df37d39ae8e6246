#include "resources/WyvRes.h"

#include "acquisition/Ids.h"
#include "platform/DialogParts.h"
#include "services/CommandIds.h"

using namespace DialogParts;

// clang-format off
static const TDialogResource DIALOGS[] = {
    {IDD_ACQUISITION_BAR, "Measurement", Column{
        Place{ID_MEASURE_START},
        Place{ID_CLEAR_DEVICE_SPECTRUM},
        Place{ID_AVERAGE_RESTART},
        Scroll{Column{ // or a small screen with large letters would lose the status line
            CheckBox{ID_SAMPLE_CHANGER_MODE, "Sample changer"}
                .Help("Start then asks which positions hold samples, and measures them one after another."),
            CheckBox{ID_SPINNER_MODE, "Spin the sample"}.Help("Turns the sample while it is measured."),
            Group{"Progress", Form{
                {Place{IDC_BAR_PROGRESS}.Help("How far the measurement has come by the stop rule of the product.")},
                {"Time left:", Label{IDC_BAR_REMAINING}.Chars(12).Bold()},
                {"Live time:", Label{IDC_BAR_LIVE_TIME}.Chars(12).Help("The time in which the detector could count.")},
                {"Real time:", Label{IDC_BAR_REAL_TIME}.Chars(12).Help("The time that has passed.")}}},
            Group{"Detector", Form{
                {"Dead time:", Place{IDC_BAR_DEAD_TIME}.Help("The share of the real time in which the detector was busy.")},
                {"Counts/s:", Label{IDC_BAR_COUNT_RATE}.Chars(12)
                    .Help("Per second of live time: just now while a measurement runs, else over the whole spectrum.")}}},
            Group{"X-rays", Form{
                {"Voltage:", Label{IDC_BAR_VOLTAGE}.Chars(12)},
                {"Current:", Label{IDC_BAR_CURRENT}.Chars(12)},
                {"Filter:", Label{IDC_BAR_FILTER}.Chars(14)},
                {"Collimator:", Label{IDC_BAR_COLLIMATOR}.Chars(14)}}}}}.Lines(60)},
     {.help = "measuring", .style = Child | Padded}},
};
// clang-format on

const std::span<const TDialogResource> AcquisitionDialogs = DIALOGS;
