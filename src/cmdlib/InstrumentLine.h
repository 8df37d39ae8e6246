#pragma once

#include "cmdlib/Frame.h"
#include "cmdlib/InstrumentPort.h"

#include <deque>
#include <memory>
#include <optional>

struct TCommand {
    uint8_t code;
    uint8_t replyLength = 5; // of the whole reply; 0: any
    uint8_t wait = 0;        // ms between request and reply: the instrument works meanwhile
};

// Sends requests over a port and receives their replies. Only one caller may use it at a time.
//
// A reply names its command but not its request, so a late one looks like the answer to the next request with the same
// command. No time limit can rule that out. Instead the line relies on the instrument answering in order: it keeps a
// list of the unanswered requests and gives each reply to the oldest of them that has its command.
class CInstrumentLine {
  public:
    void SetPort(std::shared_ptr<CInstrumentPort> port);

    // Tries up to four times. Gives none without a port, without an intact reply, or when the instrument refuses.
    std::optional<TReply> Transfer(const TCommand& command, std::string_view payload = {});

  private:
    struct TRequest {
        uint8_t command;
        uint64_t transfer; // all tries of one transfer ask the same, so a reply to any of them will do
    };
    enum class EAnswered { Nothing, EarlierTransfer, ThisTransfer };

    std::optional<TReply> Try(const TCommand& command, std::string_view payload);
    void Resynchronise(uint8_t command);
    std::optional<TReply> Receive(uint8_t command, std::chrono::milliseconds byteLimit,
                                  std::chrono::milliseconds totalLimit);
    EAnswered MarkAnswered(const TReply& reply);

    std::shared_ptr<CInstrumentPort> m_port;
    std::deque<TRequest> m_unanswered; // the oldest first
    uint64_t m_transfer = 0;           // the number of the present one, from 1
    bool m_isAnswering = false;        // a reply has come since the last attempt to resynchronise
};
