#pragma once

#include "cmdlib/InstrumentPort.h"
#include "platform/Result.h"

#include <filesystem>
#include <memory>

// The instrument's serial port, held for this program alone: bytes as they are, 8 data bits, no parity, one stop bit,
// no flow control. Closed with the object.
class CSerialPort final : public CInstrumentPort {
  public:
    // Refuses what is no serial port, and one that is open elsewhere.
    static TResult<std::shared_ptr<CSerialPort>> Open(const std::filesystem::path& device);
    ~CSerialPort() override;
    CSerialPort(const CSerialPort&) = delete;
    CSerialPort& operator=(const CSerialPort&) = delete;

    // 115200 or 921600 bits per second.
    TStatus SetRate(int rate);

    void Purge() override;
    bool Write(std::string_view bytes) override;
    size_t Read(std::span<char> bytes, std::chrono::milliseconds wait) override;

  private:
    explicit CSerialPort(int file) : m_file(file) {}
    bool WaitFor(short events, std::chrono::milliseconds wait) const;

    int m_file;
};
