#pragma once

#include <array>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

// Frames of the wire, without the port they travel through. After the start byte come the length, the command (in a
// reply: the status and the command's echo), the payload and a checksum. The length counts all these bytes. The start
// byte stands nowhere else: bytes equal to it, and the escape byte itself, are sent as two.
constexpr size_t MAX_PAYLOAD = 252;

// The negated 8-bit sum: with it, the bytes after the start byte add up to 0.
uint8_t FrameChecksum(std::string_view bytes);

// A request as it goes out. The payload has at most MAX_PAYLOAD bytes.
std::string EncodeRequest(uint8_t command, std::string_view payload);

// A reply without its escapes. Offsets count from the start byte; the payload begins at 4.
struct TReply {
    std::array<char, 256> bytes{};
    size_t length = 0;

    bool IsRefusal() const { return Byte(2) != 0; }
    uint8_t Command() const { return Byte(3); }

    template<class T>
    T Get(size_t offset) const {
        T value;
        std::memcpy(&value, bytes.data() + offset, sizeof(T));
        return value;
    }
    uint8_t Byte(size_t offset) const { return static_cast<uint8_t>(bytes[offset]); }
    uint32_t Count24(size_t offset) const {
        return Byte(offset) | Byte(offset + 1) << 8 | static_cast<uint32_t>(Byte(offset + 2)) << 16;
    }
    std::string Bytes(size_t offset, size_t count) const { return {bytes.data() + offset, count}; }
};

enum class EReception {
    Going,
    Complete,
    Damaged, // the checksum is wrong
};

// Puts replies together from the bytes of the line, one after the other.
class CReplyReceiver {
  public:
    EReception Take(uint8_t byte);
    const TReply& Reply() const { return m_reply; }

  private:
    TReply m_reply;
    size_t m_index = 0; // 0: waiting for a start byte
    bool m_escaped = false;
};
