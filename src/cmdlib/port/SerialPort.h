#pragma once

#include "cmdlib/port/DevicePort.h"

#include <filesystem>
#include <memory>

// The instrument's serial port, held for this program alone: bytes as they are, 8 data bits, no parity, one stop bit,
// no flow control. Closed with the object.
class CSerialPort final : public CDevicePort {
  public:
    // Refuses what is no serial port, and one that is open elsewhere.
    static TResult<std::shared_ptr<CSerialPort>> Open(const std::filesystem::path& device);
    // The same for a port whose file is open already, and is closed in any case.
    static TResult<std::shared_ptr<CSerialPort>> TakeOver(int file);
    ~CSerialPort() override;
    CSerialPort(const CSerialPort&) = delete;
    CSerialPort& operator=(const CSerialPort&) = delete;

    // For a program that is ending, also from a signal handler: sends the bytes through every open port, and lets
    // nothing follow them.
    static void SendLastBytes(std::string_view bytes);

    TStatus SetRate(int rate) override;
    void Purge() override;
    bool Write(std::string_view bytes) override;
    size_t Read(std::span<char> bytes, std::chrono::milliseconds wait) override;
    bool IsAttached() const override;
    int File() const override { return m_file; }

  private:
    explicit CSerialPort(int file) : m_file(file) {}
    bool WaitFor(short events, std::chrono::milliseconds wait) const;

    int m_file;
};
