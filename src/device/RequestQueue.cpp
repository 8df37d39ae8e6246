#include "device/RequestQueue.h"

#include <algorithm>

static bool Replaces(const TDeviceRequest& later, const TDeviceRequest& earlier) {
    return later.id == earlier.id && later.replyWindow == earlier.replyWindow &&
           later.id != EDeviceRequest::WriteDppSlot;
}

void CRequestQueue::Post(TDeviceRequest request) {
    const std::lock_guard lock(m_lock);
    if (m_closing.stop_requested())
        return;
    if (request.IsSwitchOff())
        m_interruption.request_stop();
    if (!m_requests.empty() && Replaces(request, m_requests.back()))
        m_requests.pop_back();
    m_requests.push_back(std::move(request));
    m_arrival.request_stop();
    m_changed.notify_one();
}

std::optional<TDeviceRequest> CRequestQueue::TryTake() {
    const std::lock_guard lock(m_lock);
    return TakeFirst();
}

std::optional<TDeviceRequest> CRequestQueue::Take(std::chrono::milliseconds patience) {
    std::unique_lock lock(m_lock);
    m_changed.wait_for(lock, patience, [this] { return m_closing.stop_requested() || !m_requests.empty(); });
    return TakeFirst();
}

std::stop_token CRequestQueue::Arrival() {
    const std::lock_guard lock(m_lock);
    if (m_requests.empty() && !m_closing.stop_requested())
        m_arrival = {};
    return m_arrival.get_token();
}

std::optional<TDeviceRequest> CRequestQueue::TakeFirst() {
    if (m_requests.empty())
        return std::nullopt;
    TDeviceRequest request = std::move(m_requests.front());
    m_requests.pop_front();
    if (request.IsSwitchOff() && std::ranges::none_of(m_requests, &TDeviceRequest::IsSwitchOff))
        m_interruption = {};
    return request;
}

void CRequestQueue::Close() {
    const std::lock_guard lock(m_lock);
    m_requests.clear();
    m_closing.request_stop();
    m_interruption.request_stop();
    m_arrival.request_stop();
    m_changed.notify_one();
}

std::stop_token CRequestQueue::Interruption() const {
    const std::lock_guard lock(m_lock);
    return m_interruption.get_token();
}
