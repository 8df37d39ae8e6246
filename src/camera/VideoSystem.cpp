#include "camera/VideoSystem.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <unistd.h>

#include <thread>

std::vector<std::filesystem::path> CComputerVideo::ListNodes() {
    constexpr int NODE_NUMBERS = 256;
    std::vector<std::filesystem::path> nodes;
    for (int number = 0; number < NODE_NUMBERS; ++number) {
        if (const std::string node = "/dev/video" + std::to_string(number); access(node.c_str(), F_OK) == 0)
            nodes.push_back(node);
    }
    return nodes;
}

int CComputerVideo::Open(const std::filesystem::path& node) {
    return open(node.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
}

void CComputerVideo::Close(int file) {
    close(file);
}

int CComputerVideo::Ioctl(int file, unsigned long request, void* argument) {
    int result = 0;
    do
        result = ioctl(file, request, argument);
    while (result < 0 && errno == EINTR);
    return result;
}

void* CComputerVideo::Map(int file, size_t length, int64_t offset) {
    void* address = mmap(nullptr, length, PROT_READ | PROT_WRITE, MAP_SHARED, file, offset);
    return address != MAP_FAILED ? address : nullptr;
}

void CComputerVideo::Unmap(void* address, size_t length) {
    munmap(address, length);
}

void CComputerVideo::WaitForFrame(int file, std::chrono::milliseconds limit) {
    pollfd waited{.fd = file, .events = POLLIN};
    // A device in trouble answers at once, and the caller would ask again at once.
    if (poll(&waited, 1, static_cast<int>(limit.count())) > 0 && !(waited.revents & POLLIN))
        std::this_thread::sleep_for(limit);
}
