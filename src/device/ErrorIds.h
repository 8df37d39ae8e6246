#pragma once

#include "device/Ids.h"

#include <utility>

// What can go wrong with the instrument. The numbers travel in EDeviceMessage::Error.
enum class EDeviceError {
    None = 0,
    NoConnection = 1, // it cannot be initialised, was lost, or did not answer when a request came
    LidOpen = 2,
    InterlockOpen = 3,
    NoThread = 4,
    NotInitialized = 5, // the answer to RequestCheckReady that asks for RequestReinitialize; it has no text
    StatusUnreadable = 7,
    SetTubeCurrent = 8,
    SetTubeVoltage = 9,
    TubeMayBeOn = 10, // switching off was not confirmed: the user must be told
    ClearBuffer = 12,
    Start = 13,
    Stop = 14, // the command failed, but the tube is known to be off
    SetChannels = 15,
    ResetTask = 16,
    ReadStatus = 17,
    ReadSpectrum = 18,
    SetTask = 19,
    ChangerRefused = 20,
    ChangerLate = 21,
    ChangerFault = 22, // the changer has three fault states
    ChangerSecondFault = 23,
    ChangerThirdFault = 24,
    FilterRefused = 25,
    FilterLate = 26,
    CollimatorRefused = 27,
    CollimatorLate = 28,
    ShutterRefused = 29,
    ShutterLate = 30,
    ReadSlot = 31,
    WriteSlot = 32,
    SelectSlot = 33,
    Stabilization = 34,
    SpinnerOnRefused = 35,
    SpinnerOffRefused = 36,
    SpinnerLate = 37,
    SpinnerFault = 38,
    NotClosed = 40,
    TemperaturesNotReady = 41,
    LidBit = 42,
    Battery = 43,
    ComputerSleeps = 44,
    DriveRefused = 45,
    TubeWentOff = 46,
};

// The number of its text.
constexpr int TextOf(EDeviceError error) {
    using enum EDeviceError;
    constexpr std::pair<EDeviceError, int> TEXTS[] = {
        {NoConnection, 51014},
        {LidOpen, 51015},
        {InterlockOpen, 51005},
        {NoThread, 51017},
        {StatusUnreadable, 51029},
        {SetTubeCurrent, 51018},
        {SetTubeVoltage, 51019},
        {TubeMayBeOn, 51020},
        {ClearBuffer, 51022},
        {Start, 51023},
        {Stop, 51024},
        {SetChannels, 51025},
        {ResetTask, 51026},
        {ReadStatus, 51027},
        {ReadSpectrum, 51028},
        {SetTask, 51055},
        {ChangerRefused, 51056},
        {ChangerLate, 51533},
        {ChangerFault, 51538},
        {ChangerSecondFault, 51534},
        {ChangerThirdFault, 51535},
        {FilterRefused, 51080},
        {FilterLate, 51546},
        {CollimatorRefused, 51530},
        {CollimatorLate, 51547},
        {ShutterRefused, 51548},
        {ShutterLate, 51549},
        {ReadSlot, 51197},
        {WriteSlot, 51198},
        {SelectSlot, 51199},
        {Stabilization, 51237},
        {SpinnerOnRefused, 51057},
        {SpinnerOffRefused, 51058},
        {SpinnerLate, 51536},
        {SpinnerFault, 51537},
        {NotClosed, 51564},
        {TemperaturesNotReady, 51565},
        {LidBit, 51566},
        {Battery, 51567},
        {ComputerSleeps, IDS_DEVICE_ERROR_COMPUTER_SLEEPS},
        {DriveRefused, IDS_DEVICE_ERROR_DRIVE_REFUSED},
        {TubeWentOff, IDS_DEVICE_ERROR_TUBE_WENT_OFF},
    };
    for (const auto& [known, text] : TEXTS) {
        if (known == error)
            return text;
    }
    return IDS_DEVICE_ERROR_OTHER;
}
