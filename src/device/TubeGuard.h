#pragma once

#include <functional>

// A small process beside the program, which switches the tube off when the program has ended without doing so: killed
// by the user or for want of memory, or ended by the loss of its display. EmergencyStop is quicker, but needs a program
// that can still act.
//
// While a tube may be on, the guard shares the open port: at the end of a session the user may lose the right to open
// it. Otherwise it has nothing open but its line to the program, and it belongs to no terminal. After the program's end
// it keeps the port to itself until the instrument has confirmed that the tube is off.
//
// The end of a session ends both processes. So a guard that is told to end while the tube may be on asks the program to
// end too, and kills it after ten seconds if the tube is still not off.
class CTubeGuard {
  public:
    // Starts the guard. Call it first in main, before there are threads and windows. When the instrument has confirmed
    // nothing for ten seconds, or cannot be reached, `warn` tells the user, in a process of its own.
    explicit CTubeGuard(std::function<void()> warn);
    // The program ends in order: it has told the user if the tube may be on, and the guard only goes on trying.
    ~CTubeGuard();
    CTubeGuard(const CTubeGuard&) = delete;
    CTubeGuard& operator=(const CTubeGuard&) = delete;

    // The open file of the port behind which a tube may be on. Tells the guard, if there is one; any thread may call.
    static void Tell(int port);
    static constexpr int NO_PORT = -1;
};
