#pragma once

#include <any>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>

// A numbered message between threads. Small arguments travel as numbers, anything else as a value in `content`.
struct TMessage {
    int id = 0;
    int64_t first = 0;
    int64_t second = 0;
    std::any content;
};

// A thread's own queue: anybody posts, the owner takes in order.
class CMessageQueue {
  public:
    // False when the queue is closed; the message is then dropped.
    bool Post(TMessage message);
    // The next message; none after the time, or at once when the queue is closed and empty.
    std::optional<TMessage> Take(std::chrono::milliseconds wait);
    bool Has(int id) const;
    void Discard(int id);
    void Close();

  private:
    mutable std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<TMessage> m_messages;
    bool m_closed = false;
};

// Something of the user-interface thread that gets messages from other threads. It is made, used and destroyed on
// that thread, the thread of the application object. Others hold its address, never a pointer: a message to a
// receiver that is gone vanishes. Messages of one sender arrive in their order.
class CMessageReceiver {
  public:
    using TAddress = uint64_t; // 0 is nobody

    CMessageReceiver();
    virtual ~CMessageReceiver();
    CMessageReceiver(const CMessageReceiver&) = delete;
    CMessageReceiver& operator=(const CMessageReceiver&) = delete;

    TAddress Address() const { return m_address; }
    virtual void OnMessage(const TMessage& message) = 0;

    // From any thread; returns at once.
    static void Post(TAddress receiver, TMessage message);

  private:
    TAddress m_address;
};
