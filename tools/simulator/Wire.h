#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace simulator {

// The instrument's end of the line. On purpose this codec shares nothing with that of the programs: the two check
// each other.
//
//   request   AA  length  command          payload  checksum
//   reply     AA  length  status  command  payload  checksum
//
// The length counts everything but AA, and everything but AA adds up to 0. AA is sent as 55 01 then, and 55 as 55 00.

struct TRequest {
    uint8_t command = 0;
    std::string payload;
};

class CRequestReader {
  public:
    // A request, when this byte completes one. Damaged ones are dropped: the other side repeats them.
    std::optional<TRequest> Add(char byte);

  private:
    std::string m_wire; // since the last AA, still escaped
};

// What a test can do to a command and its reply.
enum class EFault {
    None,
    // The command is carried out, and its reply spoilt.
    Sum,
    Status,
    Echo,
    Length,
    Restart,
    Silence,
    Late,
    // The command is not carried out, and gets no reply, a refusal, or a reply as if it had been.
    Lost,
    Refused,
    Ignored,
};

std::string MakeReply(const TRequest& request, bool isAccepted, std::string_view payload, EFault fault);

} // namespace simulator
