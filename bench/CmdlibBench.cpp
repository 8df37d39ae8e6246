#include "Bench.h"

#include "cmdlib/WyvUSB.h"
#include "cmdlib/port/SerialPort.h"
#include "simulator/SimulatedInstrument.h"

// One instrument for all rows; it ends with the program.
static void Connect() {
    static CSimulatedInstrument instrument;
    static const std::shared_ptr<CSerialPort> port = *CSerialPort::Open(instrument.Port());
    Need(port->SetRate(115200).IsOk());
    CWyvUSBApp::pWyvUSBApp->SetHandleToUSB(port);
    CWyvUSBApp::pWyvUSBApp->SetChNumber(4096, 0, 4096);
}

static const CBenchRow spectrum("cmdlib: spectrum of 4,096 channels from the simulator", Connect,
                                [] { Need(CWyvUSBApp::pWyvUSBApp->GetBuffer().has_value()); });
static const CBenchRow commands("cmdlib: 1,000 status commands to the simulator", Connect, [] {
    for (int i = 0; i < 1000; ++i)
        Need(CWyvUSBApp::pWyvUSBApp->GET_STATE().has_value());
});
