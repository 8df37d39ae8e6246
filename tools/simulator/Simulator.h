#pragma once

#include "Instrument.h"
#include "Options.h"

#include <chrono>
#include <deque>
#include <fstream>
#include <functional>
#include <map>

namespace simulator {

// The instrument with its cable and its power switch, and the ways to disturb them. It has no clock and no port of its
// own: whoever runs it, a terminal or a test, brings the bytes and lets the time pass.
class CSimulator {
  public:
    using TTime = std::chrono::nanoseconds; // since its beginning

    // The options' control lines are left to the caller.
    explicit CSimulator(const TOptions& options);

    TTime Now() const { return m_now; }
    void AdvanceTo(TTime time); // never backwards

    // What a program has sent at that rate.
    void Receive(std::string_view bytes, int rate);
    // When the next reply will have arrived; none while there is none.
    std::optional<TTime> NextReply() const;
    std::string TakeArrivedReplies();
    // Hears of every whole request, whatever becomes of it.
    void Observe(std::function<void(const TRequest&)> observer) { m_observer = std::move(observer); }

    // Counts how often the cable was plugged in; 0 while it is out. A port serves one connection only.
    int Connection() const { return m_isPlugged ? m_connections : 0; }
    void SetPlugged(bool isPlugged);
    void SetPowered(bool isPowered);

    struct TDisturbance {
        EFault fault = EFault::None;
        int count = 1;                  // of requests
        std::optional<uint8_t> command; // none: any
        int after = 0;                  // so many such requests pass unharmed first
    };
    // In place of an earlier one for the same command.
    void Disturb(const TDisturbance& disturbance) { m_disturbances[disturbance.command] = disturbance; }
    void EndDisturbances() { m_disturbances.clear(); }

    CInstrument& Instrument() { return m_instrument; }

  private:
    struct TReply {
        TTime arrival;
        std::string wire;
    };

    void Serve(const TRequest& request);
    EFault NextFault(uint8_t command);
    void Log(char direction, std::string_view wire);

    const TOptions m_options;
    CInstrument m_instrument;
    TTime m_now{};
    bool m_isPowered = true;
    bool m_isPlugged = true;
    int m_connections = 1;
    CRequestReader m_reader;
    std::map<std::optional<uint8_t>, TDisturbance> m_disturbances;
    std::deque<TReply> m_replies;
    std::function<void(const TRequest&)> m_observer;
    std::ofstream m_log;
};

} // namespace simulator
