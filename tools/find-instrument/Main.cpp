#include "cmdlib/port/PortSearch.h"

#include <cstdlib>

// Succeeds when a spectrometer is attached. For ./run.
int main() {
    return FindSpectrometers().empty() ? EXIT_FAILURE : EXIT_SUCCESS;
}
