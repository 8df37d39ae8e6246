#pragma once

#include "cmdlib/Frame.h"
#include "cmdlib/InstrumentPort.h"

#include <memory>
#include <optional>

struct TCommand {
    uint8_t code;
    uint8_t replyLength = 5; // of the whole reply; 0: any
    uint8_t wait = 0;        // ms between request and reply: the instrument works meanwhile
};

// Requests and their replies over a port. One caller at a time.
class CInstrumentLine {
  public:
    void SetPort(std::shared_ptr<CInstrumentPort> port);

    // Up to four tries. None: no port, no answer, a damaged one, or the instrument refused.
    std::optional<TReply> Transfer(const TCommand& command, std::string_view payload = {});

  private:
    std::optional<TReply> Try(const TCommand& command, std::string_view request);
    void WaitUntilQuiet();

    std::shared_ptr<CInstrumentPort> m_port;
    CInstrumentPort::TTime m_listeningSince; // for the last reply
    bool m_isReplyOwed = false;
};
