#include "Wire.h"

#include <numeric>

namespace simulator {

static std::string Unescape(std::string_view wire) {
    std::string bytes;
    for (size_t i = 0; i < wire.size(); ++i) {
        if (wire[i] != '\x55')
            bytes += wire[i];
        else if (++i < wire.size())
            bytes += wire[i] == 0 ? '\x55' : '\xAA';
    }
    return bytes;
}

static std::string Escape(std::string_view bytes) {
    std::string wire;
    for (const char byte : bytes) {
        if (byte == '\x55')
            wire.append("\x55\x00", 2);
        else if (byte == '\xAA')
            wire.append("\x55\x01", 2);
        else
            wire += byte;
    }
    return wire;
}

static char Sum(std::string_view bytes) {
    return static_cast<char>(std::accumulate(bytes.begin(), bytes.end(), 0));
}

std::optional<TRequest> CRequestReader::Add(char byte) {
    if (byte == '\xAA')
        m_wire.clear();
    else if (m_wire.empty())
        return std::nullopt;
    m_wire += byte;
    if (byte == '\x55')
        return std::nullopt;
    const std::string bytes = Unescape(std::string_view(m_wire).substr(1));
    if (bytes.empty() || bytes.size() < static_cast<uint8_t>(bytes[0]))
        return std::nullopt;
    m_wire.clear();
    if (bytes.size() < 3 || Sum(bytes) != 0)
        return std::nullopt;
    return TRequest{static_cast<uint8_t>(bytes[1]), bytes.substr(2, bytes.size() - 3)};
}

std::string MakeReply(const TRequest& request, bool isAccepted, std::string_view payload, EFault fault) {
    std::string bytes{'\0', isAccepted && fault != EFault::Status ? '\0' : '\1',
                      static_cast<char>(fault == EFault::Echo ? ~request.command : request.command)};
    bytes += payload;
    if (fault == EFault::Length)
        bytes += '\7';
    bytes[0] = static_cast<char>(bytes.size() + 1);
    bytes += static_cast<char>(-Sum(bytes) + (fault == EFault::Sum ? 1 : 0));
    const std::string wire = '\xAA' + Escape(bytes);
    return fault == EFault::Restart ? wire.substr(0, wire.size() / 2) + wire : wire;
}

} // namespace simulator
