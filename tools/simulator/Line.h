#pragma once

#include "Wire.h"

#include <chrono>
#include <fstream>
#include <functional>
#include <optional>
#include <string>
#include <vector>

// The simulated instrument's socket: a pseudo-terminal that programs open like a serial port, and the ways to disturb
// what goes over it.
class CLine {
  public:
    using TClock = std::chrono::steady_clock;
    using TAnswer = std::function<std::optional<std::string>(const TRequest&)>;

    // `link`, when given, names the port from then on, whatever its number is. It answers at `rate` only.
    CLine(std::string link, int rate, bool tellsRefusals, const std::string& log);
    ~CLine() { Unplug(); }

    bool Plug();
    void Unplug();
    const std::string& Port() const { return m_link.empty() ? m_port : m_link; }
    int File() const { return m_master; }

    void Receive(const TAnswer& answer);
    // Sends late replies when their time has come; ms until the next one, -1 without any.
    int SendDue();

    // The next `count` replies, all or those to one command, are spoilt.
    void Disturb(EFault fault, int count, std::optional<uint8_t> command);

  private:
    struct TDisturbance {
        EFault fault = EFault::None;
        int count = 0;
        std::optional<uint8_t> command;
    };
    struct TLateReply {
        TClock::time_point due;
        std::string wire;
    };

    bool IsRateRight() const;
    EFault NextFault(uint8_t command);
    void Send(const std::string& wire);
    void Log(char direction, std::string_view wire);

    std::string m_link;
    int m_rate;
    bool m_tellsRefusals;
    std::ofstream m_log;
    std::string m_port;
    int m_master = -1;
    int m_slave = -1; // kept open, so that the line survives its users
    CRequestReader m_reader;
    TDisturbance m_disturbance;
    std::vector<TLateReply> m_late;
};
