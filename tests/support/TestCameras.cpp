#include "support/TestCameras.h"

#include <QBuffer>

#include <linux/videodev2.h>

#include <algorithm>
#include <cstring>

constexpr int FIRST_FILE = 1'000'000; // no real one has such a number
constexpr uint32_t FRAME_RATE = 30;
constexpr uint32_t YUYV_BYTES = 2;

static uint32_t FormatOf(EFrames frames) {
    return frames == EFrames::Yuyv   ? V4L2_PIX_FMT_YUYV
           : frames == EFrames::Nv12 ? V4L2_PIX_FMT_NV12
                                     : V4L2_PIX_FMT_MJPEG;
}

static std::string Encode(const QImage& picture, EFrames as) {
    if (as == EFrames::Jpeg) {
        QBuffer file;
        file.open(QBuffer::WriteOnly);
        picture.save(&file, "jpg", 95);
        return file.data().toStdString();
    }
    // Two neighbours have one colour: blue from the left, red from the right.
    const QImage rgb = picture.convertToFormat(QImage::Format_RGB32);
    std::string brightness, colors, both;
    for (int y = 0; y < rgb.height(); ++y) {
        const auto* line = reinterpret_cast<const QRgb*>(rgb.constScanLine(y));
        for (int x = 0; x < rgb.width(); ++x) {
            const double luma = 0.299 * qRed(line[x]) + 0.587 * qGreen(line[x]) + 0.114 * qBlue(line[x]);
            const double chroma = x % 2 == 0 ? 0.564 * (qBlue(line[x]) - luma) : 0.713 * (qRed(line[x]) - luma);
            brightness += static_cast<char>(static_cast<int>(luma + 0.5));
            if (y % 2 == 0)
                colors += static_cast<char>(static_cast<int>(chroma + 128));
            both += {brightness.back(), static_cast<char>(static_cast<int>(chroma + 128))};
        }
    }
    return as == EFrames::Yuyv ? both : brightness + colors;
}

void CTestCameras::Expose() {
    m_now += std::chrono::milliseconds(1000 / FRAME_RATE);
    for (TDevice& device : m_devices) {
        const TNode& node = device.node;
        if (!node.isStreaming || node.isSilent || device.empty.empty())
            continue;
        QImage frame = node.picture ? node.picture(node.size) : QImage(node.size, QImage::Format_RGB32);
        if (!node.picture)
            frame.fill(Qt::gray);
        if (frame != device.frame)
            device.bytes = Encode(device.frame = frame, node.sends);
        std::string& buffer = device.buffers[device.empty.front()];
        const size_t size = device.bytes.copy(buffer.data(), buffer.size());
        device.filled.push_back({device.empty.front(), static_cast<uint32_t>(node.cutsFrames ? size * 3 / 4 : size)});
        device.empty.pop_front();
    }
}

std::vector<std::filesystem::path> CTestCameras::ListNodes() {
    std::vector<std::filesystem::path> nodes;
    for (size_t index = 0; index < m_devices.size(); ++index) {
        if (!m_devices[index].node.isUnplugged)
            nodes.push_back(std::to_string(index));
    }
    return nodes;
}

int CTestCameras::Open(const std::filesystem::path& node) {
    const int index = std::stoi(node);
    errno = EACCES;
    return m_devices.at(index).node.isRefused ? -1 : FIRST_FILE + index;
}

void CTestCameras::Close(int file) {
    TDevice& device = m_devices.at(file - FIRST_FILE);
    device.node.isStreaming = false;
    device = {device.node};
}

void* CTestCameras::Map(int file, size_t, int64_t offset) {
    return m_devices.at(file - FIRST_FILE).buffers.at(offset).data();
}

int CTestCameras::Ioctl(int file, unsigned long request, void* argument) {
    TDevice& device = m_devices.at(file - FIRST_FILE);
    errno = device.node.isUnplugged ? ENODEV : Describe(device.node, request, argument);
    if (errno == ENOTTY)
        errno = Stream(device, request, argument);
    return errno == 0 ? 0 : -1;
}

// These two give an errno.
int CTestCameras::Describe(TNode& node, unsigned long request, void* argument) {
    const uint32_t sent = FormatOf(node.sends);
    switch (request) {
    case VIDIOC_QUERYCAP:
        *static_cast<v4l2_capability*>(argument) = {
            .driver = "uvcvideo",
            .capabilities = V4L2_CAP_DEVICE_CAPS | V4L2_CAP_VIDEO_CAPTURE | V4L2_CAP_META_CAPTURE | V4L2_CAP_STREAMING,
            .device_caps =
                uint32_t(node.hasOnlyMetadata ? V4L2_CAP_META_CAPTURE : V4L2_CAP_VIDEO_CAPTURE) | V4L2_CAP_STREAMING};
        return 0;
    case VIDIOC_ENUM_FMT: {
        // For a camera without any plain format the converter would leave a file in the computer's shared memory.
        auto* format = static_cast<v4l2_fmtdesc*>(argument);
        format->pixelformat = format->index == 0 ? V4L2_PIX_FMT_YUYV : sent;
        return format->index <= (node.sends != EFrames::Yuyv) ? 0 : EINVAL;
    }
    case VIDIOC_ENUM_FRAMESIZES: {
        auto* size = static_cast<v4l2_frmsizeenum*>(argument);
        if (size->pixel_format != sent || size->index >= node.sizes.size())
            return EINVAL;
        size->type = V4L2_FRMSIZE_TYPE_DISCRETE;
        size->discrete = {uint32_t(node.sizes[size->index].width()), uint32_t(node.sizes[size->index].height())};
        return 0;
    }
    case VIDIOC_ENUM_FRAMEINTERVALS: {
        auto* interval = static_cast<v4l2_frmivalenum*>(argument);
        interval->type = V4L2_FRMIVAL_TYPE_DISCRETE;
        interval->discrete = {2 - interval->index, FRAME_RATE};
        return interval->index < 2 ? 0 : EINVAL;
    }
    case VIDIOC_G_FMT:
    case VIDIOC_TRY_FMT:
    case VIDIOC_S_FMT: {
        v4l2_pix_format& format = static_cast<v4l2_format*>(argument)->fmt.pix;
        QSize size(format.width, format.height);
        if (request == VIDIOC_G_FMT || std::ranges::count(node.sizes, size) == 0)
            size = node.size;
        if (request == VIDIOC_S_FMT)
            node.size = size;
        const uint32_t width = size.width();
        const uint32_t row = node.sends == EFrames::Yuyv ? width * YUYV_BYTES : node.sends == EFrames::Nv12 ? width : 0;
        format = {width, uint32_t(size.height()), sent, V4L2_FIELD_NONE, row, width * YUYV_BYTES * size.height()};
        return 0;
    }
    case VIDIOC_QUERYCTRL: {
        auto* control = static_cast<v4l2_queryctrl*>(argument);
        if (control->id != V4L2_CTRL_FLAG_NEXT_CTRL && control->id != V4L2_CID_BRIGHTNESS)
            return EINVAL;
        *control = {V4L2_CID_BRIGHTNESS, V4L2_CTRL_TYPE_INTEGER, "Brightness", 0, 255, 1, 128};
        return 0;
    }
    case VIDIOC_G_CTRL:
    case VIDIOC_S_CTRL: {
        auto* control = static_cast<v4l2_control*>(argument);
        if (control->id != V4L2_CID_BRIGHTNESS)
            return EINVAL;
        control->value = node.brightness = request == VIDIOC_S_CTRL ? control->value : node.brightness;
        return 0;
    }
    default:
        return ENOTTY;
    }
}

int CTestCameras::Stream(TDevice& device, unsigned long request, void* argument) {
    auto* buffer = static_cast<v4l2_buffer*>(argument);
    const QSize size = device.node.size;
    switch (request) {
    case VIDIOC_REQBUFS:
        device.buffers.assign(static_cast<v4l2_requestbuffers*>(argument)->count,
                              std::string(size.width() * size.height() * YUYV_BYTES, '\0'));
        return 0;
    case VIDIOC_QUERYBUF:
        buffer->length = device.buffers.at(buffer->index).size();
        buffer->m.offset = buffer->index;
        return 0;
    case VIDIOC_QBUF:
        device.empty.push_back(buffer->index);
        return 0;
    case VIDIOC_DQBUF:
        if (device.filled.empty())
            return EAGAIN;
        buffer->index = device.filled.front().index;
        buffer->bytesused = device.filled.front().bytes;
        device.filled.pop_front();
        return 0;
    case VIDIOC_STREAMON:
    case VIDIOC_STREAMOFF:
        device.node.isStreaming = request == VIDIOC_STREAMON;
        return 0;
    default:
        return ENOTTY;
    }
}
