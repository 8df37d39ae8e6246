#pragma once

#include "profile/HardwareProfile.h"

// The instrument that comes with a new installation. It measures at 40 kV through its aluminium filter, light elements
// at 10 kV without filter. The reference data, the default product and the simulator are made for it.
THardwareProfile MakeDefaultInstrument();
