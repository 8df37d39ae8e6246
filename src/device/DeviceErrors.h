#pragma once

#include <string>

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
};

// For the user. CThreadDevice::GetErrorText adds what a device knows about its port.
std::string GetDeviceErrorText(EDeviceError error);
