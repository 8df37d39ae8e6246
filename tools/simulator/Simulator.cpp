#include "Simulator.h"

namespace simulator {

using namespace std::chrono_literals;

CSimulator::CSimulator(const TOptions& options) : m_options(options), m_instrument(options.model, options.profile) {
    if (!options.log.empty())
        m_log.open(options.log);
}

void CSimulator::AdvanceTo(TTime time) {
    if (time <= m_now)
        return;
    m_instrument.Advance(std::chrono::duration<double>(time - m_now).count() * m_options.speed);
    m_now = time;
}

void CSimulator::SetPlugged(bool isPlugged) {
    m_isPlugged = isPlugged;
    m_connections += isPlugged;
    m_replies.clear();
    m_reader = {};
}

// The bridge to USB has its power from the computer, so the port stays.
void CSimulator::SetPowered(bool isPowered) {
    m_isPowered = isPowered;
    if (!isPowered) {
        m_instrument.LosePower();
        m_replies.clear();
        m_reader = {};
    }
}

void CSimulator::Receive(std::string_view bytes, int rate) {
    if (!m_isPlugged || !m_isPowered || rate != m_options.rate)
        return;
    Log('>', bytes);
    for (const char byte : bytes) {
        if (const std::optional<TRequest> request = m_reader.Add(byte))
            Serve(*request);
    }
}

void CSimulator::Serve(const TRequest& request) {
    constexpr auto LATE = 150ms;        // programs ask again after 100 ms
    constexpr size_t REQUEST_FRAME = 4; // bytes around the payload
    constexpr int BITS_PER_BYTE = 10;
    if (m_observer)
        m_observer(request);
    if (!m_isPlugged || !m_isPowered) // by the observer's doing
        return;
    const EFault fault = NextFault(request.command);
    const std::optional<std::string> payload = fault == EFault::Ignored ? std::optional<std::string>("")
                                               : fault == EFault::Lost || fault == EFault::Refused
                                                   ? std::nullopt
                                                   : m_instrument.Answer(request);
    if (fault == EFault::Lost || fault == EFault::Silence || (!payload && !m_options.tellsRefusals))
        return;
    std::string wire = MakeReply(request, payload.has_value(), payload.value_or(""), fault);
    // As on a real line, no reply overtakes an earlier one.
    TTime arrival =
        std::max(m_now + (fault == EFault::Late ? LATE : 0ms), m_replies.empty() ? m_now : m_replies.back().arrival);
    if (m_options.isLineTimed)
        arrival += TTime(1s) * BITS_PER_BYTE * (REQUEST_FRAME + request.payload.size() + wire.size()) / m_options.rate;
    m_replies.push_back({arrival, std::move(wire)});
}

EFault CSimulator::NextFault(uint8_t command) {
    EFault fault = EFault::None;
    for (auto& [wanted, disturbance] : m_disturbances) {
        if (wanted.value_or(command) != command)
            continue;
        if (disturbance.after > 0) {
            --disturbance.after;
        } else if (disturbance.count > 0) {
            --disturbance.count;
            fault = disturbance.fault;
        }
    }
    return fault;
}

std::optional<CSimulator::TTime> CSimulator::NextReply() const {
    return m_replies.empty() ? std::nullopt : std::optional(m_replies.front().arrival);
}

std::string CSimulator::TakeArrivedReplies() {
    std::string bytes;
    for (; !m_replies.empty() && m_replies.front().arrival <= m_now; m_replies.pop_front()) {
        Log('<', m_replies.front().wire);
        bytes += m_replies.front().wire;
    }
    return bytes;
}

void CSimulator::Log(char direction, std::string_view wire) {
    if (!m_log.is_open())
        return;
    m_log << direction << std::hex << std::uppercase;
    for (const char byte : wire)
        m_log << ' ' << (static_cast<uint8_t>(byte) < 16 ? "0" : "") << int{static_cast<uint8_t>(byte)};
    m_log << std::endl;
}

} // namespace simulator
