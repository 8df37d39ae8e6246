#include "resources/WyvRes.h"

#include "acquisition/Ids.h"

// Starting, running and stopping a measurement.
static constexpr TTextResource TEXTS[] = {
    {IDS_STEP_WAIT_FOR_INSTRUMENT, "waiting for the instrument"},
    {IDS_STEP_CHECK_READY, "checking the instrument"},
    {IDS_STEP_OPEN_SHUTTER, "opening the shutter"},
    {IDS_STEP_MOVE_CHANGER, "moving the sample changer"},
    {IDS_STEP_PREPARE_DOCUMENT, "recording the sample"},
    {IDS_STEP_START_SPINNER, "starting the spinner"},
    {IDS_STEP_SET_FILTER, "setting filter and collimator"},
    {IDS_STEP_SET_VOLTAGE, "setting the tube voltage"},
    {IDS_STEP_SET_CURRENT, "setting the tube current"},
    {IDS_STEP_SET_CHANNELS, "setting the channels"},
    {IDS_STEP_SET_TASK, "setting the conditions"},
    {IDS_STEP_SWITCH_ON, "X-rays on, warming up"},
    {IDS_STEP_CLEAR_COUNTS, "X-rays on, clearing the counts"},
    {IDS_STEP_START_COUNTING, "X-rays on, starting to count"},
    {IDS_STEP_STABILIZE, "X-rays on, adjusting the count rate"},
    {IDS_STEP_READ_COUNTS, "reading the spectrum"},
    {IDS_MEASURING, "X-rays on, measuring"},
    {IDS_STEP_SWITCH_OFF, "switching the X-rays off"},
    {IDS_STEP_STOP_COUNTING, "stopping the counters"},
    {IDS_STEP_CLOSE_SHUTTER, "closing the shutter"},
    {IDS_STEP_STOP_SPINNER, "stopping the spinner"},
    {IDS_STEP_RESET_TASK, "resetting the conditions"},
    {IDS_STEP_RAISE_DISK, "raising the changer's disk"},
    {IDS_STEP_FINISH, "taking the last counts"},

    {IDS_TASK_NOT_SUPPORTED, "This instrument cannot measure light elements as the product asks.\nChoose another "
                             "product, or change the X-ray settings of this one."},
    {IDS_VOLTAGE_OUT_OF_RANGE, "The product asks for a voltage outside the range of this instrument's tube.\nChoose "
                               "another product, or change the X-ray settings of this one."},
    {IDS_FILTER_NOT_FITTED, "The product asks for a filter that this instrument does not have.\nChoose another "
                            "product, or change the X-ray settings of this one."},
    {IDS_COLLIMATOR_NOT_FITTED, "The product asks for a collimator that this instrument does not have.\nChoose another "
                                "product, or change the X-ray settings of this one."},
    {IDS_COUNTS_LOST, "The instrument no longer holds the counts of this measurement; it may have been without power. "
                      "The measurement was stopped, and the spectrum stays as it was."},
    {IDS_NO_COUNTS_TO_READ, "There are no counts to read: the instrument has measured nothing since it was switched on "
                            "or cleared."},

    {IDS_RATE_LOW_AT_HIGHEST_CURRENT,
     "The count rate stays below the product's range at the highest current, %.1f µA."},
    {IDS_RATE_HIGH_AT_LOWEST_CURRENT, "The count rate stays above the product's range at the lowest current, %.1f µA."},
    {IDS_RATE_TOO_LOW, "The detector gets hardly any counts at %.1f µA. Is the sample in place?"},
    {IDS_STABILIZATION_INVALID, "The count rate was not adjusted: the product's range for it cannot be used."},
    {IDS_STABILIZATION_TOO_SLOW, "The count rate has not settled in time. The measurement goes on."},
    {IDS_STABILIZATION_NO_FIT, "The count rate does not follow the tube current. The measurement goes on."},
};

const std::span<const TTextResource> AcquisitionTexts = TEXTS;
