#include "camera/VideoCapture.h"

#include <libv4l-plugin.h>
#include <libv4lconvert.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <string_view>

constexpr int BYTES_PER_PIXEL = 3;

struct CVideoCapture::TFormats {
    v4l2_format sent{.type = V4L2_BUF_TYPE_VIDEO_CAPTURE};
    v4l2_format converted{.type = V4L2_BUF_TYPE_VIDEO_CAPTURE};
};

const TCameraMode& FindDefaultMode(std::span<const TCameraMode> modes, QSize wanted) {
    constexpr int USUAL_WIDTH = 640;
    if (const auto found = std::ranges::find(modes, wanted, &TCameraMode::size); found != modes.end())
        return *found;
    const TCameraMode* widest = &modes.front();
    for (const TCameraMode& mode : modes) {
        if (mode.size.width() > USUAL_WIDTH)
            break;
        if (mode.size.width() > widest->size.width())
            widest = &mode;
    }
    return *widest;
}

std::vector<std::filesystem::path> ListCameras(CVideoSystem& system) {
    constexpr size_t MOST_CAMERAS = 8;
    std::vector<std::filesystem::path> nodes = system.ListNodes();
    // Most cameras have a second node, which gives only data about their frames.
    std::erase_if(nodes, [&](const std::filesystem::path& node) {
        const int file = system.Open(node);
        if (file < 0)
            return false;
        v4l2_capability told{};
        const bool hasTold = system.Ioctl(file, VIDIOC_QUERYCAP, &told) == 0;
        system.Close(file);
        const uint32_t abilities = told.capabilities & V4L2_CAP_DEVICE_CAPS ? told.device_caps : told.capabilities;
        return !hasTold || !(abilities & V4L2_CAP_VIDEO_CAPTURE);
    });
    nodes.resize(std::min(nodes.size(), MOST_CAMERAS));
    return nodes;
}

std::unique_ptr<CVideoCapture> CVideoCapture::Open(CVideoSystem& system, const std::filesystem::path& node) {
    const int file = system.Open(node);
    return std::unique_ptr<CVideoCapture>(file >= 0 ? new CVideoCapture(system, file) : nullptr);
}

CVideoCapture::CVideoCapture(CVideoSystem& system, int file)
    : m_system(system), m_file(file), m_formats(std::make_unique<TFormats>()) {
    static constexpr libv4l_dev_ops CALLS{.ioctl = [](void* system, int file, unsigned long request, void* argument) {
        return static_cast<CVideoSystem*>(system)->Ioctl(file, request, argument);
    }};
    m_converter = v4lconvert_create_with_dev_ops(file, &system, &CALLS);
}

CVideoCapture::~CVideoCapture() {
    if (!m_buffers.empty())
        Ask(VIDIOC_STREAMOFF, &m_formats->sent.type);
    for (const std::span<unsigned char> buffer : m_buffers)
        m_system.Unmap(buffer.data(), buffer.size());
    if (m_converter)
        v4lconvert_destroy(m_converter);
    m_system.Close(m_file);
}

std::vector<TCameraMode> CVideoCapture::EnumerateModes() {
    std::vector<TCameraMode> modes;
    for (uint32_t index = 0; m_converter; ++index) {
        v4l2_frmsizeenum found{.index = index, .pixel_format = V4L2_PIX_FMT_RGB24};
        if (v4lconvert_enum_framesizes(m_converter, &found) != 0)
            break;
        const QSize size = found.type == V4L2_FRMSIZE_TYPE_DISCRETE
                               ? QSize(found.discrete.width, found.discrete.height)
                               : QSize(found.stepwise.max_width, found.stepwise.max_height);
        if (std::ranges::find(modes, size, &TCameraMode::size) == modes.end())
            modes.push_back({static_cast<int>(index), size, HighestFrameRate(size)});
    }
    std::ranges::stable_sort(modes, {}, [](const TCameraMode& mode) {
        return std::pair(int64_t{mode.size.width()} * mode.size.height(), mode.frameRate);
    });
    return modes;
}

double CVideoCapture::HighestFrameRate(QSize size) {
    double highest = 0;
    for (uint32_t index = 0;; ++index) {
        v4l2_frmivalenum found{.index = index,
                               .pixel_format = V4L2_PIX_FMT_RGB24,
                               .width = static_cast<uint32_t>(size.width()),
                               .height = static_cast<uint32_t>(size.height())};
        if (v4lconvert_enum_frameintervals(m_converter, &found) != 0)
            return highest;
        const v4l2_fract interval = found.type == V4L2_FRMIVAL_TYPE_DISCRETE ? found.discrete : found.stepwise.min;
        if (interval.numerator > 0)
            highest = std::max(highest, static_cast<double>(interval.denominator) / interval.numerator);
    }
}

ECameraError CVideoCapture::Start(const std::optional<TCameraMode>& mode) {
    if (const ECameraError error = ChooseFormat(mode); error != ECameraError::None)
        return error;
    if (mode && mode->frameRate > 0) {
        constexpr uint32_t PARTS = 1000;
        v4l2_streamparm timing{.type = V4L2_BUF_TYPE_VIDEO_CAPTURE};
        timing.parm.capture.timeperframe = {PARTS, static_cast<uint32_t>(std::lround(mode->frameRate * PARTS))};
        Ask(VIDIOC_S_PARM, &timing); // any rate will do
    }
    if (MapBuffers() && Ask(VIDIOC_STREAMON, &m_formats->sent.type))
        return ECameraError::None;
    return errno == EBUSY ? ECameraError::NotOpened : ECameraError::NoStream;
}

ECameraError CVideoCapture::ChooseFormat(const std::optional<TCameraMode>& mode) {
    constexpr uint32_t LONGEST_SIDE = 16384;
    auto& [sent, converted] = *m_formats;
    if (!m_converter || !Ask(VIDIOC_G_FMT, &sent))
        return ECameraError::NoStream;
    v4l2_pix_format& pixels = converted.fmt.pix;
    pixels = {.width = mode ? static_cast<uint32_t>(mode->size.width()) : sent.fmt.pix.width,
              .height = mode ? static_cast<uint32_t>(mode->size.height()) : sent.fmt.pix.height,
              .pixelformat = V4L2_PIX_FMT_RGB24};
    v4l2_format best{};
    if (v4lconvert_try_format(m_converter, &converted, &best) != 0 || pixels.pixelformat != V4L2_PIX_FMT_RGB24)
        return ECameraError::UnknownFormat;
    if (Ask(VIDIOC_S_FMT, &best))
        sent = best;

    // The picture is never cropped or padded to a size that the camera does not have.
    pixels.width = sent.fmt.pix.width;
    pixels.height = sent.fmt.pix.height;
    if (FrameSize().isEmpty() || std::max(pixels.width, pixels.height) > LONGEST_SIDE)
        return ECameraError::UnknownFormat;
    pixels.bytesperline = pixels.width * BYTES_PER_PIXEL;
    pixels.sizeimage = pixels.bytesperline * pixels.height;
    m_pixels.resize(pixels.sizeimage);
    return ECameraError::None;
}

QSize CVideoCapture::FrameSize() const {
    return QSize(m_formats->converted.fmt.pix.width, m_formats->converted.fmt.pix.height);
}

static v4l2_buffer MappedBuffer(uint32_t index = 0) {
    return {.index = index, .type = V4L2_BUF_TYPE_VIDEO_CAPTURE, .memory = V4L2_MEMORY_MMAP};
}

bool CVideoCapture::MapBuffers() {
    v4l2_requestbuffers request{.count = 4, .type = V4L2_BUF_TYPE_VIDEO_CAPTURE, .memory = V4L2_MEMORY_MMAP};
    if (!Ask(VIDIOC_REQBUFS, &request))
        return false;
    for (uint32_t index = 0; index < request.count; ++index) {
        v4l2_buffer buffer = MappedBuffer(index);
        void* address = Ask(VIDIOC_QUERYBUF, &buffer) ? m_system.Map(m_file, buffer.length, buffer.m.offset) : nullptr;
        if (!address)
            return false;
        m_buffers.emplace_back(static_cast<unsigned char*>(address), buffer.length);
        if (!Ask(VIDIOC_QBUF, &buffer))
            return false;
    }
    return !m_buffers.empty();
}

QImage CVideoCapture::TakeFrame() {
    std::optional<v4l2_buffer> newest;
    for (size_t taken = 0; taken < m_buffers.size(); ++taken) {
        v4l2_buffer buffer = MappedBuffer();
        if (!Ask(VIDIOC_DQBUF, &buffer)) {
            m_isLost |= errno == ENODEV;
            break;
        }
        if (newest)
            Ask(VIDIOC_QBUF, &*newest);
        newest = buffer;
    }
    if (!newest)
        return {};
    const bool isSound = !(newest->flags & V4L2_BUF_FLAG_ERROR) && newest->index < m_buffers.size() &&
                         newest->bytesused <= m_buffers[newest->index].size();
    const QImage frame = isSound ? Convert(m_buffers[newest->index].first(newest->bytesused)) : QImage();
    Ask(VIDIOC_QBUF, &*newest);
    return frame;
}

// The converter makes a picture of a JPEG that is cut short, and does not tell.
static bool IsWholeJpeg(std::span<const unsigned char> bytes) {
    constexpr std::string_view START_OF_SCAN = "\xFF\xDA";
    constexpr std::string_view END_OF_IMAGE = "\xFF\xD9";
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    return text.find(END_OF_IMAGE, text.find(START_OF_SCAN)) != text.npos;
}

// Of a picture that is not compressed. These formats keep the colours behind the brightness, in planes of their own.
static size_t WholeSize(const v4l2_pix_format& format) {
    const size_t brightness = size_t{format.bytesperline} * format.height;
    switch (format.pixelformat) {
    case V4L2_PIX_FMT_NV12:
    case V4L2_PIX_FMT_NV21:
    case V4L2_PIX_FMT_YUV420:
    case V4L2_PIX_FMT_YVU420:
        return brightness + brightness / 2;
    case V4L2_PIX_FMT_NV16:
    case V4L2_PIX_FMT_NV61:
    case V4L2_PIX_FMT_YUV422P:
        return brightness * 2;
    default:
        return brightness;
    }
}

QImage CVideoCapture::Convert(std::span<unsigned char> bytes) {
    const auto& [sent, converted] = *m_formats;
    const v4l2_pix_format& format = sent.fmt.pix;
    const bool isJpeg = format.pixelformat == V4L2_PIX_FMT_MJPEG || format.pixelformat == V4L2_PIX_FMT_JPEG;
    const bool isWhole = isJpeg ? IsWholeJpeg(bytes) : bytes.size() >= WholeSize(format);
    if (!isWhole)
        return {};
    // The converter does not pad rows, so only a picture that needs no padding can take them directly.
    QImage frame(FrameSize(), QImage::Format_RGB888);
    const int size = static_cast<int>(m_pixels.size());
    unsigned char* pixels = frame.sizeInBytes() == size ? frame.bits() : m_pixels.data();
    if (v4lconvert_convert(m_converter, &sent, &converted, bytes.data(), static_cast<int>(bytes.size()), pixels, size) <
        size)
        return {};
    const size_t row = converted.fmt.pix.bytesperline;
    for (int y = 0; pixels == m_pixels.data() && y < frame.height(); ++y)
        std::memcpy(frame.scanLine(y), pixels + y * row, row);
    return frame;
}

template<size_t SIZE>
static std::string NameOf(const uint8_t (&name)[SIZE]) {
    const auto* text = reinterpret_cast<const char*>(name);
    return {text, strnlen(text, SIZE)};
}

static std::optional<TCameraControl::EKind> KindOf(const v4l2_queryctrl& control) {
    if (control.flags & (V4L2_CTRL_FLAG_DISABLED | V4L2_CTRL_FLAG_READ_ONLY))
        return std::nullopt;
    switch (control.type) {
    case V4L2_CTRL_TYPE_INTEGER:
        return TCameraControl::EKind::Number;
    case V4L2_CTRL_TYPE_BOOLEAN:
        return TCameraControl::EKind::Switch;
    case V4L2_CTRL_TYPE_MENU:
        return TCameraControl::EKind::Choice;
    default:
        return std::nullopt;
    }
}

std::vector<TCameraControl> CVideoCapture::EnumerateControls() {
    std::vector<TCameraControl> controls;
    for (v4l2_queryctrl found{.id = V4L2_CTRL_FLAG_NEXT_CTRL}; Ask(VIDIOC_QUERYCTRL, &found);
         found.id |= V4L2_CTRL_FLAG_NEXT_CTRL) {
        const std::optional<TCameraControl::EKind> kind = KindOf(found);
        v4l2_control present{.id = found.id};
        if (!kind || !Ask(VIDIOC_G_CTRL, &present))
            continue;
        TCameraControl control{
            found.id,      NameOf(found.name),      *kind,         found.minimum,
            found.maximum, std::max(found.step, 1), present.value, !(found.flags & V4L2_CTRL_FLAG_INACTIVE)};
        for (int value = found.minimum; kind == TCameraControl::EKind::Choice && value <= found.maximum; ++value) {
            if (v4l2_querymenu item{.id = found.id, .index = static_cast<uint32_t>(value)};
                Ask(VIDIOC_QUERYMENU, &item))
                control.choices.push_back({value, NameOf(item.name)});
        }
        controls.push_back(std::move(control));
    }
    return controls;
}

bool CVideoCapture::SetControl(uint32_t id, int value) {
    v4l2_control control{.id = id, .value = value};
    return Ask(VIDIOC_S_CTRL, &control);
}
