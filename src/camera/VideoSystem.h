#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <vector>

// The system calls through which cameras are driven, and the clock of their frames. Tests bring their own, so that all
// the rest of the capture code runs without a camera. Failures are told as the system does: by -1 or null, and errno.
class CVideoSystem {
  public:
    virtual ~CVideoSystem() = default;

    // In the order of their numbers. Not every node gives pictures.
    virtual std::vector<std::filesystem::path> ListNodes() = 0;
    virtual int Open(const std::filesystem::path& node) = 0; // no later call blocks
    virtual void Close(int file) = 0;
    virtual int Ioctl(int file, unsigned long request, void* argument) = 0;
    virtual void* Map(int file, size_t length, int64_t offset) = 0;
    virtual void Unmap(void* address, size_t length) = 0;
    // Returns when a frame is ready, or after this time.
    virtual void WaitForFrame(int file, std::chrono::milliseconds limit) = 0;
    virtual std::chrono::steady_clock::time_point Now() = 0;
};

// The V4L2 devices of this computer.
class CComputerVideo final : public CVideoSystem {
  public:
    std::vector<std::filesystem::path> ListNodes() override;
    int Open(const std::filesystem::path& node) override;
    void Close(int file) override;
    int Ioctl(int file, unsigned long request, void* argument) override;
    void* Map(int file, size_t length, int64_t offset) override;
    void Unmap(void* address, size_t length) override;
    void WaitForFrame(int file, std::chrono::milliseconds limit) override;
    std::chrono::steady_clock::time_point Now() override { return std::chrono::steady_clock::now(); }
};
