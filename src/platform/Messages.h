#pragma once

#include <any>
#include <cstdint>

// A numbered message between threads. Small arguments travel as numbers, anything else as a value in `content`.
struct TMessage {
    int id = 0;
    int64_t first = 0;
    int64_t second = 0;
    std::any content;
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
