#include "cmdlib/Frame.h"

constexpr uint8_t START = 0xAA;
constexpr uint8_t ESCAPE = 0x55;
constexpr uint8_t ESCAPED_ESCAPE = 0x00;
constexpr uint8_t ESCAPED_START = 0x01;

uint8_t FrameChecksum(std::string_view bytes) {
    uint8_t sum = 0;
    for (const char byte : bytes)
        sum += static_cast<uint8_t>(byte);
    return -sum;
}

std::string EncodeRequest(uint8_t command, std::string_view payload) {
    std::string frame{static_cast<char>(payload.size() + 3), static_cast<char>(command)};
    frame += payload;
    frame += static_cast<char>(FrameChecksum(frame));

    std::string wire{static_cast<char>(START)};
    for (const char byte : frame) {
        const auto value = static_cast<uint8_t>(byte);
        if (value == START || value == ESCAPE) {
            wire += static_cast<char>(ESCAPE);
            wire += static_cast<char>(value == START ? ESCAPED_START : ESCAPED_ESCAPE);
        } else {
            wire += byte;
        }
    }
    return wire;
}

EReception CReplyReceiver::Take(uint8_t byte) {
    if (byte == START) {
        m_reply.bytes[0] = static_cast<char>(START);
        m_index = 1;
        m_escaped = false;
        return EReception::Going;
    }
    if (byte == ESCAPE) {
        m_escaped = true;
        return EReception::Going;
    }
    if (m_escaped && byte <= ESCAPED_START)
        byte = byte == ESCAPED_START ? START : ESCAPE;
    m_escaped = false;
    if (m_index == 0)
        return EReception::Going;

    m_reply.bytes[m_index] = static_cast<char>(byte);
    if (m_index == 1) {
        m_reply.length = byte + size_t{1};
        // A frame that is too short for status, echo and checksum is dropped.
        m_index = byte < 4 ? 0 : 2;
        return EReception::Going;
    }
    if (++m_index < m_reply.length)
        return EReception::Going;
    m_index = 0;
    return FrameChecksum({m_reply.bytes.data() + 1, m_reply.length - 1}) == 0 ? EReception::Complete
                                                                              : EReception::Damaged;
}
