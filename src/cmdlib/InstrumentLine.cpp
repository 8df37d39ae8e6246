#include "cmdlib/InstrumentLine.h"

#include "cmdlib/Commands.h"

#include <algorithm>

using namespace std::chrono_literals;

constexpr auto TRY_PAUSES = {0ms, 20ms, 40ms, 60ms};
constexpr auto BYTE_LIMIT = 101ms;
constexpr auto TRY_LIMIT = 1000ms; // for a line that never stops talking
constexpr uint64_t NO_TRANSFER = 0;

void CInstrumentLine::SetPort(std::shared_ptr<CInstrumentPort> port) {
    m_port = std::move(port);
    m_unanswered.clear();
}

std::optional<TReply> CInstrumentLine::Transfer(const TCommand& command, std::string_view payload) {
    if (!m_port || payload.size() > MAX_PAYLOAD)
        return std::nullopt;
    ++m_transfer;
    for (const auto pause : TRY_PAUSES) {
        if (pause > 0ms)
            m_port->Pause(pause);
        Resynchronise(command.code);
        const std::optional<TReply> reply = Try(command, payload);
        if (reply && !reply->IsRefusal() && (command.replyLength == 0 || command.replyLength == reply->length))
            return reply;
    }
    return std::nullopt;
}

std::optional<TReply> CInstrumentLine::Try(const TCommand& command, std::string_view payload) {
    // Late replies are taken before the purge drops them; one of them may answer an earlier try of this transfer.
    if (!m_unanswered.empty())
        if (std::optional<TReply> late = Receive(command.code, 0ms, 0ms))
            return late;
    m_port->Purge();
    const bool isWritten = m_port->Write(EncodeRequest(command.code, payload));
    // Even a failed write may have reached the instrument. Its reply must be expected, but it counts for no transfer.
    m_unanswered.push_back({command.code, isWritten ? m_transfer : NO_TRANSFER});
    if (!isWritten)
        return std::nullopt;
    if (command.wait > 0)
        m_port->Pause(std::chrono::milliseconds(command.wait));
    return Receive(command.code, BYTE_LIMIT, TRY_LIMIT);
}

// An earlier request whose reply was lost would claim the reply to this one. The answer to a harmless question with
// another command settles the matter: whatever has not arrived before it never will. The request itself is sent in any
// case, because it may be the one that switches the tube off.
void CInstrumentLine::Resynchronise(uint8_t command) {
    const auto oldest = std::ranges::find(m_unanswered, command, &TRequest::command);
    // Questions to a silent instrument would only make the list longer.
    if (oldest == m_unanswered.end() || oldest->transfer == m_transfer || !m_isAnswering)
        return;
    m_isAnswering = false;
    // The later a command first stands in the list, the more its reply settles.
    const auto firstPlace = [this](const TCommand& question) {
        return std::ranges::find(m_unanswered, question.code, &TRequest::command);
    };
    const bool asksFirmware =
        command == CMD_ID.code || (command != CMD_FIRMWARE.code && firstPlace(CMD_FIRMWARE) > firstPlace(CMD_ID));
    Try(asksFirmware ? CMD_FIRMWARE : CMD_ID, {});
}

// Passes over the late replies to earlier requests. A damaged reply, or one that nobody asked for, ends the try.
std::optional<TReply> CInstrumentLine::Receive(uint8_t command, std::chrono::milliseconds byteLimit,
                                               std::chrono::milliseconds totalLimit) {
    const CInstrumentPort::TTime end = m_port->Now() + totalLimit;
    CReplyReceiver receiver;
    std::array<char, 4096> bytes;
    std::optional<TReply> reply;
    for (bool isOver = false; !isOver && !reply;) {
        const size_t count = m_port->Read(bytes, byteLimit);
        isOver = count == 0 || m_port->Now() >= end;
        for (const char byte : std::span(bytes).first(count)) {
            const EReception reception = receiver.Take(static_cast<uint8_t>(byte));
            if (reception == EReception::Going)
                continue;
            const EAnswered answered =
                reception == EReception::Complete ? MarkAnswered(receiver.Reply()) : EAnswered::Nothing;
            isOver = isOver || answered == EAnswered::Nothing;
            if (answered == EAnswered::ThisTransfer && receiver.Reply().Command() == command)
                reply = receiver.Reply();
        }
    }
    return reply;
}

// The requests before the answered one leave the list with it: their replies were lost.
CInstrumentLine::EAnswered CInstrumentLine::MarkAnswered(const TReply& reply) {
    const auto request = std::ranges::find(m_unanswered, reply.Command(), &TRequest::command);
    if (request == m_unanswered.end())
        return EAnswered::Nothing;
    const bool isOwn = request->transfer == m_transfer;
    m_unanswered.erase(m_unanswered.begin(), request + 1);
    m_isAnswering = true;
    return isOwn ? EAnswered::ThisTransfer : EAnswered::EarlierTransfer;
}
