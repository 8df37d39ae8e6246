#pragma once

#include "camera/VideoSystem.h"

#include <QImage>

#include <memory>
#include <optional>
#include <span>
#include <string>

struct v4lconvert_data;

struct TCameraMode {
    int index = 0; // in the driver's order; the settings keep it
    QSize size;
    double frameRate = 0; // the highest; 0: not told
};

// The wanted size when the camera has it, else the widest mode of up to 640 pixels, else the smallest. `modes` are
// sorted as CVideoCapture gives them, and not empty.
const TCameraMode& FindDefaultMode(std::span<const TCameraMode> modes, QSize wanted);

// Something that the driver lets users set, like brightness.
struct TCameraControl {
    enum class EKind { Number, Switch, Choice };
    struct TChoice {
        int value;
        std::string name;
    };

    uint32_t id = 0;
    std::string name;
    EKind kind = EKind::Number;
    int lowest = 0;
    int highest = 0;
    int step = 1;
    int value = 0;
    bool isActive = true; // false while an automatism holds it
    std::vector<TChoice> choices;
};

enum class ECameraError { None, NoStream, NoDevice, NotOpened, UnknownFormat };

// The nodes that give pictures, and those that cannot be opened to ask.
std::vector<std::filesystem::path> ListCameras(CVideoSystem& system);

// One open camera. Whatever format it sends, its frames come as QImage::Format_RGB888.
class CVideoCapture {
  public:
    // Null when the node cannot be opened.
    static std::unique_ptr<CVideoCapture> Open(CVideoSystem& system, const std::filesystem::path& node);
    ~CVideoCapture();
    CVideoCapture(const CVideoCapture&) = delete;
    CVideoCapture& operator=(const CVideoCapture&) = delete;

    // By rising area, the slower one first.
    std::vector<TCameraMode> EnumerateModes();
    // Once. Without a mode, or when the camera refuses it, frames come as the camera is set.
    ECameraError Start(const std::optional<TCameraMode>& mode);
    QSize FrameSize() const;

    // Takes all frames that wait, and gives the newest; null when there is none or it is damaged.
    QImage TakeFrame();
    void WaitForFrame(std::chrono::milliseconds limit) { m_system.WaitForFrame(m_file, limit); }
    bool IsLost() const { return m_isLost; } // unplugged

    std::vector<TCameraControl> EnumerateControls();
    bool SetControl(uint32_t id, int value);

  private:
    struct TFormats;

    CVideoCapture(CVideoSystem& system, int file);
    bool Ask(unsigned long request, void* argument) { return m_system.Ioctl(m_file, request, argument) == 0; }
    double HighestFrameRate(QSize size);
    ECameraError ChooseFormat(const std::optional<TCameraMode>& mode);
    bool MapBuffers();
    QImage Convert(std::span<unsigned char> bytes);

    CVideoSystem& m_system;
    const int m_file;
    v4lconvert_data* m_converter = nullptr;
    std::unique_ptr<TFormats> m_formats;
    std::vector<std::span<unsigned char>> m_buffers;
    std::vector<unsigned char> m_pixels; // rows without padding
    bool m_isLost = false;
};
