#pragma once

#include <string>
#include <string_view>

namespace simulator {

// The simulated instrument's socket: a pseudo-terminal that programs open like a serial port.
class CTerminal {
  public:
    // `link`, when given, names the port from then on, whatever its number is.
    explicit CTerminal(std::string link) : m_link(std::move(link)) {}
    ~CTerminal() { Unplug(); }

    bool Plug();
    void Unplug();
    const std::string& Port() const { return m_link.empty() ? m_port : m_link; }
    int File() const { return m_master; }

    // As the program has set it; 0 for a rate that no instrument has.
    int Rate() const;
    std::string Read();
    void Write(std::string_view bytes);

  private:
    std::string m_link;
    std::string m_port;
    int m_master = -1;
    int m_slave = -1; // kept open, so that the line survives its users
};

} // namespace simulator
