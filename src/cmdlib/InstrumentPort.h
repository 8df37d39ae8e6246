#pragma once

#include <chrono>
#include <span>
#include <string_view>
#include <thread>

// The line to the instrument and its clock, as narrow as the protocol needs it. No operation throws.
class CInstrumentPort {
  public:
    using TTime = std::chrono::steady_clock::time_point;

    virtual ~CInstrumentPort() = default;

    // Drops what waits in either direction.
    virtual void Purge() = 0;
    // False unless every byte went out.
    virtual bool Write(std::string_view bytes) = 0;
    // What has arrived, after waiting for the first byte. 0: nothing came in time, or the line is gone.
    virtual size_t Read(std::span<char> bytes, std::chrono::milliseconds wait) = 0;

    virtual TTime Now() const { return std::chrono::steady_clock::now(); }
    virtual void Pause(std::chrono::milliseconds time) { std::this_thread::sleep_for(time); }
};
