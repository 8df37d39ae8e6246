#pragma once

#include "profile/HardwareProfile.h"

// The instrument that comes with a new installation. It measures at 40 kV through its aluminium filter, light elements
// at 10 kV without filter. The reference data, the default product and the simulator are made for it.
THardwareProfile MakeDefaultInstrument();

// What the program works with as long as no instrument has told its own profile: the first file of the data folder
// "DefaultProfile", else the default instrument.
THardwareProfile LoadDefaultProfile();
