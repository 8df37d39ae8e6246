#pragma once

class CWyvDoc;

// What documents need to know of the instrument that fills them. The acquisition implements it, and tests.
class CAcquirer {
  public:
    virtual ~CAcquirer() = default;

    // No measurement is starting, running or stopping.
    virtual bool IsIdle() const = 0;
    // A measurement into this document is starting, running or stopping.
    virtual bool IsAcquiring(const CWyvDoc& document) const = 0;
    // The instrument's counters hold this document's counts. That stays so after a stop, and the measurement can then
    // be continued.
    virtual bool HoldsCountsOf(const CWyvDoc& document) const = 0;
    // Ends the measurement because its document closes, and returns when the stop is complete.
    virtual void Stop() = 0;
};
