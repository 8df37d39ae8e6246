#pragma once

#include "device/DeviceMessages.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <stop_token>

struct TDeviceRequest {
    EDeviceRequest id;
    std::function<void()> serve;                // holds the arguments
    CMessageReceiver::TAddress replyWindow = 0; // of a request that is no step of a measurement

    bool IsSwitchOff() const {
        return id == EDeviceRequest::HighVoltageOff || id == EDeviceRequest::Stop || id == EDeviceRequest::EndExposure;
    }
};

// The requests that wait for a device thread, in their order. Any thread posts; the device thread takes.
class CRequestQueue {
  public:
    // It takes the place of the last one in the queue when that is of the same kind, unless it writes a slot.
    void Post(TDeviceRequest request);

    std::optional<TDeviceRequest> TryTake();
    // Waits for a request; none when it does not come in time, or the queue is closed.
    std::optional<TDeviceRequest> Take(std::chrono::milliseconds patience);
    // Ends a pause as soon as there is something to take, or the queue is closed.
    std::stop_token Arrival();

    // Drops what waits, and all that comes later.
    void Close();

    // Ends the work in hand as soon as a switch-off waits in the queue, or the queue is closed.
    std::stop_token Interruption() const;
    std::stop_token Closing() const { return m_closing.get_token(); }

  private:
    std::optional<TDeviceRequest> TakeFirst();

    mutable std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<TDeviceRequest> m_requests;
    std::stop_source m_arrival;
    std::stop_source m_interruption;
    std::stop_source m_closing;
};
