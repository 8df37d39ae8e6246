#pragma once

// Only the program ends an exposure: the instrument has no time-out. These are for the ways out on which no device
// thread gets to switch the tube off.

// Sends the stop command through the open serial port, if there is one, which takes no command afterwards. It is safe
// in a signal handler, and takes 60 ms.
void EmergencyStop();

// Makes a crash, a signal that ends the process and a call of exit run EmergencyStop first; then they take their usual
// course. Signals that the program ignores or handles for an orderly end are left alone. Call it once, from main.
void InstallEmergencyStop();
