#include "cmdlib/InstrumentLine.h"

using namespace std::chrono_literals;

constexpr auto TRY_PAUSES = {0ms, 20ms, 40ms, 60ms};
constexpr auto BYTE_LIMIT = 101ms;
constexpr auto TRY_LIMIT = 1000ms; // for a line that never stops talking
constexpr auto QUIET_TIME = 250ms;

void CInstrumentLine::SetPort(std::shared_ptr<CInstrumentPort> port) {
    m_port = std::move(port);
    m_isReplyOwed = false;
}

std::optional<TReply> CInstrumentLine::Transfer(const TCommand& command, std::string_view payload) {
    if (!m_port || payload.size() > MAX_PAYLOAD)
        return std::nullopt;
    const std::string request = EncodeRequest(command.code, payload);
    if (m_isReplyOwed)
        WaitUntilQuiet();
    for (const auto pause : TRY_PAUSES) {
        if (pause > 0ms)
            m_port->Pause(pause);
        if (std::optional<TReply> reply = Try(command, request))
            return reply;
    }
    return std::nullopt;
}

std::optional<TReply> CInstrumentLine::Try(const TCommand& command, std::string_view request) {
    m_port->Purge();
    if (!m_port->Write(request))
        return std::nullopt;
    if (command.wait > 0)
        m_port->Pause(std::chrono::milliseconds(command.wait));
    m_listeningSince = m_port->Now();

    CReplyReceiver receiver(command.code);
    std::array<char, 512> bytes;
    while (m_port->Now() < m_listeningSince + TRY_LIMIT) {
        const size_t count = m_port->Read(bytes, BYTE_LIMIT);
        if (count == 0)
            break;
        for (size_t i = 0; i < count; ++i) {
            const EReception reception = receiver.Take(static_cast<uint8_t>(bytes[i]));
            if (reception == EReception::Going)
                continue;
            m_isReplyOwed |= reception == EReception::Foreign;
            const bool isGood = reception == EReception::Complete &&
                                (command.replyLength == 0 || command.replyLength == receiver.Reply().length);
            return isGood ? std::optional(receiver.Reply()) : std::nullopt;
        }
    }
    m_isReplyOwed = true;
    return std::nullopt;
}

// A reply that comes after its time would pass for that of the next request with the same command.
void CInstrumentLine::WaitUntilQuiet() {
    std::array<char, 512> bytes;
    const CInstrumentPort::TTime end = m_port->Now() + TRY_LIMIT;
    CInstrumentPort::TTime quiet = m_listeningSince + QUIET_TIME;
    for (CInstrumentPort::TTime now = m_port->Now(); now < std::min(quiet, end); now = m_port->Now()) {
        if (m_port->Read(bytes, std::chrono::ceil<std::chrono::milliseconds>(quiet - now)) == 0)
            break;
        quiet = m_port->Now() + QUIET_TIME;
    }
    m_isReplyOwed = false;
}
