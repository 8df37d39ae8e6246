#pragma once

#include "platform/Result.h"

#include <string>
#include <string_view>

class QTimer;
class QUrl;

// The reason phrase of a status; "?" for one that has none.
std::string_view HttpStatusText(int status);

struct THttpOutcome {
    TResult<std::string> answer; // the body of an answer with status 200
    bool isUncertain = false;    // the request has gone out, and nobody knows what the server has made of it
};

// Sends a JSON body, with any verb, and waits for the answer until `deadline`, which it starts, fires. The request goes
// out at most once and is never redirected; certificates are always checked. Meanwhile windows are painted and timers
// run, but keys and clicks are dropped.
THttpOutcome SendRequest(const char* verb, const QUrl& url, const std::string& body, QTimer& deadline);
