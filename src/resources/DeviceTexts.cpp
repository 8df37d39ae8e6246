#include "resources/WyvRes.h"

#include "device/ErrorIds.h"
#include "device/Ids.h"

using enum EDeviceError;

// The connection to the instrument, and its errors.
static constexpr TTextResource TEXTS[] = {
    {IDS_DEVICE_TUBE_IN_DOUBT, "%s: X-RAYS MAY BE ON"},
    {IDS_DEVICE_LEFT_IN_DOUBT, "X-rays of \"%s\" may still be on; switch off at the instrument.\n"
                               "The program does not know whether its tube was switched off after the last use, and "
                               "does not find the instrument now. It goes on looking.\n\n"
                               "Have you switched it off?"},
    {IDS_DEVICE_ENDS_IN_DOUBT,
     "X-rays may still be on; switch off at the instrument.\n"
     "The program ends, and the instrument has not confirmed that its tube is off. Check its cable and its power "
     "supply. The program goes on trying until you close this message, and again at its next start."},
    {IDS_DEVICE_SHUTTER_MAY_BE_OPEN,
     "The X-rays are off, but the instrument does not confirm that its shutter is closed."},
    {IDS_DEVICE_CONNECTING, "Connecting to the instrument…"},
    {IDS_DEVICE_PORT, "USB port %d"},
    {IDS_DEVICE_NOT_CONNECTED, "not connected"},
    {IDS_DEVICE_NO_ACCESS, "not connected: no access to its port"},
    {IDS_DEVICE_IN_USE, "not connected: another program uses it"},
    {IDS_DEVICE_NOT_OPENED, "not connected: %s"},
    {IDS_DEVICE_DEFAULT, "Default instrument"},
    {IDS_DEVICE_PORT_FAILED, "The instrument's port %s cannot be opened.\n%s"},
    {IDS_DEVICE_PORT_REFUSED, "The instrument's port %s cannot be opened.\n%s\nAsk your administrator for access to "
                              "serial ports, usually given by the group \"dialout\"."},
    {IDS_DEVICE_PROFILE_DAMAGED, "The profile in the instrument's memory cannot be read. The program works with the "
                                 "default profile, whose limits and equipment may not be those of this instrument."},
    {IDS_DEVICE_PROFILE_FOREIGN,
     "The profile belongs to another instrument: the serial numbers differ. Nothing was written."},
    {IDS_DEVICE_PROFILE_NOT_WRITTEN,
     "The profile could not be written to the instrument. Check its cable and write the profile again."},
    {IDS_DPP_IMPORT_FAILED, "\"%s\" holds no usable settings for this kind of pulse processor."},
    {IDS_DPP_BAD_VALUE, "\"%s\" is not a whole number that the pulse processor can take."},

    {IDS_MONITOR_NO_DATA, "No data from the instrument"},
    {IDS_TEST_VALUES_TITLE, "Test values"},
    {IDS_TUBE_STATISTICS_TITLE, "Tube statistics"},
    {IDS_TUBE_WORKING_TIMES, "Total working time:\nup to %.0f kV:\n%.0f to %.0f kV:\nabove %.0f kV:"},
    {IDS_TUBE_TIME_UNIT, "h"},
    {IDS_DPP_FILE_FILTER, "Pulse-processor settings (*.ini)|*.ini|All files|*.*||"},
    {IDS_DPP_FILE_NAME, "%s slot %d version %d.ini"},
    {IDS_DPP_TIMEOUT, "Timeout:"},
    {IDS_DPP_SLOW_TIME, "Slow time:"},

    {TextOf(NoConnection), "The instrument does not answer. Check its cable and its power supply."},
    {TextOf(LidOpen), "The lid is open. X-rays stay off until it is closed."},
    {TextOf(InterlockOpen), "The safety interlock is open. X-rays stay off until it is closed."},
    {TextOf(NoThread), "The connection to the instrument is not running. Restart the device."},
    {TextOf(StatusUnreadable), "The state of the instrument cannot be read. Check its cable and its power supply."},
    {TextOf(SetTubeCurrent), "The tube current could not be set."},
    {TextOf(SetTubeVoltage), "The tube voltage could not be set."},
    {TextOf(TubeMayBeOn),
     "X-rays may still be on; switch off at the instrument.\n"
     "The instrument has not confirmed that its tube is off. Check its cable and its power supply. The program "
     "goes on trying while it runs: X-rays are off when the status line no longer warns of them."},
    {TextOf(ClearBuffer), "The spectrum in the instrument could not be cleared."},
    {TextOf(Start), "The instrument did not start the measurement."},
    {TextOf(Stop), "The instrument did not accept the command to stop counting. Its tube is off."},
    {TextOf(SetChannels), "The channels of the spectrum could not be set."},
    {TextOf(ResetTask), "The instrument could not be set back to the main conditions."},
    {TextOf(ReadStatus), "The times and the state of the instrument could not be read."},
    {TextOf(ReadSpectrum), "The spectrum could not be read from the instrument."},
    {TextOf(SetTask), "The instrument could not be set to the conditions of this measurement."},
    {TextOf(ChangerRefused), "The instrument did not accept the command for the sample changer."},
    {TextOf(ChangerLate), "The sample changer did not reach its position in time."},
    {TextOf(ChangerFault), "The sample changer reports a fault (code 22). Check that nothing is in its way."},
    {TextOf(ChangerSecondFault), "The sample changer reports a fault (code 23). Check that nothing is in its way."},
    {TextOf(ChangerThirdFault), "The sample changer reports a fault (code 24). Check that nothing is in its way."},
    {TextOf(FilterRefused), "The instrument did not accept the command to change the filter."},
    {TextOf(FilterLate), "The filter did not reach its position in time."},
    {TextOf(CollimatorRefused), "The instrument did not accept the command to change the collimator."},
    {TextOf(CollimatorLate), "The collimator did not reach its position in time."},
    {TextOf(ShutterRefused), "The instrument did not accept the command for the shutter."},
    {TextOf(ShutterLate), "The shutter did not reach its position in time."},
    {TextOf(ReadSlot), "The settings of the pulse processor could not be read."},
    {TextOf(WriteSlot), "The settings of the pulse processor could not be written."},
    {TextOf(SelectSlot), "The pulse processor could not be switched to the settings of that slot."},
    {TextOf(Stabilization), "The count rate could not be stabilised."},
    {TextOf(SpinnerOnRefused), "The sample spinner could not be switched on."},
    {TextOf(SpinnerOffRefused), "The sample spinner could not be switched off."},
    {TextOf(SpinnerLate), "The sample spinner did not start or stop in time."},
    {TextOf(SpinnerFault), "The sample spinner reports a fault. Check that nothing is in its way."},
    {TextOf(NotClosed), "The instrument is not closed. X-rays stay off until it is."},
    {TextOf(TemperaturesNotReady),
     "The instrument is not at its working temperatures. Wait a few minutes and try again."},
    {TextOf(LidBit), "The cover of the instrument is open. X-rays stay off until it is closed."},
    {TextOf(Battery), "The battery is too weak for a measurement. Charge it or connect the power supply."},
    {TextOf(ComputerSleeps), "X-rays were switched off because the computer went to sleep."},
    {TextOf(DriveRefused), "The collimator drive did not accept its position."},
    {TextOf(TubeWentOff), "The X-rays went off during the measurement, as they do when the lid is open for a moment."},
    {IDS_DEVICE_ERROR_OTHER, "The instrument reports an unknown error."},
};

const std::span<const TTextResource> DeviceTexts = TEXTS;
