#pragma once

#include "cmdlib/InstrumentPort.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <string>
#include <vector>

// "AA 03 0F" as bytes.
inline std::string Hex(std::string_view text) {
    std::string bytes;
    for (size_t i = 0; i + 1 < text.size(); i += 3)
        bytes += static_cast<char>(std::stoi(std::string(text.substr(i, 2)), nullptr, 16));
    return bytes;
}

// Plays replies in their order, each some time after its request and never before an earlier one. Its clock runs only
// while somebody waits.
class CScriptedPort final : public CInstrumentPort {
  public:
    using TMs = std::chrono::milliseconds;
    struct TReply {
        std::string bytes;
        TMs delay{1};
    };

    std::deque<TReply> replies;
    std::function<TReply(std::string_view request)> instrument; // answers when no reply is prepared
    std::vector<std::string> requests;
    std::vector<TMs> pauses;
    bool isBroken = false;     // nothing can be written
    std::string endlessStream; // comes whenever nothing else does

    // An empty reply is silence.
    void Send(const TReply& reply) {
        if (!reply.bytes.empty())
            m_coming.push_back(
                {std::max(m_now + reply.delay, m_coming.empty() ? m_now : m_coming.back().due), reply.bytes});
    }

    void Purge() override {
        std::erase_if(m_coming, [this](const TComing& reply) { return reply.due <= m_now; });
    }
    bool Write(std::string_view bytes) override {
        requests.emplace_back(bytes);
        if (replies.empty() && instrument)
            replies.push_back(instrument(bytes));
        if (!replies.empty()) {
            Send(replies.front());
            replies.pop_front();
        }
        return !isBroken;
    }
    size_t Read(std::span<char> bytes, TMs wait) override {
        const auto first = m_coming.begin();
        if (first == m_coming.end() || first->due > m_now + wait) {
            m_now += endlessStream.empty() ? wait : TMs(10);
            return endlessStream.copy(bytes.data(), bytes.size());
        }
        m_now = std::max(m_now, first->due);
        const size_t count = first->bytes.copy(bytes.data(), bytes.size());
        m_coming.erase(first);
        return count;
    }
    TTime Now() const override { return m_now; }
    void Pause(TMs time) override {
        pauses.push_back(time);
        m_now += time;
    }

  private:
    struct TComing {
        TTime due;
        std::string bytes;
    };
    std::vector<TComing> m_coming;
    TTime m_now;
};
