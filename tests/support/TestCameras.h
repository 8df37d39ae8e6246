#pragma once

#include "camera/VideoSystem.h"

#include <QImage>

#include <deque>
#include <functional>

enum class EFrames { Yuyv, Nv12, Jpeg };

// Cameras behind the system calls, as the driver of USB cameras shows them. Their clock moves, and frames come, only
// while the program waits for one or the test calls Expose. Links.cmake: set(LINKS camera_fixture).
class CTestCameras final : public CVideoSystem {
  public:
    struct TNode {
        // What lies under the camera, drawn anew for every frame; without it, grey.
        std::function<QImage(QSize)> picture = {};
        std::vector<QSize> sizes = {{640, 480}, {320, 240}, {1280, 960}, {800, 600}};
        EFrames sends = EFrames::Yuyv;
        bool hasOnlyMetadata = false;
        bool isRefused = false; // for lack of rights

        // Faults that may come at any time.
        bool isUnplugged = false;
        bool isSilent = false;
        bool cutsFrames = false;

        int brightness = 128; // its one control, from 0 to 255
        bool isStreaming = false;
        QSize size = {640, 480};
    };

    TNode& Add(TNode node) { return m_devices.emplace_back(TDevice{std::move(node)}).node; }
    // Every camera that streams fills a buffer.
    void Expose();

    std::vector<std::filesystem::path> ListNodes() override;
    int Open(const std::filesystem::path& node) override;
    void Close(int file) override;
    int Ioctl(int file, unsigned long request, void* argument) override;
    void* Map(int file, size_t length, int64_t offset) override;
    void Unmap(void*, size_t) override {}
    void WaitForFrame(int, std::chrono::milliseconds) override { Expose(); }
    std::chrono::steady_clock::time_point Now() override { return m_now; }

  private:
    struct TFilled {
        uint32_t index;
        uint32_t bytes;
    };
    struct TDevice {
        TNode node;
        std::vector<std::string> buffers = {};
        std::deque<uint32_t> empty = {};
        std::deque<TFilled> filled = {};
        // The last frame and its bytes, so that a still picture is encoded once.
        QImage frame = {};
        std::string bytes = {};
    };

    static int Describe(TNode& node, unsigned long request, void* argument);
    static int Stream(TDevice& device, unsigned long request, void* argument);

    std::deque<TDevice> m_devices;
    std::chrono::steady_clock::time_point m_now;
};
