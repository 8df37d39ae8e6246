#pragma once

// Where the user must wait for the instrument: while it is connected, and while a measurement stops. Input is blocked;
// device messages, timers and painting go on.
class CModalWait {
  public:
    virtual ~CModalWait() = default;

    // Returns after End, once every dialog that was opened meanwhile has closed; at once while another wait runs.
    // Call it only while what you wait for is still to come: an earlier End is not remembered.
    virtual void Run() = 0;
    virtual void End() = 0;
};
